#include "game/Game.h"  // first: opens the namespaces
#include "game/cards/menus/MenuInputManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/windows/GenericPopup.h"
#include "game/cards/windows/QvButton.h"
#include "game/cards/windows/ToasterManager.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"
#include "tests/engine/interface/Interface.h"

namespace {

struct Windows : Interface {
  template <class T>
  T* Open(const char* path) {
    return CopyObject(Template::Load(path), canvas)->Get<T>();
  }
  void Back() {
    PressKey("Escape");
    app.Run(0.3f);
  }
};

TEST_F(Windows, TheBackKeyClosesOneWindowAtATime) {
  (new SceneObject("Handler"))->Add<AndroidBackButtonHandler>();
  int dialogs = 0, closed = 0;
  AndroidBackButtonHandler::Instance()->RegisterDialog([&] { ++dialogs; });
  const Ref<QvWindow> first = Open<QvWindow>("ui/window");
  app.Run(0.5f);
  const Ref<QvWindow> second = Open<QvWindow>("ui/window");
  second->closeCallback = [&] {
    ++closed;
    EXPECT_FALSE(second) << "the window is destroyed before its callback runs";
  };
  PressKey("Escape");  // still opening
  app.Run(0.5f);
  EXPECT_TRUE(second && first);
  Back();
  EXPECT_TRUE(first && !second);
  EXPECT_EQ(closed, 1);
  first->OverrideCanNativeClose(false);
  Back();
  EXPECT_TRUE(first) << "this window can't be closed at the moment";
  first->OverrideCanNativeClose(true);
  Back();
  EXPECT_FALSE(first || QvModal::ModalOpen());
  EXPECT_EQ(dialogs, 0) << "dialogs only react when no window is open";
  Back();
  EXPECT_EQ(dialogs, 1);
}

// The buttons in the template refer to the window by the name of its base class.
TEST_F(Windows, ADerivedWindowReplacesTheOneInTheTemplate) {
  const SceneObject* window =
      Make(R"({"from": "ui/window", "with": {"GenericPopup": {"endBGTransparency": 0.7}}})", canvas);
  int windows = 0;
  for (const auto& component : window->Components()) windows += component->GetType().IsA(QvModal::StaticType());
  EXPECT_EQ(windows, 1);
  EXPECT_TRUE(window->Get<GenericPopup>()->windowRect) << "members set by the template are kept";
  app.Run(0.5f);
  window->GetInChildren<Button>()->Press();
  app.Run(0.5f);
  EXPECT_FALSE(QvModal::ModalOpen());
}

TEST_F(Windows, SingleInstanceWindowsCanBeReopened) {
  QvWindow* kept = Open<QvWindow>("ui/window");
  kept->destroyOnClose = false;
  kept->allowOnlyOneInstance = true;
  app.Run(0.5f);
  const Ref<SceneObject> twin = CopyObject(kept->object, canvas);
  EXPECT_FALSE(twin && twin->Active());
  Time::scale = 0;  // a pause
  const Button* cross = kept->object->Child("Panel/Close")->Get<Button>();
  EXPECT_TRUE(cross->Reachable());
  kept->CloseWindow();
  app.Step();
  EXPECT_FALSE(cross->Reachable()) << "the second press of a double click does nothing";
  app.Run(0.5f);
  EXPECT_FALSE(kept->object->Active());
  kept->object->SetActive(true);
  kept->popupControl->Close();  // the second press of a double click that opened it
  app.Run(0.5f);
  EXPECT_TRUE(kept->CanNativeClose());
  EXPECT_EQ(kept->windowRect->Scale(), vec3(kept->endScale));
  kept->allowedToClose = false;
  kept->CloseWindow();
  app.Run(0.5f);
  EXPECT_TRUE(kept->object->Active());
}

TEST_F(Windows, APopupRunsItsCallbackOnce) {
  GenericPopup* popup = Open<GenericPopup>("ui/generic_popup");
  std::string answers;
  const auto answerWith = [&](const char* what) { return Action<>([&answers, what] { answers += what; }); };
  popup->Show({.title = "Title",
               .message = "Message",
               .ok = "Yes",
               .cancel = "No",
               .onOk = answerWith("yes "),
               .onCancel = answerWith("no "),
               .okAdIcon = true,
               .showTextInputField = true});
  app.Run(0.5f);
  popup->OnOkButtonClick();
  popup->OnOkButtonClick();  // while it closes
  app.Run(0.5f);
  EXPECT_EQ(answers, "yes ");
  EXPECT_FALSE(popup->object->Active());

  // Without a cancel button, a tap outside closes the popup and gives no answer.
  popup->Show({.title = "Title",
               .messages = {{"One"}, GenericPopupMessage(Template::Load("ui/popup")), {"Three", "coin"}},
               .ok = "Okay",
               .onOk = answerWith("okay ")});
  app.Run(0.5f);
  std::vector<std::string> rows;
  for (const SceneObject* row : popup->messageContainerTransform->object->Children())
    if (row->Active()) rows.push_back(row->name);
  EXPECT_EQ(rows, (std::vector<std::string>{"Row", "Popup", "Row"}));
  EXPECT_FALSE(popup->okButtonAdIcon->Active() || popup->cancelButton->Active());
  popup->popupControl->Close();
  app.Run(0.5f);
  EXPECT_EQ(answers, "yes ");
  EXPECT_FALSE(popup->object->Active());

  for (const bool leavingIsAnswer : {true, false}) {
    answers = "yes ";
    popup->Show({.title = "Title",
                 .ok = "Keep",
                 .cancel = "Remove",
                 .onCancel = answerWith("remove "),
                 .callCancelOnTapOff = leavingIsAnswer});
    app.Run(0.5f);
    popup->popupControl->Close();
    app.Run(0.5f);
    EXPECT_EQ(answers, leavingIsAnswer ? "yes remove " : "yes ");
    EXPECT_FALSE(popup->object->Active());
  }

  answers = "yes ";
  popup->Show({.title = "Title", .ok = "Yes", .onOk = answerWith("again "), .allowedToClose = false});
  app.Run(0.5f);
  popup->OnOkButtonClick();
  popup->OnOkButtonClick();
  EXPECT_EQ(answers, "yes again again ") << "a popup that can't be closed answers each time";
}

TEST_F(Windows, TheBackKeyAsksToQuitWhenNothingIsOpen) {
  StandardUIController* menus = canvas->Add<StandardUIController>();
  menus->genericPopup = Open<GenericPopup>("ui/generic_popup");
  menus->highlightOverlay = new SceneObject("Overlay");
  canvas->Add<MenuInputManager>();
  app.Run(0.2f);
  PressKey("Escape");
  EXPECT_FALSE(QvModal::ModalOpen()) << "the tutorial blocks the back key";
  menus->highlightOverlay->SetActive(false);
  Control* name = canvas->Add<TextField>();
  Control::SetFocus(name);
  PressKey("Escape");
  EXPECT_FALSE(QvModal::ModalOpen() || Control::Focused() == name) << "the key only ends the editing of a text field";
  PressKey("Escape");
  EXPECT_TRUE(QvModal::ModalOpen());
  EXPECT_EQ(menus->genericPopup->titleTextMesh->Words(), "Quitting...");
  app.Run(0.5f);
  Back();
  EXPECT_FALSE(QvModal::ModalOpen() || App::Quitting());
  PressKey("Escape");
  app.Run(0.5f);
  menus->genericPopup->OnOkButtonClick();
  EXPECT_TRUE(App::Quitting());
}

TEST_F(Windows, ToastsAppearInOrderWithoutDuplicates) {
  ToasterManager* toaster = Open<ToasterManager>("ui/toaster");
  for (const char* text : {"one", "two", "two", "one"}) toaster->Toast(text);
  std::string seen;
  for (int i = 0; i < 5; ++i) {
    const bool shown = toaster->toasterPrefab->object->Active();
    seen += (shown ? toaster->toasterPrefab->infoText->Words() : "nothing") + " ";
    app.Run(3.55f);  // a toast lasts 3.5 seconds
  }
  EXPECT_EQ(seen, "one two one nothing nothing ");
  toaster->object->SetActive(false);
  toaster->Toast("late");
  toaster->object->SetActive(true);
  app.Run(1);
  EXPECT_FALSE(toaster->toasterPrefab->object->Active());
  toaster->Toast("later");
  EXPECT_EQ(toaster->toasterPrefab->infoText->Words(), "late");
  const Ref<SceneObject> chest = new SceneObject("Chest");
  toaster->WaitFor(chest.Get());
  app.Run(4);
  EXPECT_FALSE(toaster->toasterPrefab->object->Active()) << "toasts wait while a chest is opened";
  Destroy(chest.Get());
  app.Run(0.1f);
  EXPECT_EQ(toaster->toasterPrefab->infoText->Words(), "late");
}

TEST_F(Windows, HidingAButtonEndsItsClickDelay) {
  QvButton* button = Make(R"({"with": {"QvButton": {"clickDelay": 0.5}}})", canvas)->Get<QvButton>();
  int clicks = 0;
  button->onClick.Add([&] { ++clicks; });
  button->Press();
  EXPECT_EQ(clicks, 0);
  for (const bool shown : {false, true}) button->object->SetActive(shown);
  button->Press();
  EXPECT_EQ(clicks, 1);
}

TEST_F(Windows, PressedButtonsShrinkAndDoNotBlockDragging) {
  const struct {
    vec2 size;
    float pressed;
  } cases[] = {{{40, 160}, 0.95f}, {{40, 40}, 0.8f}, {{100, 60}, 0.875f}, {{40, 120}, 0.905f}};
  for (const auto& one : cases) {
    QvButton* button = Make(R"({"with": {"QvButton": {}}})", canvas)->Get<QvButton>();
    button->GetRect().SetSize(one.size);
    EXPECT_NEAR(button->GetClickScale(), one.pressed, 1e-3f);
    Destroy(button->object);
  }

  const SceneObject* list = Make(R"({"size": [600, 600], "with": {"ScrollView": {"content": "Rows"}},
    "children": [{"name": "Rows", "anchor": [0.5, 1], "size": [600, 3000], "children": [
      {"name": "Row", "anchor": [0.5, 1], "size": [600, 600], "with": {"QvButton": {"alwaysReceiveEvents": true}}}]}]})",
                                 canvas);
  int clicks = 0;
  QvButton* row = list->GetInChildren<QvButton>();
  row->onClick.Add([&] { ++clicks; });
  const float unit = canvas->Get<Canvas>()->Scale();
  Input::SetPointer(0, middle, true);
  app.Run(0.2f);
  EXPECT_NEAR(row->transform->Scale().x, 0.95f, 1e-3f);
  Click(middle, middle + vec2(0, 30 * unit));
  EXPECT_EQ(clicks, 1);
  Click(middle, middle + vec2(0, 80 * unit));
  EXPECT_EQ(clicks, 1) << "that was a drag";
  EXPECT_GT(list->Get<ScrollView>()->Offset().y, 80);
  app.Run(0.2f);
  EXPECT_EQ(row->transform->Scale().x, 1);
}

}  // namespace
