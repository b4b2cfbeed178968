// Steps for play scripts:
//   offers          allows windows to open by themselves from now on
//   undisturbed     fails if anything is open above the garage
#include "game/driving/screens/ScreenQueue.h"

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

REGISTER(ScreenQueue)

namespace {
// Returns whether a window tells the player what has happened in the game. MayOpen() has further rules for all others.
bool IsNews(ScreenQueue::Kind kind) {
  switch (kind) {
    case ScreenQueue::NewZone:
    case ScreenQueue::NewSeason:
    case ScreenQueue::QuestRewards:
      return true;
    case ScreenQueue::Messages:
    case ScreenQueue::RemoveAds:
    case ScreenQueue::StarterPack:
    case ScreenQueue::CrateGuide:
    case ScreenQueue::OfferShop:
      return false;
  }
}

// Returns whether nothing on the screen, and no play script, is in the way of this window.
bool IsScreenFreeFor(ScreenQueue::Kind kind) {
  if (ScreenQueue::IsFree()) return IsNews(kind) || !ScreenQueue::IsBlockedByScript();
  return kind == ScreenQueue::NewZone && GameplayManager::IsIn(GameState::IN_MISSION_SCREEN) &&
         !Attention::IsWindowOpen();
}

constexpr const char* dueWelcomeKey = "zoneWelcomeOwed";

// Players who have run low on gas once will see the point of a notification when it has refilled. Each device asks
// separately.
bool ShouldAskForNotifications() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  return player && player->FreeGasGiven() && !Notifications::Allowed() && !Notifications::HasAnswered();
}

const PlayVerb offersVerb("offers", [](PlayStep&) {
  ScreenQueue::offersAllowed = true;
  return true;
});
const PlayVerb undisturbedVerb("undisturbed", [](PlayStep&) {
  if (!ScreenQueue::IsFree()) throw std::runtime_error("something stands above the garage");
  return true;
});
}  // namespace

void ScreenQueue::OpenWhenFree(Kind kind, Action<> open) {
  if (ScreenQueue* queue = Instance()) queue->waiting[kind] = std::move(open);
}

void ScreenQueue::ScheduleWelcome(int zone) { QvPrefs::SetInt(dueWelcomeKey, zone); }
void ScreenQueue::MarkWelcomeRead() { QvPrefs::DeleteKey(dueWelcomeKey); }

void ScreenQueue::QueueDueWindows() {
  if (QvPrefs::GetInt(dueWelcomeKey, -1) >= 0)
    OpenWhenFree(NewZone, [] {
      const int zone = QvPrefs::GetInt(dueWelcomeKey, -1);
      const CarShopController* cars = CarShopController::IfAvailable();
      // The sale follows the welcome, so the player has already read it.
      const bool onSale = cars && cars->offerOnCarId >= 0;
      if (CanvasManager* canvas = CanvasManager::IfAvailable(); canvas && zone >= 0 && !onSale)
        canvas->ShowBuyNewCarForZoneSecondDialog(zone);
    });
  if (ShouldAskForNotifications())
    OpenWhenFree(Messages, [] {
      NotificationsManager* messages = NotificationsManager::OfGame();
      if (messages && ShouldAskForNotifications()) messages->RequestNotificationPermissions({}, {});
    });
}

bool ScreenQueue::IsFree() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  if (!canvas || canvas->currentUIState != UIState::GARAGE || !GameplayManager::IsIn(GameState::IN_GARAGE))
    return false;
  if (!GameplayManager::IsTutorialShown()) return false;  // a guide leads through the garage during the tutorial
  const CarShopController* cars = CarShopController::IfAvailable();
  if (cars && cars->carSelectArea && !cars->carSelectArea->Active()) return false;  // upgrading or painting a car
  for (const GarageGuide* guide : FindAll<GarageGuide>())
    if (guide->IsAboutToRun()) return false;
  return !Attention::IsWindowOpen();
}

bool ScreenQueue::IsBlockedByScript() { return (App::deterministic || PlayScript::playing) && !offersAllowed; }

bool ScreenQueue::MayOpen(Kind kind) const {
  if (!IsScreenFreeFor(kind)) return false;
  if (IsNews(kind) || kind == CrateGuide) return true;
  if (kind != Messages && !Purchaser::IsInitialized()) return false;  // nothing can be bought offline
  return !offered && !welcomed && !(kind == OfferShop && guided);
}

void ScreenQueue::OnUpdate() {
  if (GameplayManager::Available() && GameplayManager::Instance()->gameState != GameState::IN_GARAGE)
    offered = guided = false;
  if (GameplayManager::IsIn(GameState::IN_PLAYING)) welcomed = false;
  constexpr float pause = 0.6f;  // seconds without a window or notice before the next window opens
  const bool isIdle = std::ranges::any_of(waiting | std::views::keys, IsScreenFreeFor) && !Attention::IsNoticeVisible();
  idleTime = isIdle ? idleTime + Time::delta : 0;
  if (idleTime < pause) return;
  idleTime = 0;

  const auto next = std::ranges::find_if(waiting, [&](const auto& entry) { return MayOpen(entry.first); });
  if (next == waiting.end()) return;
  const auto [kind, open] = *next;
  waiting.erase(next);
  if (kind == NewZone) welcomed = true;
  open();
  if (IsFree() || IsNews(kind)) return;  // it hasn't opened anything, or wasn't an offer
  if (kind == CrateGuide)
    guided = true;
  else
    offered = true;
}
