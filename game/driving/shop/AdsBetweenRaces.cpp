#include "game/driving/player/GameState.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/shop/SkipAdWithGasPopup.h"
#include "game/shared/shop/ads/GameAdManager.h"

// Advertisements come between races without knowing them: what they ask is answered here.
namespace {

static_assert(GameAdManager::inGarage == int(GameState::IN_GARAGE));

int Zone() { return PlayerInfo::Available() ? PlayerInfo::Instance()->CurrentZoneId() : 0; }

bool OfferToSkip() {
  auto* offer = PlayerInfo::Available() ? Find<UI::SkipAdWithGasPopup>(Inactive::Include) : nullptr;
  if (!offer) return false;
  offer->object->SetActive(true);
  offer->OnPlayAdPressed.Add(GameAdManager::Instance(), &GameAdManager::_showInterstitialOnCallback);
  return true;
}

const AtStartup answers(Wave::BeforeFirstScene, [] {
  GameAdManager::hasPass = &RacePassDataManager::PlayerHasPass;
  GameAdManager::progress = &Zone;
  GameAdManager::offersToSkip = &OfferToSkip;
});

}  // namespace
