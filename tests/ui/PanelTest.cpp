/*
 * Checks how dialogs open, close, stack up and share touches with what lies below them. The
 * fixture loads one dialog and hides it; a test opens it with `ShowIn`, lets time pass, and closes
 * it by the back key, its button, `OnClose` or `ForceHide`. The back key takes the top panel from
 * the scene's stack, while the close button belongs to its own dialog. Closing takes time, and
 * many tests act during that time, when the dialog is still visible but must already give up
 * presses.
 */
#include "Screens.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ScrollView.h"
#include "ui/UIMsgBox.h"
#include "ui/panel/DlgPanel.h"

namespace {
// The sizes matter to the touch tests. The dialog's content is 300 by 200 around the centre, with
// a close button of 50 by 50 in its middle. So a button at x = 0 lies below the close button, one
// at x = 60 below the content but beside the close button, and one at x = 250 outside the content.
class PanelTest : public Screens {
 protected:
  PanelTest() {
    stage.load(
        R"({ "name": "dialog", "panel": true, "components": [{ "type": "DlgPanel", "closeBtn": "Content/close" }],
      "children": [{ "name": "Content", "size": [300, 200], "touch": true, "children": [{ "name": "close", "size": [50, 50], "button": true }] }] })");
    dialog = stage.find("dialog")->get<DlgPanel>();
    // Every test starts with a closed dialog, without an animation still running from loading.
    dialog->ForceHide();
  }
  float Scale() { return dialog->node().find("Content")->scale().x; }
  // The fade belongs to the dialog's own panel, but the growing to its child `Content`, so the two
  // are read from different nodes.
  float Alpha() { return dialog->node().get<Panel>()->alpha; }

  DlgPanel* dialog;
};

TEST_F(PanelTest, ADialogIsAnimatedWhenItOpensAndCloses) {
  dialog->ShowIn(0.5f);
  EXPECT_NEAR(Scale(), 0.5f, 1e-3f) << "the dialog must be small in the first frame";
  EXPECT_NEAR(Alpha(), 0, 1e-3f);
  stage.seconds(0.25f);
  EXPECT_NEAR(Scale(), 1.1f, 1e-3f);  // grows beyond its final size, then shrinks to it
  stage.seconds(0.5f);
  EXPECT_NEAR(Scale(), 1, 1e-3f);
  EXPECT_NEAR(Alpha(), 1, 1e-3f);
  game.scene->OnBack();
  // The growing and fading take up to 0.7 s together. The checks at 0.6 s and 0.8 s lie on either
  // side of that.
  stage.seconds(0.6f);
  EXPECT_TRUE(dialog->M_IsVisible()) << "a closing dialog must grow for 0.2 s, then disappear within 0.5 s";
  stage.seconds(0.2f);
  EXPECT_FALSE(dialog->M_IsVisible() || dialog->node().activeSelf());
}

TEST_F(PanelTest, ADialogReopenedWhileItClosesStaysOpen) {
  int closeCount = 0;
  dialog->ShowIn(0.5f);
  dialog->callBack_HideOver = [&] { ++closeCount; };
  stage.seconds(1);
  game.scene->OnBack();
  stage.seconds(0.3f);
  // Opening in the middle of a close ends that close first, so its callback runs inside this call.
  // The rest of the old animation must be dropped too, or it would hide the new dialog during the
  // two seconds below.
  dialog->ShowIn(0.5f);
  EXPECT_EQ(closeCount, 1) << "the close must count as finished";
  stage.seconds(2);
  EXPECT_TRUE(dialog->M_IsVisible() && dialog->node().activeInTree());
  EXPECT_NEAR(Alpha(), 1, 1e-3f);
  EXPECT_EQ(closeCount, 1);
}

