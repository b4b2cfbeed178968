#include "game/driving/liverace/LiveEventListItem.h"

#include "game/driving/liverace/VKX_PhotonNetwork.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/player/cars/CarPicture.h"

REGISTER(LiveEventListItem)

void LiveEventListItem::SetLiveEventInfo(VKX_PhotonNetwork* opponent, const Rewards& rewards,
                                         Action<VKX_PhotonNetwork*> onJoinRace) {
  _opponent = opponent;
  _onJoinRace = std::move(onJoinRace);
  if (usernameTitleText) usernameTitleText->SetWords(opponent->OwnerNickname());
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(opponent->networkCarId);
  const Skins::SkinDb* skins = Skins::SkinDb::Instance();
  if (car) ShowCarPicture(*car, carIconImage, skins ? skins->GetSkinByGuid(opponent->selectedSkinGUID) : nullptr);
  const auto coins = rewards.find(ResourceType::Coin);
  if (coins == rewards.end()) return;
  for (const auto& text : rewardTexts)
    if (text) text->SetWords(std::to_string(coins->second));
}
