/*
 * Holds small, independent components that each try out one part of the program and show the
 * result on a label, in the scene, in the log or as sound. Most do their work once, at creation,
 * at the start or at a press. `PingTest` runs as a loop, and the mesh and force tests work again
 * at each draw or update.
 */
#include "workbench/bench/Bench.h"

#include <algorithm>
#include <cmath>

#include "core/log/Debuger.h"
#include "core/sound/SoundManager.h"
#include "data/GameData.h"
#include "data/tables/ParseData.h"
#include "data/tables/play/ShareData.h"
#include "dialogs/notices/OutsideDlgs.h"
#include "engine/scene/Resources.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "pool/EightBallVsRuleWrapper.h"
#include "ui/host/DlgPanelCtr.h"

// ---- the connection

void ChangeSeverBtn::Start() { server_UILabel->setText(Platform::GetServerAddr()); }

void ChangeSeverBtn::OnChangeSever() {
  // `at` throws if the list is empty, before the remainder below could divide by zero. With three
  // servers, the presses use 0, 1, 2 and then 0 again.
  Platform::SetServer(servers.at(state));
  state = (state + 1) % servers.size();
  NetMgr::Instance().Connect();
  server_UILabel->setText(Platform::GetServerAddr());
}

void ChangeSeverBtn::OnTestShare() {
  constexpr float kOpeningSeconds = 0.5f;
  DlgPanelCtr::Open<ShareDlgCtr>(kOpeningSeconds, ShareData::GetSharedIds(GameData::Instance().poolData));
}

void PingTest::Start() {
  loop().start(*this, [this] { return Ping(); });
}

// One step of the loop, which returns the wait until the next step. `isPinging` tells whether a
// step starts a connection or checks on the one in progress.
Wait PingTest::Ping() {
  if (!isPinging) {
    // Splits at the last colon: "host:80" gives the host "host" and the port 80.
    const size_t colon = ip.rfind(':');
    startTime_ = clockNow().real;
    connection_.Connect({.host = ip.substr(0, colon), .port = std::atoi(ip.c_str() + colon + 1)});
    isPinging = true;
    return Wait::nextStep();
  }
  const auto outcome = connection_.TakeOutcome();
  if (!outcome) return Wait::nextStep();
  isPinging = false;
  connection_.Close();
  // The time runs until the step that notices the outcome, so it includes the wait for that step.
  const int ms = int((clockNow().real - startTime_) * 1000);
  if (outcome->connected) Debuger::Log("PingTest", "delay time={}", ms);
  label->setText(outcome->connected ? fmt::format("{} ms", ms) : "no answer");
  return Wait::forSeconds(1, /*realTime=*/true);
}

// ---- texts

void CountryDiff::OnDiff() {
  const auto newNames = TxtReadUtil::ReadFromFileInResources("TT/NewCountry");
  auto oldNames = TxtReadUtil::ReadFromFileInResources("TT/country");
  std::string added = "need Add country:", removed = "bad country:";
  // If the new list has A and B and the old one A and C, B is added here, A is cleared, and C
  // remains as removed.
  for (const auto& name : newNames) {
    const auto old = std::ranges::find(oldNames, name);
    if (old == oldNames.end())
      added += name + " ";
    else
      old->clear();  // so that only the removed names stay in `oldNames`
  }
  for (const auto& name : oldNames)
    if (!name.empty()) removed += name + " ";
  Debuger::Log("CountryDiff", removed);
  Debuger::Log("CountryDiff", added);
  label->setText(added + "\n" + removed);
}

void WrapperTest::Create() {
  const auto text = fmt::format("Testing EightBallVsRuleWrapper--GetBallCount(): {}",
                                pool::EightBallVsRuleWrapper().GetBallCount());
  Debuger::Log("WrapperTest", text);
  label->setText(text);
}

// ---- drawing, tweens, physics and sound

void MeshDemo::Draw(const Camera& camera) {
  // The mesh belongs to one graphics device, so it is built again when the device has changed.
  if (!mesh_ || device_ != graphicsDevice()) {
    Mesh square;
    for (const Vec2 corner : {Vec2(-1, -1), Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1)})
      square.vertices.push_back({Vec3(corner, 0), {0, 0, -1}, Vec3(corner, 1)});
    // The two triangles share the diagonal between corners 1 and 3.
    square.indices = {0, 1, 3, 1, 2, 3};
    mesh_ = std::make_unique<GpuMesh>(square);
    device_ = graphicsDevice();
  }
  SolidRenderer solids;
  solids.begin(camera);
  solids.draw(*mesh_, node().worldMatrix(), {});
}

void TestDotween::Start() {
  // Copied before the tween begins, because each step computes from the original colour and not
  // from the last one shown.
  const Color from = thing->color;
  // `t` goes from 0 (the original colour) to 1 (red) and back, twice in 2 seconds.
  tween(*this, /*from=*/0, /*to=*/1, /*seconds=*/2,
        [this, from](float t) {
          // At `t` = 0.5, a red of 0.2 becomes 0.6 and a green of 0.4 becomes 0.2.
          thing->color = {from.r + (1 - from.r) * t, from.g * (1 - t), from.b * (1 - t), 1};
        })
      .ease(Ease::Flash)
      .loops(Tween::kEndless);
  const Property vector{
      this, &myVector, /*axes=*/0b111, [this] { return TweenValue(myVector); },
      [this](const TweenValue& value) {
        // The setter writes the field and the label together, so the label follows each step from
        // 0, 0, 0 to 3.0, 4.0, 8.0.
        myVector = std::get<Vec3>(value);
        label->setText(fmt::format("{:.1f}, {:.1f}, {:.1f}", myVector.x, myVector.y, myVector.z));
      }};
  tween(*this, vector, Vec3(3, 4, 8), 1).then([] { Debuger::Log("TestDotween", " completed"); });
}

void TestForce::Create() {
  // With `roateAtCenter` set or without a `centerPot`, the body keeps its own centre of mass.
  if (!roateAtCenter && centerPot) node().get<RigidBody>()->centerOfMass = centerPot->position();
}

void TestForce::Update(float dt) {
  // The node must have a `RigidBody`, as the pointer is used without a check.
  auto& body = *node().get<RigidBody>();
  if (roateAtCenter)
    body.angularVelocity = Vec3(0, 20 * dt, 0);
  else
    body.AddTorque({0, 200, 0});
}

void TestMusic::OnPlay() {
  // One voice is created at the first press and used again. The clip is looked up at each press,
  // so a changed `sound` takes effect at the next one.
  if (!source_) source_ = SoundManager::NewVoice();
  source_->setClip(findSound(sound));
  source_->play();
}