TEST_F(PanelTest, TheCallbackOfACloseMayReopenTheDialog) {
  int closeCount = 0;
  // A `std::function`, because the lambda has to name itself in order to register itself again.
  std::function<void()> reopen = [&] {
    if (++closeCount < 3) {
      // A callback serves for one close, so it is set again before each reopening. The first two
      // closes reopen the dialog; the third raises the count to 3 and leaves it closed.
      dialog->callBack_HideOver = reopen;
      dialog->ShowIn(0.5f);
    }
  };
  dialog->ShowIn(0.5f);
  dialog->callBack_HideOver = reopen;
  for (int i = 0; i < 3; ++i) {
    stage.seconds(1);
    EXPECT_TRUE(dialog->node().activeInTree()) << i;
    game.scene->OnBack();
  }
  stage.seconds(1);
  EXPECT_EQ(closeCount, 3);
  EXPECT_FALSE(dialog->node().activeSelf());
}

TEST_F(PanelTest, ForceHideDropsTheCallbackOfTheClose) {
  int closeCount = 0;
  dialog->ShowIn(0.5f);
  dialog->callBack_HideOver = [&] { ++closeCount; };
  game.scene->OnBack();
  stage.seconds(0.1f);
  // The close has begun but its callback hasn't run yet. The dialog is then opened and closed once
  // more without a new callback, so one that was merely kept for later would show in the count.
  dialog->ForceHide();
  stage.seconds(1);
  dialog->ShowIn(0.5f);
  stage.seconds(1);
  EXPECT_TRUE(dialog->node().activeInTree());
  game.scene->OnBack();
  stage.seconds(1);
  EXPECT_EQ(closeCount, 0) << "the callback must not run after a later close";
}

TEST_F(PanelTest, TheCloseButtonClosesItsOwnDialog) {
  auto& beneath = Node::create("beneath").add<DoTweenAnimationPanel>();
  beneath.ShowIn(0.1f);
  // `beneath` is now the top of the stack. A close button that simply closed the top panel would
  // close this one instead of its own dialog.
  game.scene->AddPanel(&beneath);
  GameState::Instance().M_SceneState = SceneState::LOADING;  // so that the dialog is on no stack
  dialog->ShowIn(0.5f);
  stage.seconds(1);
  EXPECT_TRUE(stage.tap("close"));
  EXPECT_FALSE(stage.tap("close")) << "a closing dialog must take no press";
  stage.seconds(1);
  EXPECT_FALSE(dialog->M_IsVisible());
  EXPECT_TRUE(beneath.M_IsVisible());
}

TEST_F(PanelTest, ATapRightAfterADialogOpensIsIgnored) {
  dialog->ShowIn(0.5f);
  stage.seconds(0.1f);
  EXPECT_FALSE(stage.tap("close"));
  // At 0.4 s the button already works, although the opening animation takes 0.5 s.
  stage.seconds(0.3f);
  EXPECT_TRUE(stage.tap("close"));
}

TEST_F(PanelTest, ADialogEndsTypingInAFieldBelowIt) {
  instantiateText(R"({ "name": "beneath", "panel": { "depth": -1 }, "children": [
    { "name": "field", "size": [200, 40], "components": [{ "type": "Input", "label": "text" }],
      "children": [{ "name": "text", "size": [180, 20], "label": "" }] }] })",
                  dialog->node().parent());
  Input* field = stage.find("field")->get<Input>();
  int submitCount = 0;
  field->onSubmit.connect(*field, [&](const std::string&) { ++submitCount; });
  field->focus();
  touch().typed("Hel");
  // This step delivers "Hel" to the field before the dialog opens. The later keys are sent after
  // `ShowIn` but before the next step, so the field must have lost its focus by the time they are
  // handled.
  stage.steps();
  dialog->ShowIn(0.5f);
  touch().typed("lo");
  touch().key("enter");
  stage.steps();
  EXPECT_EQ(field->text(), "Hel");
  EXPECT_EQ(submitCount, 0);
}

TEST_F(PanelTest, ADoubleClickThatOpensATextFieldKeepsItsFocus) {
  instantiateText(R"({ "name": "beneath", "panel": { "depth": -1 }, "children": [
    { "name": "pencil", "size": [50, 50], "button": true }] })",
                  dialog->node().parent());
  Input* field =
      instantiateText(R"({ "name": "name", "size": [100, 20], "components": [{ "type": "Input" }] })",
                      dialog->node().find("Content"))
          ->get<Input>();
  stage.find("pencil")->get<Button>()->onClick.connect(*field, [&] {
    dialog->ShowIn(0.5f);
    field->focus();
  });
  // Taken once, before the dialog opens, because both clicks must hit the same spot. The second
  // one lands on the new dialog instead of the pencil and must not take the focus from the field.
  const Vec2 at = Touch::pixelOf(*stage.find("pencil")->get<Widget>());
  for (int click = 0; click < 2; ++click) {
    touch().fingerDown(at);
    touch().fingerUp(at);
    stage.seconds(0.1f);
  }
  EXPECT_EQ(Input::current(), field);
}

