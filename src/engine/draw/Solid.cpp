/*
 * Builds a solid's mesh at its first draw and again on a new graphics device, then draws it with a
 * SolidRenderer that all solids share.
 */
#include "engine/draw/Solid.h"

#include "engine/scene/Node.h"

void Solid::Draw(const Camera& camera) {
  static SolidRenderer& solids = *new SolidRenderer;
  // Shape, size, rounding and profile are fixed in the mesh from here on, while color and finish
  // are read at each draw.
  if (!mesh_ || device_ != graphicsDevice()) {
    mesh_ = std::make_unique<GpuMesh>(shape == SolidShape::Box       ? Mesh::box(size, round)
                                      : shape == SolidShape::Capsule ? Mesh::capsule(size.x, size.y)
                                                                     : Mesh::turned(profile));
    device_ = graphicsDevice();
  }
  solids.begin(camera);
  solids.draw(*mesh_, node().worldMatrix(), {color, gloss, metal, grain, glow});
}
