#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "engine/platform/Input.h"
#include "engine/scene/App.h"
#include "engine/scene/Template.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/CrateOpeningPopup.h"
#include "game/driving/progression/crates/CratesButton.h"
#include "game/driving/progression/crates/CratesPopup.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/driving/tutorial/InputBlock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/SaveFileManager.h"
#include "tests/InAnotherRun.h"
#include "tests/StepUntil.h"

namespace {

// While this guide runs, only the buttons that lead to the crates can be pressed. They are recognised by name, so don't
// call anything else in the garage "BuyButton".
TEST(CratesGuide, AllowsOnlyButtonsThatLeadToTheCrates) {
  TestApp app;
  const SceneObject* canvas = Template::Load("ui/canvas");
  ASSERT_TRUE(canvas);
  std::set<std::string> usable;
  for (const char* screen : {"Garage", "TopBar"})
    for (const Button* button : canvas->Child(screen)->AllInChildren<Button>(Inactive::Include))
      if (InputBlock::IsCratesRelated(*button)) usable.insert(button->object->Path());
  EXPECT_EQ(usable, (std::set<std::string>{"Canvas/Garage/CratesButton", "Canvas/Garage/Info/Prices/Crates"}));

  // In the windows that open on the way, every button has to work.
  for (const char* window :
       {"NewShopPopup", "CratesPopup", "CrateOpeningPopup", "MissingKeys", "Message", "SeasonRolloverPopup"})
    for (const Button* button : canvas->Child(window)->AllInChildren<Button>(Inactive::Include))
      EXPECT_TRUE(InputBlock::IsCratesRelated(*button)) << button->object->Path();
}

// An input device, and its keys to press a button, to move to the next one, and to go back.
struct InputDevice {
  const char *name, *confirm, *next, *back;  // null: the player points
};
constexpr InputDevice inputDevices[] = {{"pointer", nullptr, nullptr, "Escape"},
                                        {"keys", "Return", "Tab", "Escape"},
                                        {"pad", "Pad A", "Pad Back", "Pad B"}};

// The game in its garage, with a player who follows the guide.
class Garage {
 public:
  Garage(TestApp& app, bool newShop) : app(app) {
    App::Start();
    StepUntil(app, [] { return ScreenQueue::IsFree(); }, 120);
    Remote().UseNewShop2025 = newShop;
    canvas = CanvasManager::IfAvailable();
    guide = Find<CratesFTUE>();
  }

  void Tap(const char* key) {
    for (const bool down : {true, false}) {
      Input::SetKey(key, down);
      app.Step();
    }
    app.Run(0.5f, 0.05f);
  }

  void Press(Button& button, const InputDevice& device) {
    const Ref<Button> wanted = &button;
    if (!device.confirm) {
      const vec2 pixels = button.object->GetInParents<Canvas>()->ToPixels(button.GetRect().Middle());
      for (const bool down : {true, false}) {
        Input::SetPointer(0, pixels, down);
        app.Step();
      }
      app.Run(0.5f, 0.05f);
      return;
    }
    constexpr int maxTries = 60;
    for (int i = 0; i < maxTries && wanted && Control::Focused() != wanted.Get(); ++i) {
      Input::SetKey(device.next, true);
      app.Step();
      Input::SetKey(device.next, false);
      app.Step();
    }
    Tap(device.confirm);
  }

  // Returns what the player sees. It is different in each step of the guide.
  std::string Sees() const {
    if (canvas->popupMessage->object->Active()) return canvas->popupMessage->descriptionText->Words();
    if (guide->crateOpeningPopup->object->Active()) return "a crate opens";
    return Crates() ? "crates" : "the garage";
  }
  void DoWhatTheGuideWants(const InputDevice& device) {
    const std::string sees = Sees();
    Button* button = nullptr;
    if (sees == "the garage") {
      if (CratesButton* crates = Find<CratesButton>()) button = crates->object->Get<Button>();
    } else if (sees == "crates")
      button = Crates()->GetInChildren<CratesListItem>()->buyButton.Get();
    else if (sees == "a crate opens")
      button = guide->crateOpeningPopup->object->Child("Scene/Continue")->Get<Button>();
    else
      button = canvas->popupMessage->okButton.Get();
    if (button && button->object->Active())
      Press(*button, device);
    else
      app.Run(0.5f, 0.05f);
  }

  // With a pointer, the player closes the crates window with its close button.
  void GoBack(const InputDevice& device) {
    if (device.confirm || Sees() != "crates") return Tap(device.back);
    for (const char* cross : {"Money/Close", "Popup/Keys/Close"})
      if (const SceneObject* close = Crates()->Child(cross)) return Press(*close->Get<Button>(), device);
    ADD_FAILURE() << "no close button in " << Crates()->Path();
  }

  std::map<std::string, bool> Usable() const {
    std::map<std::string, bool> usable;
    for (const Button* button : FindAll<Button>(Inactive::Include))
      usable[button->object->Path()] = button->interactable;
    for (const Group* group : FindAll<Group>(Inactive::Include))
      usable[group->object->Path() + " group"] = group->blocksPointer;
    for (const ScrollView* list : FindAll<ScrollView>(Inactive::Include))
      usable[list->object->Path() + " list"] = list->interactable;
    return usable;
  }

  TestApp& app;
  CanvasManager* canvas = nullptr;
  CratesFTUE* guide = nullptr;