TEST_F(PanelTest, AFadingScreenTakesNoPressUntilItIsShownAgain) {
  Node& node = *instantiateText(
      R"({ "name": "screen", "panel": true, "children": [{ "name": "room", "size": [50, 50], "button": true }] })",
      dialog->node().parent());
  auto& screen = node.add<DoTweenAnimationPanel>();
  // Expects a screen that works, then starts a fade of one second and checks halfway through that
  // presses no longer arrive. Each call therefore leaves the screen in the middle of its fade.
  const auto leave = [&](const char* when) {
    stage.seconds(0.5f);
    EXPECT_TRUE(stage.tap("room")) << when;
    screen.HideOut(1);
    stage.seconds(0.5f);
    EXPECT_FALSE(stage.tap("room")) << when;
  };
  leave("first");
  // Together with the half second in `leave`, this is longer than the fade, so the screen has
  // gone. The next two calls of `ShowIn` come during the fade and after `ForceHide`; in all three
  // cases the screen must take presses again.
  stage.seconds(1);
  screen.ShowIn(0.1f);
  leave("shown again");
  screen.ShowIn(0.1f);
  leave("shown before it had gone");
  screen.ForceHide();
  screen.ShowIn(0.1f);
  leave("taken away at once");
}

TEST_F(PanelTest, ButtonsBelowAClosingDialogSoonWorkAgain) {
  instantiateText(R"({ "name": "beneath", "panel": { "depth": -1 }, "children": [
    { "name": "under", "size": [50, 50], "button": true },
    { "name": "beside", "at": [60, 0], "size": [50, 50], "button": true }] })",
                  dialog->node().parent());
  dialog->ShowIn(0.5f);
  stage.seconds(1);
  EXPECT_FALSE(stage.tap("beside"));
  EXPECT_TRUE(stage.tap("close"));
  EXPECT_FALSE(stage.tap("beside")) << "too soon: the dialog is still fully visible";
  // Long enough for the content to let presses through, but the spot of the close button stays
  // protected for longer, against a double tap. That is why `beside` works here and `under`
  // doesn't.
  stage.seconds(0.3f);
  EXPECT_FALSE(stage.tap("under")) << "a second press on the close button must not reach the button below";
  EXPECT_TRUE(stage.tap("beside"));
  EXPECT_TRUE(dialog->M_IsVisible()) << "the dialog must still be fading";
}

TEST_F(PanelTest, ButtonsBesideAClosingDialogWorkAtOnce) {
  instantiateText(R"({ "name": "beneath", "panel": { "depth": -1 }, "children": [
    { "name": "beside", "at": [250, 0], "size": [50, 50], "button": true }] })",
                  dialog->node().parent());
  // The veil covers the whole screen behind the content, so it blocks `beside` while the dialog is
  // open. It must stop doing so at the moment of closing, without the short delay that applies
  // below the content.
  instantiateText(R"({ "name": "veil", "size": [1200, 480], "depth": -1, "touch": true })", &dialog->node());
  dialog->ShowIn(0.5f);
  stage.seconds(1);
  EXPECT_FALSE(stage.tap("beside"));
  stage.tap("close");
  EXPECT_TRUE(stage.tap("beside"));
}

