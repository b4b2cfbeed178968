#include "game/driving/player/GameState.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/shop/SkipAdWithGasPopup.h"
#include "game/shared/shop/ads/GameAdManager.h"

// GameAdManager shows ads between races, but doesn't depend on this game. It calls these functions instead.
namespace {

static_assert(GameAdManager::inGarage == int(GameState::IN_GARAGE));

int Zone() { return PlayerInfo::Available() ? PlayerInfo::Instance()->CurrentZoneId() : 0; }

// Offers to skip the ad for gas. Returns false if there is no such offer.
bool OfferToSkip() {
  auto* offer = PlayerInfo::Available() ? Find<UI::SkipAdWithGasPopup>(Inactive::Include) : nullptr;
  if (!offer) return false;
  offer->object->SetActive(true);
  offer->OnPlayAdPressed.Add(GameAdManager::Instance(), &GameAdManager::_showInterstitialOnCallback);
  return true;
}

const AtStartup hooks(StartupPhase::BeforeFirstScene, [] {
  GameAdManager::hasPass = &RacePassDataManager::PlayerHasPass;
  GameAdManager::progress = &Zone;
  GameAdManager::offersToSkip = &OfferToSkip;
});

}  // namespace
