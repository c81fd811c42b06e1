#include "match/table/TableView.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <future>
#include <glm/gtc/quaternion.hpp>
#include <glm/matrix.hpp>

#include "data/resources/CueLook.h"
#include "engine/scene/Node.h"
#include "match/table/Backdrop.h"
#include "match/table/HallTexture.h"
#include "match/table/TableMeshes.h"
#include "match/table/TableShape.h"
#include "match/table/TableTextures.h"
#include "ui/CueModel.h"

namespace {
constexpr int kBalls = 16;
constexpr Vec2 kNose = TableShape::kNose;
constexpr float kHalfCue = 72.5f;
constexpr float kCornerRim = 6.65f, kMiddleRim = 5.12f;  // radius of the metal behind the pockets

/// The colours of a table, as linear light. All channels of the cloth are below 0.27: white balls would lose
/// their edge on a brighter cloth.
struct Style {
  Vec3 cloth, woodDark, woodLight, metal;
};
constexpr Vec3 kBrass{0.95f, 0.62f, 0.24f}, kSteel{0.62f, 0.60f, 0.57f};
constexpr Style kStyleColors[] = {
    // Teal, mahogany
    {{0.008f, 0.185f, 0.145f}, {0.070f, 0.017f, 0.007f}, {0.310f, 0.098f, 0.034f}, kBrass},
    // Emerald, walnut
    {{0.004f, 0.110f, 0.045f}, {0.050f, 0.020f, 0.008f}, {0.220f, 0.105f, 0.040f}, kBrass},
    // Blue, black walnut
    {{0.006f, 0.085f, 0.260f}, {0.016f, 0.010f, 0.007f}, {0.075f, 0.045f, 0.028f}, kSteel},
    // Red, oak
    {{0.210f, 0.010f, 0.014f}, {0.110f, 0.050f, 0.018f}, {0.420f, 0.230f, 0.095f}, kBrass},
    // Graphite, rosewood
    {{0.060f, 0.064f, 0.072f}, {0.040f, 0.016f, 0.009f}, {0.170f, 0.075f, 0.040f}, kSteel},
};
static_assert(std::size(kStyleColors) == TableView::kStyles);

Vec4 paintOf(int number) {
  constexpr Vec3 kColours[] = {{0.02f, 0.02f, 0.022f}, {0.90f, 0.50f, 0.02f}, {0.02f, 0.07f, 0.42f},
                               {0.62f, 0.02f, 0.02f},  {0.13f, 0.03f, 0.26f}, {0.85f, 0.18f, 0.01f},
                               {0.01f, 0.20f, 0.08f},  {0.25f, 0.02f, 0.03f}};
  return {number ? kColours[number % 8] : Vec3(0.72f, 0.68f, 0.59f), float(number)};
}

/// The uniform block of light.glsl.
struct Frame {
  Mat4 viewProj, toWorld;
  Vec4 eye, lamp, cloth, woodDark, woodLight;
  Vec4 ball[kBalls], turn[kBalls], paint[kBalls];
  int32_t close[kBalls][8];
};

/// Finds for each ball the balls that are near enough to be reflected in it and to darken it. The nearest
/// ball comes first, and -1 ends the list.
void findNeighbours(Frame& frame) {
  constexpr int kMaxNeighbours = 8;
  constexpr float kFarthest = 20;
  for (int i = 0; i < kBalls; ++i) {
    float distances[kMaxNeighbours];  // squared
    int found = 0;
    for (int k = 0; k < kBalls; ++k) {
      if (k == i || frame.ball[k].w == 0 || frame.ball[i].w == 0) continue;
      const Vec3 way = Vec3(frame.ball[i]) - Vec3(frame.ball[k]);
      const float distance = way.x * way.x + way.y * way.y + way.z * way.z;
      if (distance > kFarthest * kFarthest) continue;
      int at = found < kMaxNeighbours ? found++ : kMaxNeighbours;
      for (; at > 0 && distances[at - 1] > distance; --at)
        if (at < kMaxNeighbours) {
          distances[at] = distances[at - 1];
          frame.close[i][at] = frame.close[i][at - 1];
        }
      if (at < kMaxNeighbours) {
        distances[at] = distance;
        frame.close[i][at] = k;
      }
    }
    std::fill(frame.close[i] + found, frame.close[i] + kMaxNeighbours, -1);
  }
}

/// Returns how long a guide line may be: it ends at a cushion's nose or, in the mouth of a pocket, at a jaw
/// or in the pocket. `way` has length 1.
float lengthToCushion(Vec2 from, Vec2 way) {
  float reach = 1000;
  for (int i = 0; i < 2; ++i)
    if (way[i] != 0) reach = std::min(reach, (std::copysign(kNose[i], way[i]) - from[i]) / way[i]);
  reach = std::max(reach, 0.0f);

  // The rest is computed in the quarter with pocket 2, because all quarters are the same.
  const Vec2 exit = from + way * reach, side{std::copysign(1.0f, exit.x), std::copysign(1.0f, exit.y)};
  const Vec2 at = exit * side, onward = way * side;
  constexpr auto& kCorner = TableShape::kCorner;
  constexpr auto& kMiddle = TableShape::kMiddle;
  const bool isInCorner = at.x > kCorner.jaws[1].nose.x && at.y > kCorner.jaws[0].nose.y;
  const bool isInMiddle = at.x >= kNose.x - 0.01f && at.y <= kMiddle.jaws[0].nose.y;
  if (!isInCorner && !isInMiddle) return reach;

  const TableShape::Mouth& mouth = isInCorner ? kCorner : kMiddle;
  const auto cross = [](Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; };
  float lengthInMouth = glm::dot(mouth.pocket - at, onward);
  for (const auto& [start, end] : mouth.jaws) {  // where the line crosses the jaw
    const float slant = cross(onward, end - start);
    const float length = cross(start - at, end - start) / slant;
    const float partOfJaw = cross(start - at, onward) / slant;
    if (length >= 0 && partOfJaw >= 0 && partOfJaw <= 1) lengthInMouth = std::min(lengthInMouth, length);
  }
  return reach + std::max(lengthInMouth, 0.0f);
}

/// Everything that other threads can prepare before the first frame.
struct Sources {
  std::shared_future<Pixels> hall = std::async(std::launch::async, hallPixels);
  Mesh cloth = clothMesh(), wood = woodMesh(), rim = rimMesh(), well = wellMesh(), ball = ballMesh(6),
       smallBall = ballMesh(4), quad = quadMesh();
  Pixels weave = weavePixels(), grain = grainPixels(), digits = digitPixels();
};

std::shared_ptr<Program> tableProgram(const char* vertex, const char* fragment) {
  return Program::load(std::string("table/") + vertex, std::string("table/") + fragment, "table/light");
}
std::shared_ptr<Texture> tableTexture(const Pixels& pixels, bool repeat) {
  return Texture::make(pixels.width, pixels.height, Texture::Format::RGBA, pixels.rgba.data(),
                       {.mipmaps = repeat, .repeat = repeat});
}
}  // namespace

