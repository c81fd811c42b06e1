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
constexpr int kBalls = 16, kMaxNeighbours = 8;
constexpr Vec2 kNose = TableShape::kNose;
constexpr float kHalfCue = 72.5f;                        // half the length of the cue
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

/// Returns the colour of a ball as linear light, and its number. 9 to 15 have the same colours as 1 to 7.
Vec4 paintOf(int number) {
  constexpr Vec3 kCueBall{0.72f, 0.68f, 0.59f};
  constexpr Vec3 kColours[] = {{0.02f, 0.02f, 0.022f}, {0.90f, 0.50f, 0.02f}, {0.02f, 0.07f, 0.42f},
                               {0.62f, 0.02f, 0.02f},  {0.13f, 0.03f, 0.26f}, {0.85f, 0.18f, 0.01f},
                               {0.01f, 0.20f, 0.08f},  {0.25f, 0.02f, 0.03f}};
  return {number ? kColours[number % 8] : kCueBall, float(number)};
}

/// The uniform block of light.glsl.
struct Frame {
  Mat4 viewProj, toWorld;
  Vec4 eye, lamp, cloth, woodDark, woodLight;
  Vec4 ball[kBalls], turn[kBalls], paint[kBalls];
  int32_t close[kBalls][kMaxNeighbours];  // indices of balls, see findNeighbours
};

/// Finds for each ball the balls that are near enough to be reflected in it and to darken it. The nearest
/// ball comes first, and -1 ends the list.
void findNeighbours(Frame& frame) {
  constexpr float kMaxDistance = 20;
  for (int i = 0; i < kBalls; ++i) {
    float distances[kMaxNeighbours];  // squared
    int found = 0;
    for (int k = 0; k < kBalls; ++k) {
      if (k == i || frame.ball[k].w == 0 || frame.ball[i].w == 0) continue;
      const Vec3 offset = Vec3(frame.ball[i]) - Vec3(frame.ball[k]);
      const float distance = offset.x * offset.x + offset.y * offset.y + offset.z * offset.z;
      if (distance > kMaxDistance * kMaxDistance) continue;
      // Inserts ball k into the sorted list. If the list is full, its last ball is dropped.
      int index = found < kMaxNeighbours ? found++ : kMaxNeighbours;
      for (; index > 0 && distances[index - 1] > distance; --index)
        if (index < kMaxNeighbours) {
          distances[index] = distances[index - 1];
          frame.close[i][index] = frame.close[i][index - 1];
        }
      if (index < kMaxNeighbours) {
        distances[index] = distance;
        frame.close[i][index] = k;
      }
    }
    std::fill(frame.close[i] + found, frame.close[i] + kMaxNeighbours, -1);
  }
}

/// Returns how long a guide line may be: it ends at a cushion's nose or, in the mouth of a pocket, at a jaw
/// or in the pocket. `direction` has length 1.
float lengthToCushion(Vec2 from, Vec2 direction) {
  float lengthToNose = 1000;  // longer than the table
  for (int i = 0; i < 2; ++i)
    if (direction[i] != 0)
      lengthToNose = std::min(lengthToNose, (std::copysign(kNose[i], direction[i]) - from[i]) / direction[i]);
  lengthToNose = std::max(lengthToNose, 0.0f);

  // The rest is computed in the quarter with pocket 2, because all quarters are the same. `at`: where the
  // line crosses the edge of the cushions, or the straight continuation of this edge in front of a pocket.
  const Vec2 end = from + direction * lengthToNose;
  const Vec2 signs{std::copysign(1.0f, end.x), std::copysign(1.0f, end.y)};
  const Vec2 at = end * signs, onward = direction * signs;
  constexpr auto& kCorner = TableShape::kCorner;
  constexpr auto& kMiddle = TableShape::kMiddle;
  const bool isInCorner = at.x > kCorner.jaws[1].nose.x && at.y > kCorner.jaws[0].nose.y;
  const bool isInMiddle = at.x >= kNose.x - 0.01f && at.y <= kMiddle.jaws[0].nose.y;
  if (!isInCorner && !isInMiddle) return lengthToNose;

  const TableShape::Mouth& mouth = isInCorner ? kCorner : kMiddle;
  const auto cross = [](Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; };
  float lengthInMouth = glm::dot(mouth.pocket - at, onward);  // to the point nearest to the pocket's centre
  for (const auto& [nose, back] : mouth.jaws) {               // where the line crosses the jaw
    const float slant = cross(onward, back - nose);
    const float length = cross(nose - at, back - nose) / slant;
    const float partOfJaw = cross(nose - at, onward) / slant;
    if (length >= 0 && partOfJaw >= 0 && partOfJaw <= 1) lengthInMouth = std::min(lengthInMouth, length);
  }
  return lengthToNose + std::max(lengthInMouth, 0.0f);
}

