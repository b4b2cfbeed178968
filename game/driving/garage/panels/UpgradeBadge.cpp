#include "game/driving/garage/panels/UpgradeBadge.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarNumbers.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(UpgradeBadge)
REGISTER(UpgradePrompt)

using Tandrel::EventType;

static const char* const dayAskedKey = "upgradePromptDay";

void UpgradePrompt::OnEnable() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const CarSaveData* car = player ? player->FindOwnedCar(player->CurrentCarId()) : nullptr;
  const int stars = car ? StarsUntilFasterAcceleration(*car) : 0;
  SetText(words,
          stars > 0 ? Say("You have coins to spare.\n{0}.", FasterAccelerationText(stars))
                    : SayTagged("txtAskUpgrade", "You have coins to spare. Spend some on your car to win more races!"));
}

void UpgradeBadge::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) player->OnCarPartUpgraded.Add(this, &UpgradeBadge::UpdateBadge);
  UpdateBadge();
}

void UpgradeBadge::OnEventHappend(EventType eventType) {
  if (eventType == EventType::PlayerDataChanged || eventType == EventType::GameStateChanged) UpdateBadge();
}

void UpgradeBadge::OnLateUpdate() {
  if (showInGarage && GameplayManager::IsIn(GameState::IN_GARAGE) && BadgeCar() != lastGarageCarId) UpdateBadge();
}

int UpgradeBadge::BadgeCar() const {
  CarShopController* shop = CarShopController::IfAvailable();
  if (showInGarage && shop && GameplayManager::IsIn(GameState::IN_GARAGE)) {
    const CarShopModel* chosen = shop->selectedCar ? shop->selectedCar.Get() : shop->GetCurrentlyFocusedCar();
    return chosen ? chosen->carId : -1;
  }
  return PlayerInfo::Available() ? PlayerInfo::Instance()->CurrentCarId() : -1;
}

// Asks at most once a day, and only players with coins to spare and a single car that fits their zone and has few
// stars. Doesn't ask while another dialog is open, or on days when the player has already opened the upgrades.
bool UpgradeBadge::ShouldAsk(int carId) const {
  constexpr int maxStars = 4, enoughCoins = 5000;
  const PlayerInfo& player = *PlayerInfo::Instance();
  if (!GameplayManager::IsIn(GameState::IN_MISSION_SCREEN)) return false;
  if (!GameplayManager::IsTutorialShown()) return false;  // the tutorial leads the player to the upgrades itself
  if (Attention::IsWindowOpen()) return false;            // the player may have just bought the coins in the shop
  const auto& unlocked = CanvasManager::Instance()->areaUnlockedScreen;
  if (unlocked && unlocked->ActiveSelf()) return false;
  if (player.LastPlayedZoneIdClip() < player.CurrentZoneId()) return false;  // the welcome to the new zone comes first
  return player.GetOwnsCarInTier(player.CurrentZoneId()) && isUpgradeable && !shownThisSession && player.userData &&
         player.userData->ownedCars->size() == 1 && player.GetCarLevel(carId) <= maxStars &&
         player.Coin() > enoughCoins && QvPrefs::GetDate(dayAskedKey, DateTime()) != GameClock::UtcNow().Date();
}

void UpgradeBadge::DontAskToday() { QvPrefs::SetDate(dayAskedKey, GameClock::UtcNow().Date()); }

void UpgradeBadge::UpdateBadge() {
  if (!PlayerInfo::Available()) return;
  const int carId = BadgeCar();
  lastGarageCarId = carId;
  isUpgradeable = carId >= 0 && PlayerInfo::Instance()->CanUpgradeCar(carId);
  const bool shown = isUpgradeable && (showInGarage || GameplayManager::IsIn(GameState::IN_MISSION_SCREEN));
  ShowPart(badgeImage, shown);
  ShowPart(upgradeArrow, shown);
  if (!ShouldAsk(carId)) return;
  shownThisSession = true;
  DontAskToday();
  CanvasManager::Instance()->ShowUpgradePrompt();
}
