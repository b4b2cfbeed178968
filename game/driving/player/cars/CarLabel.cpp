#include "game/driving/player/cars/CarLabel.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"

REGISTER(CarLabel)

void CarLabel::OnStart() { Tandrel::EventManager::Instance()->AddListener(this); }

void CarLabel::OnEnable() {
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) player->OnCarPartUpgraded.Add(this, &CarLabel::Refresh);
  Refresh();
}

void CarLabel::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::PlayerDataChanged || eventType == Tandrel::EventType::MainCarChanged) Refresh();
}

void CarLabel::Refresh() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const CarDataInfo* car =
      player && CarDataManager::Available() ? CarDataManager::Instance()->GetCarData(player->CurrentCarId()) : nullptr;
  for (SceneObject* part : object->Children()) part->SetActive(car);
  if (!car) return;
  tier->SetWords(std::to_string(car->Tier + 1));
  carName->SetWords(car->DisplayName);
  stars->SetWords(ofAll ? player->GetCurrentCarLevelProgress() : std::to_string(player->GetCurrentCarLevel()));
}