/// Everything that other threads can prepare before the first frame.
struct Sources {
  std::shared_future<Pixels> hall = std::async(std::launch::async, hallPixels);
  Mesh cloth = clothMesh(), wood = woodMesh(), rim = rimMesh(), well = wellMesh(), quad = quadMesh();
  Mesh ball = ballMesh(6), simpleBall = ballMesh(4);  // the 2D view needs fewer triangles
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
        simpleBall(from.simpleBall),
        quad(from.quad),
        weave(tableTexture(from.weave, /*repeat=*/true)),
        grain(tableTexture(from.grain, /*repeat=*/true)),
        digits(tableTexture(from.digits, /*repeat=*/false)),
        hall(tableTexture(from.hall.get(), /*repeat=*/true)) {
    glGenBuffers(1, &uniformBuffer);
  }
  ~GpuParts() {
    if (device == graphicsDevice()) glDeleteBuffers(1, &uniformBuffer);
  }
  int device = graphicsDevice();
  GpuMesh cloth, wood, rim, well, ball, simpleBall, quad;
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
                           breakAreaProgram = tableProgram("break_area", "break_area"),
                           markProgram = tableProgram("mark", "mark"),
                           flashProgram = tableProgram("mark", "flash");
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
  // In the simulation, x runs along the long side and y along the short side, in mm.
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
  // While the camera doesn't move, table and hall are drawn only once, into the image of the Backdrop.
  if (p.backdrop.update(p.frame.viewProj, style)) {
    if (!p.backdrop.hasImage()) {
      p.backdrop.beginImage();
      drawTable();
      p.backdrop.endImage();
    }
    p.backdrop.draw();
    drawTableDepth();
    drawBallsAndCue(in2D);
  } else {  // near objects first: what is hidden behind them is skipped
    drawBallsAndCue(in2D);
    drawTable();
  }
  drawOverlays(in2D);
  glBindVertexArray(0);
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
}

void TableView::fillFrame(const Camera& camera) {
  Frame& frame = parts_->frame;
  const Style& look = kStyleColors[std::clamp(style, 0, kStyles - 1)];
  frame.viewProj = camera.projection() * camera.view();
  frame.toWorld = glm::inverse(frame.viewProj);
  // `eye` is the camera's position (w = 1) or, in the 2D view, the direction to the camera (w = 0).
  frame.eye = camera.orthographic ? Vec4(0, 1, 0, 0) : Vec4(camera.node().worldPosition(), 1);
  // In the 2D view, reflections of the lamps would cover the numbers. So there is one soft light at the upper
  // left instead.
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

void TableView::drawBallsAndCue(bool in2D) {
  GpuParts& p = *parts_;
  glUseProgram(p.ballProgram->id());
  glBindTexture(GL_TEXTURE_2D, p.digits->id());
  glEnable(GL_CULL_FACE);
  (in2D ? p.simpleBall : p.ball).draw(kBalls);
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

/// Draws only the depth of the table, because the Backdrop's image has none. Otherwise a ball would still be
/// visible inside a pocket, and a cue behind a rail.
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
void TableView::drawOverlays(bool in2D) {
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
  // Returns the shadow of a point of the cue on the cloth. `z`: distance from the middle toward the tip.
  const auto shadowOf = [&](float z) {
    Vec3 point = cue.position + cue.rotation * Vec3(0, 0, z);
    // In the 2D view, the cue is higher only so that it covers the balls. Its shadow must not show that.
    if (in2D) point.y = kBallHeight;
    const Vec3 shadow = point + (point - lamp) * ((point.y - kClothHeight) / (lamp.y - point.y));
    return Vec2(shadow.x, shadow.z);
  };
  const Vec2 tip = shadowOf(kHalfCue), butt = shadowOf(-kHalfCue);
  const Vec4 line{tip.x, tip.y, butt.x, butt.y};
  glUseProgram(p.cueShadowProgram->id());
  glUniform4fv(p.cueShadowProgram->uniform("line"), 1, &line.x);
  constexpr float kHalfWidth = 2.6f;
  for (const float height : {0.28f, kRailHeight + 0.05f}) {  // just above the cloth, and above the rails
    glUniform2f(p.cueShadowProgram->uniform("shape"), height, kHalfWidth);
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
  glUseProgram(p.breakAreaProgram->id());
  const float headString = -kNose.y / 2;
  glUniform4f(p.breakAreaProgram->uniform("area"), -kNose.x, -kNose.y, kNose.x, headString);
  glUniform4fv(p.breakAreaProgram->uniform("tint"), 1, &breakArea.r);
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
    const Vec2 from = line->from, direction = (line->to - from) / length,
               to = from + direction * std::min(length, lengthToCushion(from, direction));
    ends[lines] = {from.x, from.y, to.x, to.y};
    tints[lines++] = {line->color.r, line->color.g, line->color.b, line->color.a};
  }
  if (lines > 0) {
    glUseProgram(p.guideProgram->id());
    glUniform4fv(p.guideProgram->uniform("line"), lines, &ends[0].x);
    glUniform4fv(p.guideProgram->uniform("tint"), lines, &tints[0].x);
    const float height = in2D ? 6.35f : kBallHeight;  // in the 2D view, above the balls
    const float halfWidth = in2D ? 0.38f : 0.25f;
    glUniform2f(p.guideProgram->uniform("shape"), height, halfWidth);
    p.quad.draw(lines);
  }
  if (ghost.shown) {
    glUseProgram(p.ghostProgram->id());
    glUniform3f(p.ghostProgram->uniform("place"), ghost.position.x, kBallHeight, ghost.position.y);
    glUniform4fv(p.ghostProgram->uniform("tint"), 1, &ghost.color.r);
    glEnable(GL_CULL_FACE);
    (in2D ? p.simpleBall : p.ball).draw();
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
  draw(*parts_->flashProgram, flashValues, flashCount);
}
