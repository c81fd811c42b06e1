/*
 * Draws meshes with one lit shader program, which is loaded at the first `begin` and again on a
 * new graphics device. `begin` sets the camera, lamp and blending, and each `draw` then adds only
 * what differs between meshes.
 */
#include "engine/draw/SolidRenderer.h"

#include <epoxy/gl.h>

#include <glm/geometric.hpp>

#include "engine/draw/Renderer.h"
#include "engine/scene/Node.h"

void SolidRenderer::begin(const Camera& camera) {
  if (!program_ || device_ != graphicsDevice()) {
    program_ = Program::load("solid", "light");
    device_ = graphicsDevice();
  }
  light(*program_, camera);
}

void SolidRenderer::light(Program& program, const Camera& camera) const {
  const Mat4 viewProjection = camera.projection() * camera.view();
  // w 1: position of the camera; w 0: direction to it, for parallel rays
  const Vec4 eye =
      camera.orthographic ? Vec4(-camera.node().forward(), 0) : Vec4(camera.node().worldPosition(), 1);
  // The lamp may have any length except zero, which can't be normalized.
  const Vec3 toLamp = glm::normalize(lamp);
  glUseProgram(program.id());
  glUniformMatrix4fv(program.uniform("viewProj"), 1, GL_FALSE, &viewProjection[0][0]);
  glUniform4fv(program.uniform("eye"), 1, &eye.x);
  glUniform3fv(program.uniform("lamp"), 1, &toLamp.x);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(GL_TRUE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
}

// Relies on `begin`: `program_` is null before it, and the uniforms go to whichever program is
// current.
void SolidRenderer::draw(const GpuMesh& mesh, const Mat4& toWorld, const Finish& finish) {
  glUniformMatrix4fv(program_->uniform("model"), 1, GL_FALSE, &toWorld[0][0]);
  glUniform4fv(program_->uniform("tint"), 1, &finish.color.r);
  glUniform4f(program_->uniform("finish"), finish.gloss, finish.metal, finish.grain, finish.glow);
  mesh.draw();
  // Unbinds the mesh, so that later buffer bindings can't alter its vertex array.
  glBindVertexArray(0);
}