TEST_F(PanelTest, TapsThatCloseADialogDoNotReachTheButtonsBelow) {
  instantiateText(R"({ "name": "beneath", "panel": { "depth": -1 }, "children": [
    { "name": "under", "size": [50, 50], "button": true }] })",
                  dialog->node().parent());
  int clicks = 0;
  stage.find("under")->get<Button>()->onClick.connect(*dialog, [&] { ++clicks; });
  // The dialog's button `close` covers `under`, so the first tap closes the dialog.
  const auto tap = [at = Touch::pixelOf(*stage.find("under")->get<Widget>())] {
    touch().fingerDown(at);
    touch().fingerUp(at);
  };
  // Each ignored tap starts the protection again. With 0.6 s between taps, the eighth comes 4.2 s
  // after the close and must still be ignored, because the pause before it was too short.
  for (const float tapInterval : {0.2f, 0.4f, 0.6f}) {
    clicks = 0;
    dialog->ShowIn(0.5f);
    stage.seconds(1);
    for (int taps = 0; taps < 8; ++taps) {
      tap();
      stage.seconds(tapInterval);
    }
    EXPECT_FALSE(dialog->M_IsVisible());
    EXPECT_EQ(clicks, 0) << tapInterval;
    // The loop has already waited `tapInterval` after its last tap, so the pause is 0.7 s in all
    // three rounds, for example 0.2 + 0.5.
    stage.seconds(0.7f - tapInterval);  // after a pause, the next tap counts
    tap();
    stage.steps();
    EXPECT_EQ(clicks, 1) << tapInterval;
  }

  dialog->ShowIn(0.5f);
  stage.seconds(1);
  tap();
  stage.seconds(0.2f);
  dialog->ForceHide();  // some dialogs disappear at once
  // The tap below comes 0.2 + 0.4 = 0.6 s after the closing tap. `ForceHide` must not end the
  // protection, so the count stays at the 1 of the last round.
  stage.seconds(0.4f);
  tap();
  stage.steps();
  EXPECT_EQ(clicks, 1);

  clicks = 0;
  dialog->ShowIn(0.5f);
  // `leaves` marks a close button.
  for (const char* closeButton : {"close", "under"}) stage.find(closeButton)->get<Button>()->leaves = true;
  stage.seconds(1);
  // The first tap closes the dialog. The second follows after 0.4 s, which was too soon in the
  // rounds above, but counts because both buttons are marked.
  for (int taps = 0; taps < 2; ++taps) {
    tap();
    stage.seconds(0.4f);
  }
  EXPECT_EQ(clicks, 1) << "a close button below a close button must work";
}

TEST_F(PanelTest, AfterClosingADialogTheListBelowCanBeScrolled) {
  instantiateText(
      R"({ "name": "list", "panel": { "depth": -1, "clip": true, "clipSize": [400, 300] }, "components": [{ "type": "ScrollView" }],
      "children": [{ "name": "rows", "size": [300, 900], "button": true }] })",
      dialog->node().parent());
  int clicks = 0;
  stage.find("rows")->get<Button>()->onClick.connect(*dialog, [&] { ++clicks; });
  dialog->ShowIn(0.5f);
  stage.seconds(1);
  Vec2 finger = Touch::pixelOf(*stage.find("close")->get<Widget>());
  stage.tap("close");
  // At this time a tap on the same spot would still be ignored and the dialog is still fading, yet
  // the wheel must already reach the list.
  stage.seconds(0.6f);
  touch().wheel(finger, /*notches=*/-1);
  stage.seconds(0.5f);
  EXPECT_FALSE(dialog->M_IsVisible());
  EXPECT_GT(stage.find("list")->position().y, 0) << "the mouse wheel must move the list below";
  // Undoes the wheel's movement, so that the drag is measured from zero.
  stage.find("list")->get<ScrollView>()->reset();
  touch().fingerDown(finger);
  constexpr float kDragDistance = 60;
  // The finger moves in ten small steps with a frame after each, as in a real drag. The distance
  // up to the drag threshold is used to recognise the drag and doesn't move the list.
  for (int step = 0; step < 10; ++step) {
    finger.y += kDragDistance / 10;
    touch().fingerMove(finger);
    stage.steps();
  }
  // The list's position is in design units (the screen is 480 high), the finger's in pixels.
  EXPECT_NEAR(stage.find("list")->position().y * surfaceSize().y / 480, kDragDistance - Touch::kDragThreshold,
              1)
      << "the list must follow the finger from the start of the drag";
  touch().fingerUp(finger);
  stage.steps();
  // The finger went down and up on the button `rows`, but a drag must not count as a click.
  EXPECT_EQ(clicks, 0);
}

