// Rewards granted by a push message, paid once: a car as soon as the message is shown, everything else when the player
// accepts.
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/ThisRun.h"

namespace {

void BuyGrantedCar(int carId) { PlayerInfo::Instance()->BuyCar(carId, ResourceType::FCMGrant, false); }

void GrantCurrency(ResourceType kind, int amount) {
  if (amount <= 0) return;
  RewardSource source;
  source.isFCMGranted = true;
  PlayerInfo::Instance()->AddReward(kind, amount, source);
}

}  // namespace

void GameplayManager::CheckForFCMGrant() {
  const auto grant = ThisRun().fcmGrantInfo;
  if (!grant) return;
  std::string message = "You got ";
  if (grant->coins > 0) message += std::to_string(grant->coins) + "Coins";
  if (grant->gems > 0) message += (grant->coins > 0 ? " and " : "") + std::to_string(grant->gems) + "Diamonds.";
  if (grant->carID != -1 && !PlayerInfo::Instance()->OwnsCar(grant->carID)) {
    BuyGrantedCar(grant->carID);
    message += "Car.";
  }
  if (!grant->carPartName.empty() && grant->carID != -1) message += "Car upgrade for " + grant->carPartName;
  CanvasManager::Instance()->ShowOKMessagePopup(message, {this, &GameplayManager::OnOkFCMGrantPopupButton});
}

void GameplayManager::OnOkFCMGrantPopupButton() {
  const auto grant = ThisRun().fcmGrantInfo;
  if (!grant) return;
  RunningGame()->fcmGrantInfo.reset();
  GrantCurrency(ResourceType::Coin, grant->coins);
  GrantCurrency(ResourceType::Diamond, grant->gems);
  if (grant->carID == -1) return;
  PlayerInfo& player = *PlayerInfo::Instance();
  if (!player.OwnsCar(grant->carID)) BuyGrantedCar(grant->carID);
  if (grant->carPartName.empty() || !player.OwnsCar(grant->carID)) return;  // this version may be too old for the car
  // The message may ask for more levels than the player can still get for this part.
  const int highestLevel = CarDataManager::Instance()->staticData->MaxLevelForPart(grant->carPartName);
  const int missingLevels = highestLevel - player.GetCarPartLevel(grant->carID, grant->carPartName);
  for (int level = 0; level < std::min(grant->carPartLevel, missingLevels); ++level)
    player.UpgradeCarPart(grant->carID, grant->carPartName, true);
}
