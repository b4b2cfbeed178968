#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/PopupMessage.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

// A message with coins, a car and a part is shown until the player takes it, and is paid out once.
TEST_F(PlayerFixture, APushGrantIsShownUntilItIsClaimed) {
  constexpr int car = 1, most = 5;
  player->userData->playerTutorialLevel = FirstSteps::Done;
  CopyObject(Template::Load("ui/canvas"));
  QvGameManager* manager = (new SceneObject)->Add<QvGameManager>();
  manager->SetEnabled(false);  // skips the loading stages
  GameplayManager& game = *GameplayManager::Instance();
  const PopupMessage& popup = *CanvasManager::Instance()->popupMessage;
  const struct {
    RunFacts::FCMGrantInfo grant;
    const char* says;
    int coins, diamonds, level;
  } cases[] = {
      {{.coins = 500, .gems = 20}, "You got 500Coins and 20Diamonds.", 500, 20, 0},
      {{.carID = car, .carPartLevel = 3, .coins = 70, .carPartName = "Engine"},
       "You got 70CoinsCar.Car upgrade for Engine",
       70,
       0,
       3},
      {{.carID = car, .carPartLevel = 9999, .carPartName = "Engine"}, "You got Car upgrade for Engine", 0, 0, most},
      {{.carID = car, .carPartLevel = 1, .carPartName = "Engine"}, "You got Car upgrade for Engine", 0, 0, most},
      {{.carID = 999, .carPartLevel = 2, .carPartName = "Engine"}, "You got Car.Car upgrade for Engine", 0, 0, most}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.says);
    const int coins = player->Coin(), diamonds = player->Diamond();
    manager->fcmGrantInfo = c.grant;
    for (int visit = 0; visit < 2; ++visit) {
      popup.object->SetActive(false);
      game.CheckForFCMGrant();
      EXPECT_TRUE(popup.object->Active());
      EXPECT_EQ(player->Coin(), coins) << "nothing is paid before the player claims it";
      if (visit == 0) EXPECT_EQ(popup.descriptionText->Words(), c.says);
    }
    popup.okButton->Press();
    game.OnOkFCMGrantPopupButton();
    for (const CurrencyShopPopup* shop : FindAll<CurrencyShopPopup>())
      ADD_FAILURE() << shop->object->name << " opened by itself";
    EXPECT_EQ(player->Coin() - coins, c.coins);
    EXPECT_EQ(player->Diamond() - diamonds, c.diamonds);
    if (c.grant.carID >= 0) EXPECT_EQ(player->GetCarPartLevel(car, "Engine"), c.level);
    popup.object->SetActive(false);
    game.CheckForFCMGrant();
    EXPECT_FALSE(popup.object->Active());
  }
}

}  // namespace