TEST_F(PanelTest, AHeldButtonIsNotClickedWhenItsDialogCloses) {
  dialog->ShowIn(0.5f);
  stage.seconds(1);
  int clicks = 0;
  Button& close = *stage.find("close")->get<Button>();
  close.onClick.connect(close, [&] { ++clicks; });
  const Vec2 at = Touch::pixelOf(*close.node().get<Widget>());
  touch().fingerDown(at);
  // The press must have been handled before the dialog closes, otherwise no button would be held.
  stage.steps();
  dialog->OnClose();  // as when the server's answer arrives, or when the player presses Enter
  touch().fingerUp(at);
  stage.steps();
  EXPECT_EQ(clicks, 0);
}

TEST_F(PanelTest, TheStackKeepsTheOrderOfOpening) {
  SceneCtr& scene = *game.scene;
  DoTweenAnimationPanel &a = Node::create("a").add<DoTweenAnimationPanel>(),
                        &b = Node::create("b").add<DoTweenAnimationPanel>();
  // The second `a` is already on top and is skipped; the last one is added because `b` lies
  // between.
  for (auto* panel : {&a, &a, &b, &a}) scene.AddPanel(panel);
  EXPECT_EQ(scene.PanelCount(), 3u) << "a, b, a: the same panel twice in a row counts once";
  EXPECT_EQ(scene.RemovePanel(), &a);
  // After `RemovePanel` the stack is a, b. Destroying `b` must uncover `a` without a further call.
  b.node().destroy();
  EXPECT_EQ(scene.CurPanel(), &a) << "a destroyed panel must leave the stack";
  a.ShowIn(0.1f);
  scene.ClearPanels();
  EXPECT_TRUE(a.node().activeSelf() && !a.M_IsVisible())
      << "ClearPanels may only change the flag, not hide the node";
  EXPECT_EQ(scene.RemovePanel(), nullptr);
}

TEST_F(PanelTest, TheMessageBoxReportsTheChosenButton) {
  // A message with fewer than three buttons uses the last buttons of the box. The answer is the button's
  // index in the message: `btn2` is 0 in a message with one button, and 2 in a message with three.
  UIMsgBox* box = stage.show("Brenn/MsgBox")->get<UIMsgBox>();
  std::string answers;
  const auto recordAnswer = [&](const char* question) {
    // `question` is copied because it is a parameter of the outer lambda, which has returned long
    // before the answer arrives.
    return [&answers, question](int button) { answers += question + std::to_string(button) + " "; };
  };
  box->Show("Title", "Text", "One|Two", recordAnswer("a"));
  stage.seconds(1);
  // The empty middle text still takes a place, so "Three" has index 2 and the answer becomes "b2".
  // The first question is still open, so this one has to wait.
  box->Show("News", "Text", "One||Three", recordAnswer("b"));
  stage.seconds(1);
  EXPECT_EQ(stage.text("title/caption"), "Title") << "the open question stays until it is answered";
  EXPECT_TRUE(stage.tap("btn2"));
  // Whether this press hits anything doesn't matter, so its result isn't checked; the answers must
  // stay the same.
  stage.tap("btn2");  // a second press must not answer the next question
  EXPECT_EQ(answers, "a1 ");
  stage.seconds(2);
  EXPECT_EQ(stage.text("btn2/caption"), "Three");
  EXPECT_TRUE(stage.tap("btn2"));
  EXPECT_EQ(answers, "a1 b2 ");
  stage.seconds(1);
  EXPECT_FALSE(box->node().activeSelf());

  // The answer to a question may open the next question.
  box->Show("Sure?", "", "No|Yes", [&](int) { box->Show("Really?", "", "Yes", recordAnswer("c")); });
  stage.seconds(1);
  // With two texts, `btn1` is the first of them. Its callback calls `Show` while the box is still
  // closing the old question, and the new one must not be lost.
  EXPECT_TRUE(stage.tap("btn1"));
  stage.seconds(2);
  EXPECT_EQ(stage.text("title/caption"), "Really?");
  // A single text uses `btn2` with index 0, hence "c0".
  EXPECT_TRUE(stage.tap("btn2"));
  EXPECT_EQ(answers, "a1 b2 c0 ");
}
}  // namespace
