#include "game/driving/shop/EventAttemptShopPopup.h"

#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/shop/CarPurchaseButton.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(EventAttemptShopPopup)

namespace {

constexpr size_t diamondsIndex = 0, prizeIndex = 1;  // of a button's extraCustomTexts

void PutText(CarPurchaseButton& button, size_t index, std::string words) {
  if (button.extraCustomTexts.size() <= index) button.extraCustomTexts.resize(index + 1);
  button.extraCustomTexts[index] = std::move(words);
}

}  // namespace

SharedMission EventAttemptShopPopup::FindMission() {
  const GameplayManager& game = *GameplayManager::Instance();
  const GameState state = game.gameState;
  if (state == GameState::IN_MISSION_SCREEN) return CanvasManager::Instance()->missionScreenUI->currentMission;
  if (state == GameState::MISSION_FAIL || state == GameState::GAME_PAUSE) return game.currentMissionData;
  LogError(
      "Failed to create EventAttemptShopPopup, current game state {} is invalid for the popup! Need to get mission "
      "data to populate the event attempt shop.",
      NameOf(state));
  return nullptr;
}

void EventAttemptShopPopup::OnEnable() {
  ShopPopup::OnEnable();
  const SharedMission mission = FindMission();
  if (!mission) return;
  ShowRewards(*mission);
  if (Purchaser::instance)
    Subscribe(Purchaser::instance->onItemPurchased, &EventAttemptShopPopup::OnPurchaseSuccessful);
}

void EventAttemptShopPopup::ShowRewards(const MissionData& mission) {
  const Rewards rewards = PlayerInfo::Instance()->GetMissionRewards(mission).first;
  const int carId = LookupOr(rewards, ResourceType::Car, -1), diamonds = LookupOr(rewards, ResourceType::Diamond, 0);
  const CarDataInfo* car = carId < 0 ? nullptr : CarDataManager::Instance()->GetCarData(carId);
  for (CarPurchaseButton* button : object->AllInChildren<CarPurchaseButton>()) {
    button->rewardsImagesActive = {car != nullptr, diamonds > 0};  // another mission may have been shown before
    PutText(*button, diamondsIndex, diamonds > 0 ? std::to_string(diamonds) : "");
    if (car) {
      PutText(*button, prizeIndex, Say("WIN {0}", UpperCase(car->DisplayName)));
      button->resourceImageSprite = AssetManager::instance()->LoadCarPreviewSprite(*car);
    } else {
      PutText(*button, prizeIndex, diamonds > 0 ? Say("WIN DIAMONDS") : "");
    }
    button->ShowRewards();
  }
}
