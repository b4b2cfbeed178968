// Steps for scripts that play the game:
//   offers          windows may open by themselves from now on
//   undisturbed     fails when something stands above the garage
#include "game/driving/screens/SelfOpening.h"

#include "engine/play/PlayScript.h"
#include "engine/scene/App.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/Attention.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/tutorial/GarageGuide.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/NotificationsManager.h"

REGISTER(SelfOpening)

namespace {
// Windows that tell what happened in the game. All others are offers, which wait for the store, and for the next visit
// if there was another one.
bool IsNews(SelfOpening::Kind kind) {
  switch (kind) {
    case SelfOpening::NewZone:
    case SelfOpening::NewSeason:
    case SelfOpening::QuestRewards:
      return true;
    case SelfOpening::Messages:
    case SelfOpening::RemoveAds:
    case SelfOpening::StarterPack:
    case SelfOpening::CrateGuide:
    case SelfOpening::OfferShop:
      return false;
  }
}

constexpr const char* owedZoneKey = "zoneWelcomeOwed";

// Who has run out of gas once sees the use of a message when there is some again. Each of his devices asks for itself.
bool OwesMessages() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  return player && player->FreeGasGiven() && !Notifications::Allowed() && !Notifications::Asked();
}

const PlayVerb offersVerb("offers", [](PlayStep&) {
  SelfOpening::welcome = true;
  return true;
});
const PlayVerb undisturbedVerb("undisturbed", [](PlayStep&) {
  if (!SelfOpening::Free()) throw std::runtime_error("something stands above the garage");
  return true;
});
}  // namespace

void SelfOpening::WhenFree(Kind kind, Action<> open) {
  if (SelfOpening* queue = Instance()) queue->waiting[kind] = std::move(open);
}

void SelfOpening::OweWelcome(int zone) { QvPrefs::SetInt(owedZoneKey, zone); }
void SelfOpening::WelcomeIsRead() { QvPrefs::DeleteKey(owedZoneKey); }

void SelfOpening::QueueOwed() {
  if (QvPrefs::GetInt(owedZoneKey, -1) >= 0)
    WhenFree(NewZone, [] {
      const int zone = QvPrefs::GetInt(owedZoneKey, -1);
      const CarShopController* cars = CarShopController::IfAvailable();
      const bool saleRuns = cars && cars->offerOnCarId >= 0;  // the welcome leads to the sale, so he has read it
      if (CanvasManager* canvas = CanvasManager::IfAvailable(); canvas && zone >= 0 && !saleRuns)
        canvas->ShowBuyNewCarForZoneSecondDialog(zone);
    });
  if (OwesMessages())
    WhenFree(Messages, [] {
      NotificationsManager* messages = NotificationsManager::OfGame();
      if (messages && OwesMessages()) messages->RequestNotificationPermissions({}, {});
    });
}

bool SelfOpening::Free() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  if (!canvas || canvas->currentUIState != UIState::GARAGE || !GameplayManager::IsIn(GameState::IN_GARAGE))
    return false;
  if (!GameplayManager::IsTutorialShown()) return false;  // the first steps lead him through the garage
  const CarShopController* cars = CarShopController::IfAvailable();
  if (cars && cars->carSelectArea && !cars->carSelectArea->Active()) return false;  // upgrading or painting a car
  for (const GarageGuide* guide : FindAll<GarageGuide>())
    if (guide->IsAboutToRun()) return false;
  return !Attention::OnWindow();
}

bool SelfOpening::InScriptsWay() { return (App::steady || PlayScript::playing) && !welcome; }

void SelfOpening::OnUpdate() {
  if (GameplayManager::Available() && GameplayManager::Instance()->gameState != GameState::IN_GARAGE)
    offered = guided = false;
  if (GameplayManager::IsIn(GameState::IN_PLAYING)) greeted = false;
  const bool onlyNews = InScriptsWay();
  if (std::ranges::none_of(waiting, [&](const auto& entry) { return !onlyNews || IsNews(entry.first); })) return;
  constexpr float pause = 0.6f;  // seconds without a window or a notice before the next one opens
  const bool onMap =
      waiting.contains(NewZone) && GameplayManager::IsIn(GameState::IN_MISSION_SCREEN) && !Attention::OnWindow();
  calm = (Free() || onMap) && !Attention::OnNotice() ? calm + Time::delta : 0;
  if (calm < pause) return;
  calm = 0;

  const auto next = std::ranges::find_if(waiting, [&](const auto& entry) {
    if (onMap) return entry.first == NewZone;
    if (IsNews(entry.first)) return true;
    if (onlyNews) return false;
    if (entry.first == CrateGuide) return true;
    const bool useful = entry.first == Messages || Purchaser::IsInitialized();  // offline nothing can be bought
    return useful && !offered && !greeted && (entry.first != OfferShop || !guided);
  });
  if (next == waiting.end()) return;
  const auto [kind, open] = *next;
  waiting.erase(next);
  greeted |= kind == NewZone;
  open();
  if (Free() || IsNews(kind)) return;  // it has opened nothing, or no offer
  bool& met = kind == CrateGuide ? guided : offered;
  met = true;
}