struct TableView::GpuParts {
  explicit GpuParts(const Sources& from)
      : cloth(from.cloth),
        wood(from.wood),
        rim(from.rim),
        well(from.well),
        ball(from.ball),
        smallBall(from.smallBall),
        quad(from.quad),
        weave(tableTexture(from.weave, true)),
        grain(tableTexture(from.grain, true)),
        digits(tableTexture(from.digits, false)),
        hall(tableTexture(from.hall.get(), true)) {
    glGenBuffers(1, &uniformBuffer);
  }
  ~GpuParts() {
    if (device == graphicsDevice()) glDeleteBuffers(1, &uniformBuffer);
  }
  int device = graphicsDevice();
  GpuMesh cloth, wood, rim, well, ball, smallBall, quad;
  std::shared_ptr<Texture> weave, grain, digits, hall;
  CueModel cue{"table/light", grain};
  std::shared_ptr<Program> clothProgram = tableProgram("solid", "cloth"),
                           woodProgram = tableProgram("solid", "wood"),
                           rimProgram = tableProgram("solid", "rim"),
                           wellProgram = tableProgram("solid", "well"),
                           ballProgram = tableProgram("ball", "ball"),
                           shadowProgram = tableProgram("shadow", "shadow"),
                           glowProgram = tableProgram("shadow", "glow"),
                           guideProgram = tableProgram("guide", "guide"),
                           cueShadowProgram = tableProgram("guide", "cue_shadow"),
                           ghostProgram = tableProgram("ghost", "ghost"),
                           hallProgram = tableProgram("hall", "hall"),
                           veilProgram = tableProgram("veil", "veil"),
                           markProgram = tableProgram("mark", "mark"),
                           glintProgram = tableProgram("mark", "glint");
  std::shared_ptr<Program> depthProgram = tableProgram("solid", "depth");
  GLuint uniformBuffer = 0;
  Frame frame{};
  Backdrop backdrop;
};

