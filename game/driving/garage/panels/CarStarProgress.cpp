#include "game/driving/garage/panels/CarStarProgress.h"

#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/player/PlayerInfo.h"

REGISTER(CarStarProgress)
REGISTER(CarSprite)
REGISTER(UIInfoPanel)

void CarStarProgress::OnStart() {
  Tandrel::EventManager::Instance()->AddListener(this);
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) {
    player->OnCarPartUpgraded.Add(this, &CarStarProgress::ShowProgress);
    player->OnBonusPartApplied.Add(this, &CarStarProgress::ShowProgress);
  }
  if (CarShopController* shop = CarShopController::IfAvailable())
    shop->OnSelectedCarChanged.Add(this, &CarStarProgress::ShowProgress);
  ShowProgress();
}

void CarStarProgress::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::PlayerDataChanged && PlayerInfo::Available() &&
      PlayerInfo::Instance()->CurrentCarId() >= 0)
    ShowProgress();
}

void CarStarProgress::ShowProgress() {
  if (starProgress && PlayerInfo::Available())
    starProgress->SetWords(PlayerInfo::Instance()->GetCurrentCarLevelProgress());
}

void CarSprite::SetCarSprite(const std::string& carName) {
  const auto shows = [&](const std::shared_ptr<Texture>& picture) {
    return picture && picture->path.find(carName) != std::string::npos;
  };
  if (!currentImage || shows(currentImage->picture)) return;
  const auto found = std::find_if(carImages.begin(), carImages.end(), shows);
  if (found != carImages.end()) currentImage->picture = *found;
}

void UIInfoPanel::SetInfoText(const std::string& key, const std::string& value) {
  SetText(keyText, key);
  SetText(valueText, value);
}
