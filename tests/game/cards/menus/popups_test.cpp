#include <gtest/gtest.h>

#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/popups/CustomPopupDataHandler.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/shop/Purchaser.h"

namespace {

// A menu with empty windows. `shown` lists the popups that have greeted the player.
struct GreetingPopups : testing::Test {
  TestApp app;
  StandardUIController* menus = nullptr;
  PopupManager* popups = nullptr;
  std::string shown;
  int hook = AddLogHook([this](LogLevel, const std::string& text, const std::string&) {
    constexpr std::string_view prefix = "PopupManager: ", suffix = " popup";
    if (text.starts_with(prefix))
      shown += text.substr(prefix.size(), text.size() - prefix.size() - suffix.size()) + " ";
  });

  void SetUp() override { OpenMenu(); }
  void TearDown() override { RemoveLogHook(hook); }

  void OpenMenu() {
    SceneObject* menu = CopyObject(Template::Load("ui/overlay"));
    menus = menu->Add<StandardUIController>();
    menus->canvasMenu = menu;
    menus->contentContainer = menus->safeAreaContainer = new SceneObject("Windows", menu);
    const SceneObject* window = Template::Load("ui/window");
    for (Ref<SceneObject>* each :
         {&menus->playerProfileForm, &menus->newSeasonPopup, &menus->recordsWindow, &menus->ratePopup,
          &menus->dailyCheckInPrefab, &menus->tipsWindow, &menus->pointEventPrefab, &menus->trophyResetPopup})
      *each = const_cast<SceneObject*>(window);
    menus->genericPopup = CopyObject(Template::Load("ui/generic_popup"), menu)->Get<GenericPopup>();
    popups = menu->Add<PopupManager>();
    app.Step();
    shown.clear();
  }

  void CloseAll() {  // one after the other, as a player would
    for (int i = 0; i < 20; ++i) {
      for (QvWindow* window : FindAll<QvWindow>()) window->CloseWindow();
      app.Run(0.3f, 0.05f);
    }
  }
};

CustomPopupInfo RemotePopup(bool allowsOthers) {
  CustomPopupInfo info;
  info.prefabName = "none";
  info.allowQueuedPopups = allowsOthers;
  return info;
}

}  // namespace

TEST_F(GreetingPopups, OpenInOrderUntilOneAllowsNoMore) {
  const struct {
    const char* what;
    std::function<void(PopupManager&)> ask;
    std::string shown;
  } cases[] = {
      {"the more important one first", [](PopupManager& p) { p.DailyCheckIn(), p.Rate(); }, "Rate Daily Check In "},
      {"a whole visit",
       [](PopupManager& p) { p.PointEvent(), p.RemoteConfig(), p.DailyCheckIn(), p.SeasonEnd(), p.Profile(); },
       "Profile SeasonEnd Daily Check In RemoteConfig "},
      {"a remote popup that allows no others", [](PopupManager& p) { p.CustomPopup(RemotePopup(false)), p.Rate(); },
       ""},
      {"a remote popup that allows others", [](PopupManager& p) { p.CustomPopup(RemotePopup(true)), p.Rate(); },
       "Rate "},
      {"a new season allows only its own popup",
       [](PopupManager& p) { p.NewSeasonAnimation({}), p.NewSeasonDetails(), p.Records(); },
       "NewSeasonAnimation NewSeasonDetails "},
      {"a guide allows no others", [](PopupManager& p) { p.Tutorial(1), p.Tutorial(2), p.Rate(); }, "Tutorial "},
      {"a sale is skipped if the store has failed", [](PopupManager& p) { p.SaleChest(), p.Tips(); }, "Tips "},
      {"a queued sale is skipped, too", [](PopupManager& p) { p.Rate(), p.SaleChest(), p.DailyCheckIn(); },
       "Rate Daily Check In "},
  };
  Purchaser::state = PurchaserState::FAIL;
  for (const auto& c : cases) {
    shown.clear();
    c.ask(*popups);
    CloseAll();
    EXPECT_EQ(shown, c.shown) << c.what;
  }
}

TEST_F(GreetingPopups, AreDroppedWhileAChestOpens) {
  popups->Rate();
  PopupManager::PopupsBlocked = true;
  popups->Tips();
  PopupManager::PopupsBlocked = false;
  CloseAll();
  EXPECT_EQ(shown, "");
  popups->Tips();
  CloseAll();
  EXPECT_EQ(shown, "Tips ");
}

TEST_F(GreetingPopups, WaitUntilOtherWindowsAreClosed) {
  CopyObject(Template::Load("ui/window"), menus->contentContainer.Get());
  app.Run(0.5f, 0.05f);
  popups->Tips();
  app.Run(1, 0.05f);
  EXPECT_EQ(shown, "");
  CloseAll();
  EXPECT_EQ(shown, "Tips ");
}

TEST_F(GreetingPopups, OnlyOneIsOpenAtATime) {
  using Ask = void (PopupManager::*)();
  const Ask asks[] = {&PopupManager::Profile,     &PopupManager::Rate,      &PopupManager::Tips,
                      &PopupManager::Records,     &PopupManager::SeasonEnd, &PopupManager::PointEvent,
                      &PopupManager::DailyCheckIn};
  size_t most = 0, openings = 0;
  for (int i = 0; i < 10000; ++i) {
    switch (Random::Range(0, 10)) {
      case 0:
      case 1:
      case 2:
        (popups->*asks[Random::Range(0, int(std::size(asks)))])();
        break;
      case 3:
      case 4:
      case 5:
        if (QvWindow* window = Find<QvWindow>()) window->CloseWindow();
        break;
      case 6:
        PopupManager::PopupsBlocked = !PopupManager::PopupsBlocked;
        break;
      case 7:
        if (i % 20 != 0) break;
        for (SceneObject* root : std::vector(Scene::Active()->Roots())) Destroy(root);
        app.Step();
        OpenMenu();
        break;
      default:
        app.Run(0.2f, 0.1f);
    }
    const size_t open = FindAll<QvWindow>().size();
    most = std::max(most, open);
    openings += open;
  }
  EXPECT_EQ(most, 1u);
  EXPECT_GT(openings, 100u);
  PopupManager::PopupsBlocked = false;
  CloseAll();
  shown.clear();
  popups->Tips();
  CloseAll();
  EXPECT_EQ(shown, "Tips ");
}