struct TableView::Preparation {
  std::future<std::unique_ptr<Sources>> sources =
      std::async(std::launch::async, [] { return std::make_unique<Sources>(); });
};

TableView::TableView() = default;
TableView::~TableView() = default;

void TableView::Create() {
  if (renderer()) preparation_ = std::make_unique<Preparation>();
}

Vec2 TableView::pocketPosition(int id) {
  const Vec2 at = id % 3 == 1 ? TableShape::kMiddle.pocket : TableShape::kCorner.pocket;
  return at * Vec2(id < 3 ? 1 : -1, id == 0 || id == 5 ? -1 : 1);
}

Vec3 TableView::ballPosition(const pool::PoolObject& ball) {
  return {ball.y * 0.1f, kBallHeight + ball.z * 0.1f, ball.x * 0.1f};
}

void TableView::Cue::pointAt(Vec3 ball, float aim, float tilt, float gap) {
  rotation = fromEuler({tilt, aim, 0});
  position = ball - rotation * Vec3(0, 0, kHalfCue + gap);
}

void TableView::Draw(const Camera& camera) {
  if (!parts_ || parts_->device != graphicsDevice()) {
    if (!preparation_) preparation_ = std::make_unique<Preparation>();
    parts_ = std::make_unique<GpuParts>(*preparation_->sources.get());
    preparation_.reset();
  }
  fillFrame(camera);
  const bool in2D = camera.orthographic;
  glDepthFunc(GL_LEQUAL);
  glFrontFace(GL_CW);  // left-handed axes
  glActiveTexture(GL_TEXTURE0);
  glDisable(GL_BLEND);
  glDepthMask(GL_TRUE);
  GpuParts& p = *parts_;
  if (p.backdrop.update(p.frame.viewProj, style)) {
    if (!p.backdrop.hasImage()) {
      p.backdrop.beginImage();
      drawTable();
      p.backdrop.endImage();
    }
    p.backdrop.draw();
    drawTableDepth();
    drawMoving(in2D);
  } else {  // near objects first: what is hidden behind them is skipped
    drawMoving(in2D);
    drawTable();
  }
  drawLights(in2D);
  glBindVertexArray(0);
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
}

void TableView::fillFrame(const Camera& camera) {
  Frame& frame = parts_->frame;
  const Style& look = kStyleColors[std::clamp(style, 0, kStyles - 1)];
  frame.viewProj = camera.projection() * camera.view();
  frame.toWorld = glm::inverse(frame.viewProj);
  // In the 2D view, reflections of the lamps would cover the numbers. So there is one soft light at the upper
  // left instead.
  frame.eye = camera.orthographic ? Vec4(0, 1, 0, 0) : Vec4(camera.node().worldPosition(), 1);
  frame.lamp = camera.orthographic ? Vec4(-60, 105, -30, 0) : Vec4(-26, 105, 0, 0);
  frame.cloth = Vec4(look.cloth, 0);
  frame.woodDark = Vec4(look.woodDark, 0);
  frame.woodLight = Vec4(look.woodLight, 0);
  for (int i = 0; i < kBalls; ++i) {
    const Ball& ball = balls[size_t(i)];
    frame.ball[i] = Vec4(ball.position, ball.shown ? 1 : 0);
    frame.turn[i] = {ball.rotation.x, ball.rotation.y, ball.rotation.z, ball.rotation.w};
    frame.paint[i] = paintOf(ball.number >= 0 ? ball.number % kBalls : i);
  }
  findNeighbours(frame);
  glBindBuffer(GL_UNIFORM_BUFFER, parts_->uniformBuffer);
  glBufferData(GL_UNIFORM_BUFFER, sizeof(Frame), &frame, GL_STREAM_DRAW);
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, parts_->uniformBuffer);
}