 private:
  SceneObject* Crates() const {
    SceneObject* opened = Remote().UseNewShop2025 ? canvas->newShopPopUp->object : guide->cratesPopup->object;
    return opened->Active() ? opened : nullptr;
  }
};

// Follows the guide with every input device, both straight through and going back once in each step.
TEST(CratesGuide, CanAlwaysBeFinishedAndRestoresTheMenus) {
  TestApp app;
  Garage garage(app, true);
  ASSERT_TRUE(garage.guide);
  QvPrefs::SetString("lastVersion", "1.0");  // the player has updated the game before opening a first crate
  garage.canvas->ShowOKMessagePopup("He has opened this.", {});
  garage.guide->TryStartTutorial(true);
  EXPECT_FALSE(garage.guide->IsRunning()) << "the guide would lock the player in the open window";
  garage.Tap("Escape");
  for (const bool newShop : {true, false})
    for (const InputDevice& device : inputDevices)
      for (const bool goesBack : {false, true}) {
        SCOPED_TRACE(fmt::format("{}, {}{}", newShop ? "shop" : "crates", device.name, goesBack ? ", goes back" : ""));
        Remote().UseNewShop2025 = newShop;
        const std::map<std::string, bool> before = garage.Usable();
        CratesFTUE::SetHasCratesTutorialBeenShown(false);
        garage.guide->TryStartTutorial(true);
        ASSERT_TRUE(garage.guide->IsRunning());
        std::vector<std::string> seen;
        constexpr int maxTries = 40;
        for (int i = 0; i < maxTries && garage.guide->IsRunning(); ++i) {
          const std::string sees = garage.Sees();
          if (std::ranges::count(seen, sees) == 0) {
            seen.push_back(sees);
            if (goesBack) {
              garage.GoBack(device);
              continue;
            }
          }
          garage.DoWhatTheGuideWants(device);
        }
        ASSERT_FALSE(garage.guide->IsRunning()) << "stuck at " << garage.Sees();
        EXPECT_TRUE(CratesFTUE::HasCratesTutorialBeenShown());
        EXPECT_GE(seen.size(), 4u);
        app.Run(1, 0.05f);
        EXPECT_EQ(garage.Sees(), "the garage");
        for (const auto* pointers :
             {&garage.guide->firstStageClickCratesButton, &garage.guide->secondStageOpenFreeCrate,
              &garage.guide->secondStageOpenFreeCrateNewShop})
          for (const auto& pointer : *pointers) EXPECT_FALSE(pointer->ActiveSelf()) << pointer->Path();
        for (const auto& [what, usable] : garage.Usable())
          if (before.count(what)) EXPECT_EQ(usable, before.at(what)) << what;
      }
}

// Otherwise a player who quits before the last message would get another crate, and the keys for it, in each run.
TEST(CratesGuide, IsDoneAsSoonAsACrateIsOpen) {
  TestApp app;
  Garage garage(app, true);
  CratesFTUE::SetHasCratesTutorialBeenShown(false);
  garage.guide->TryStartTutorial(true);
  const auto seesLastMessage = [&] { return garage.Sees().find("Open Them Whenever") != std::string::npos; };
  constexpr int maxTries = 40;
  for (int i = 0; i < maxTries && !seesLastMessage(); ++i) garage.DoWhatTheGuideWants(inputDevices[0]);
  ASSERT_TRUE(seesLastMessage()) << "stuck at " << garage.Sees();
  EXPECT_TRUE(CratesFTUE::HasCratesTutorialBeenShown());
}

// If the game is killed before a crate has been opened, the guide starts again in the next run and can be finished
// there. The new shop and the old one alternate.
TEST(CratesGuide, StartsAgainAfterAKill) {
  TestApp app;
  const InputDevice& device = inputDevices[0];
  const std::filesystem::path answer = Files::DataFolder() / "answer";
  constexpr int steps = 5, maxTries = 60;
  for (int step = 0; step < steps; ++step) {
    const bool newShop = step % 2 == 0;
    InAnotherRun([&] {
      Garage garage(app, newShop);
      PlayerInfo::Instance()->AddCurrency(ResourceType::BronzeKey, 1);
      garage.guide->CancelTutorial();  // a guide that was killed after opening a crate is still marked as running
      CratesFTUE::SetHasCratesTutorialBeenShown(false);
      SaveFileManager::SaveNow();
      SaveFileManager::FinishSaving();
      garage.guide->TryStartTutorial(false);
      std::set<std::string> seen{garage.Sees()};
      for (int i = 0; i < maxTries && int(seen.size()) <= step; ++i) {
        garage.DoWhatTheGuideWants(device);
        seen.insert(garage.Sees());
      }
      Files::Write(answer, fmt::format("killed in step {}", seen.size()));
      ::kill(::getpid(), SIGKILL);
    });
    EXPECT_EQ(Files::Read(answer), fmt::format("killed in step {}", step + 1));
    InAnotherRun([&] {
      ScreenQueue::offersAllowed = true;
      Garage garage(app, newShop);
      for (int i = 0; i < maxTries && !CratesFTUE::HasCratesTutorialBeenShown(); ++i)
        if (garage.guide->IsRunning())
          garage.DoWhatTheGuideWants(device);
        else if (garage.guide->IsAboutToRun() || ScreenQueue::IsFree())
          app.Run(0.5f, 0.05f);
        else
          garage.Tap("Escape");  // an offer came first
      Files::Write(answer, CratesFTUE::HasCratesTutorialBeenShown() ? "finished" : "stuck at " + garage.Sees());
    });
    EXPECT_EQ(Files::Read(answer), "finished") << step;
  }
}

}  // namespace