void TableView::drawMoving(bool in2D) {
  GpuParts& p = *parts_;
  glUseProgram(p.ballProgram->id());
  glBindTexture(GL_TEXTURE_2D, p.digits->id());
  glEnable(GL_CULL_FACE);
  (in2D ? p.smallBall : p.ball).draw(kBalls);
  glDisable(GL_CULL_FACE);

  if (!cue.shown) return;
  Mat4 model = glm::mat4_cast(cue.rotation);
  model[3] = Vec4(cue.position, 1);
  p.cue.draw(CueLook::of(cue.id), model);
}

void TableView::drawTable() {
  GpuParts& p = *parts_;
  const Vec3 metal = kStyleColors[std::clamp(style, 0, kStyles - 1)].metal;
  const Mat4 identity(1);
  const auto solid = [&](const std::shared_ptr<Program>& program, const GpuMesh& mesh) {
    glUseProgram(program->id());
    glUniformMatrix4fv(program->uniform("model"), 1, GL_FALSE, &identity[0][0]);
    glUniform3fv(program->uniform("metal"), 1, &metal.x);
    mesh.draw();
  };
  glBindTexture(GL_TEXTURE_2D, p.grain->id());
  solid(p.woodProgram, p.wood);
  solid(p.rimProgram, p.rim);
  glBindTexture(GL_TEXTURE_2D, p.weave->id());
  solid(p.clothProgram, p.cloth);
  solid(p.wellProgram, p.well);
  glBindTexture(GL_TEXTURE_2D, p.hall->id());
  glUseProgram(p.hallProgram->id());
  p.quad.draw();
}

/// Draws only the depth of the table, which its kept image lacks. Otherwise a ball would still be visible
/// inside a pocket, and a cue behind a rail.
void TableView::drawTableDepth() {
  GpuParts& p = *parts_;
  const Mat4 identity(1);
  glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
  glUseProgram(p.depthProgram->id());
  glUniformMatrix4fv(p.depthProgram->uniform("model"), 1, GL_FALSE, &identity[0][0]);
  for (const GpuMesh* mesh : {&p.wood, &p.rim, &p.cloth, &p.well}) mesh->draw();
  glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

/// Draws shadows, glows and lines over the solid objects.
void TableView::drawLights(bool in2D) {
  glEnable(GL_BLEND);
  glDepthMask(GL_FALSE);
  drawShadows(in2D);
  drawGlows();
  drawBreakArea();
  drawGuides(in2D);
  drawPocketMarks();
}

void TableView::drawShadows(bool in2D) {
  GpuParts& p = *parts_;
  glBlendFunc(GL_ZERO, GL_SRC_COLOR);
  glUseProgram(p.shadowProgram->id());
  p.quad.draw(kBalls);

  if (!cue.shown) return;
  const Vec3 lamp(p.frame.lamp);
  const auto shadowOf = [&](float z) {  // of a point of the cue, on the cloth
    Vec3 end = cue.position + cue.rotation * Vec3(0, 0, z);
    if (in2D) end.y = kBallHeight;  // the cue is higher there only to be drawn over the balls
    const Vec3 foot = end + (end - lamp) * ((end.y - kClothHeight) / (lamp.y - end.y));
    return Vec2(foot.x, foot.z);
  };
  const Vec2 tip = shadowOf(kHalfCue), butt = shadowOf(-kHalfCue);
  const Vec4 line{tip.x, tip.y, butt.x, butt.y};
  glUseProgram(p.cueShadowProgram->id());
  glUniform4fv(p.cueShadowProgram->uniform("line"), 1, &line.x);
  for (const float height : {0.28f, kRailHeight + 0.05f}) {
    glUniform2f(p.cueShadowProgram->uniform("shape"), height, 2.6f);
    p.quad.draw();
  }
}

void TableView::drawGlows() {
  GpuParts& p = *parts_;
  float glow[kBalls];
  for (int i = 0; i < kBalls; ++i) glow[i] = balls[size_t(i)].shown ? balls[size_t(i)].glow : 0;
  if (std::none_of(glow, glow + kBalls, [](float g) { return g > 0; })) return;
  glBlendFunc(GL_ONE, GL_ONE);
  glUseProgram(p.glowProgram->id());
  glUniform1fv(p.glowProgram->uniform("glow"), kBalls, glow);
  p.quad.draw(kBalls);
}

void TableView::drawBreakArea() {
  if (breakArea.a <= 0) return;
  GpuParts& p = *parts_;
  glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
  glUseProgram(p.veilProgram->id());
  glUniform4f(p.veilProgram->uniform("area"), -kNose.x, -kNose.y, kNose.x, -kNose.y / 2);
  glUniform4fv(p.veilProgram->uniform("tint"), 1, &breakArea.r);
  p.quad.draw();
}

/// Draws the guide lines, and the ghost ball at the first contact.
void TableView::drawGuides(bool in2D) {
  GpuParts& p = *parts_;
  glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
  Vec4 ends[3], tints[3];
  int lines = 0;
  for (const Line* line : {&aimLine, &objectLine, &cueBallLine}) {
    const float length = glm::length(line->to - line->from);
    if (!line->shown || length < 1e-3f) continue;
    const Vec2 from = line->from, way = (line->to - from) / length,
               to = from + way * std::min(length, lengthToCushion(from, way));
    ends[lines] = {from.x, from.y, to.x, to.y};
    tints[lines++] = {line->color.r, line->color.g, line->color.b, line->color.a};
  }
  if (lines > 0) {
    glUseProgram(p.guideProgram->id());
    glUniform4fv(p.guideProgram->uniform("line"), lines, &ends[0].x);
    glUniform4fv(p.guideProgram->uniform("tint"), lines, &tints[0].x);
    glUniform2f(p.guideProgram->uniform("shape"), in2D ? 6.35f : kBallHeight, in2D ? 0.38f : 0.25f);
    p.quad.draw(lines);
  }
  if (ghost.shown) {
    glUseProgram(p.ghostProgram->id());
    glUniform3f(p.ghostProgram->uniform("place"), ghost.position.x, kBallHeight, ghost.position.y);
    glUniform4fv(p.ghostProgram->uniform("tint"), 1, &ghost.color.r);
    glEnable(GL_CULL_FACE);
    (in2D ? p.smallBall : p.ball).draw();
    glDisable(GL_CULL_FACE);
  }
}

/// Draws the marks for calling a pocket, and a flash where a ball has just fallen in.
void TableView::drawPocketMarks() {
  Vec4 markValues[6], flashValues[6];
  int markCount = 0, flashCount = 0;
  for (int i = 0; i < 6; ++i) {
    const Vec2 at = pocketPosition(i);
    if (const Mark& mark = marks[size_t(i)]; mark.shown && mark.alpha > 0)
      markValues[markCount++] = {at.x, at.y, mark.alpha, mark.picked ? 1 : 0};
    if (const float flash = pocketFlashes[size_t(i)]; flash > 0)
      flashValues[flashCount++] = {at.x, at.y, flash, i % 3 == 1 ? kMiddleRim : kCornerRim};
  }
  const auto draw = [&](Program& program, const Vec4* values, int count) {
    if (count == 0) return;
    glUseProgram(program.id());
    glUniform4fv(program.uniform("mark"), count, &values->x);
    parts_->quad.draw(count);
  };
  glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
  draw(*parts_->markProgram, markValues, markCount);
  glBlendFunc(GL_ONE, GL_ONE);
  draw(*parts_->glintProgram, flashValues, flashCount);
}
