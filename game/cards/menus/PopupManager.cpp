#include "game/cards/menus/PopupManager.h"

#include "engine/base/Format.h"
#include "engine/base/OrderedMap.h"
#include "engine/interface/Canvas.h"
#include "game/cards/menus/RewardPopup.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/player/Session.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/SupportChestController.h"
#include "game/cards/store/popups/CustomPopupDataHandler.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(PopupManager)
REGISTER(SpawnPopup)

namespace {

using PopupType = PopupManager::PopupType;
using PopupParameters = PopupManager::PopupParameters;

// For the log, which leaves out custom popups.
const std::map<PopupType, const char*> popupNames = {{PopupType::Tips, "Tips"},
                                                     {PopupType::PointEvent, "Point Event"},
                                                     {PopupType::RemoteConfig, "RemoteConfig"},
                                                     {PopupType::ExistingSale, "Existing Sale"},
                                                     {PopupType::SupportChest, "SupportChest"},
                                                     {PopupType::DailyCheckIn, "Daily Check In"},
                                                     {PopupType::SaleChest, "SaleChest"},
                                                     {PopupType::GroupSale, "GroupSale"},
                                                     {PopupType::Rate, "Rate"},
                                                     {PopupType::Records, "Records"},
                                                     {PopupType::SeasonEnd, "SeasonEnd"},
                                                     {PopupType::NewSeasonDetails, "NewSeasonDetails"},
                                                     {PopupType::NewSeasonAnimation, "NewSeasonAnimation"},
                                                     {PopupType::Profile, "Profile"},
                                                     {PopupType::Tutorial, "Tutorial"}};

// Popups that show prices.
bool NeedsStore(PopupType type) {
  return IsOneOf(type, {PopupType::ExistingSale, PopupType::SaleChest, PopupType::GroupSale});
}

// Whether `next` may be shown right after `current`.
bool AllowQueuing(const PopupManager::Entry& current, const PopupManager::Entry& next) {
  switch (current.first) {
    case PopupType::Tutorial:
    case PopupType::Records:
    case PopupType::RemoteConfig:
    case PopupType::PointEvent:
      return false;
    case PopupType::NewSeasonDetails: {
      const auto* custom = std::any_cast<CustomPopupInfo>(&next.second);
      return custom && custom->popupAfterSeason;
    }
    case PopupType::Custom: {
      const auto* custom = std::any_cast<CustomPopupInfo>(&current.second);
      return custom && custom->allowQueuedPopups;
    }
    default:
      return true;
  }
}

}  // namespace

void PopupManager::OnCreate() {
  StrictSingleton::OnCreate();
  PopupsBlocked = RewardPopup::popupActive = false;
  QvWindow::anyClosed.Add(this, &PopupManager::PopupClosed);
}

// --- Requests

void PopupManager::NewSeasonAnimation(const NewSeasonInfo& newSeasonInfo) {
  Request(PopupType::NewSeasonAnimation, newSeasonInfo);
}
void PopupManager::CustomPopup(const CustomPopupInfo& info) { Request(PopupType::Custom, info); }
void PopupManager::GroupSale(const std::vector<Sale>& groupedSales) { Request(PopupType::GroupSale, groupedSales); }
void PopupManager::ExistingSale(const std::vector<Sale>& groupedSales) {
  Request(PopupType::ExistingSale, groupedSales);
}
void PopupManager::ExistingSale(const Sale& existingSale) { Request(PopupType::ExistingSale, existingSale); }

void PopupManager::Request(PopupType type, PopupParameters parameters) {
  popups.emplace(type, std::move(parameters));  // only the first request of a type counts
  PopupTriggered();
}

void PopupManager::PopupTriggered() {
  if (PopupsBlocked) return popups.clear();
  if (!choosing) choosing = Run(Choose());
}

// --- Choosing

// Chooses from all requests of a frame. Offers give the store a moment to load its prices. Other popups must not wait
// for that, because the player may start a match meanwhile.
Routine PopupManager::Choose() {
  while (!popups.empty()) {
    co_await EndOfFrame();
    if (!popups.empty() && NeedsStore(popups.rbegin()->first)) co_await Purchaser::WaitForLoad();
    while (StillOpen()) co_await NextFrame();  // one popup at a time
    if (popups.empty()) co_return;
    const auto chosen = TakeHighest();
    if (NeedsStore(chosen.first) && !Purchaser::IsInitialized()) continue;  // no prices: try the next one
    Display(chosen.first, chosen.second);
    QueuePopups(chosen);
    popups.clear();
  }
}

bool PopupManager::HasRoomFor(PopupType type) const {
  if (PopupsBlocked) return false;
  std::optional<Entry> last;
  for (auto request = popups.rbegin(); request != popups.rend() && request->first > type; ++request) {
    if (last && !AllowQueuing(*last, *request)) return false;
    last = *request;
  }
  return !last || AllowQueuing(*last, {type, {}});
}

PopupManager::Entry PopupManager::TakeHighest() {
  auto taken = popups.extract(std::prev(popups.end()));
  return {taken.key(), std::move(taken.mapped())};
}

// Queues the other requests by priority, up to the first one that may not follow.
void PopupManager::QueuePopups(Entry last) {
  while (!popups.empty() && AllowQueuing(last, *popups.rbegin())) {
    last = TakeHighest();
    popupQueue.push_back(last);
  }
}

void PopupManager::PopupClosed() {
  if (popupQueue.empty() || PopupsBlocked || QvModal::ModalOpen()) return;
  const Entry next = std::move(popupQueue.front());
  popupQueue.pop_front();
  if (!NeedsStore(next.first) || Purchaser::IsInitialized()) Display(next.first, next.second);
}

// --- Display

bool PopupManager::StillOpen() const {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  const bool dialogOpen = menus && menus->genericPopup && menus->genericPopup->object->Active();
  if (dialogOpen || QvModal::ModalOpen() || (onScreen && onScreen->Active())) return true;
  if (menus && !StandardUIController::MainMenuActive()) return true;  // searching for an opponent
  // A popup would be hidden by a window that fills the screen.
  return menus && menus->safeAreaContainer &&
         std::ranges::any_of(menus->safeAreaContainer->Children(),
                             [](const SceneObject* window) { return window->Active(); });
}

void PopupManager::Display(PopupType type, const PopupParameters& parameters) {
  const Ref<QvModal> previousTop = QvModal::Top();
  Guard("[PopupManager]", [&] { Open(type, parameters); });
  if (QvModal::Top() == previousTop) return;  // nothing has opened
  onScreen = QvModal::Top();
  if (NeedsStore(type)) SupportChestController::OfferShown();
}

void PopupManager::Open(PopupType type, const PopupParameters& parameters) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  if (const char* name = LookupOr(popupNames, type, nullptr)) Log("PopupManager: {} popup", name);

  const auto open = [&](const Ref<SceneObject>& window) {
    if (window && menus->contentContainer) CopyObject(window.Get(), menus->contentContainer.Get());
  };
  const auto openInOverlay = [](const Ref<SceneObject>& window) {
    if (window) Canvas::Show(window.Get(), "ui/cards/overlay");
  };
  Session* session = UserData::Instance ? UserData::Instance->Session() : nullptr;
  const auto showOffer = [&](auto&& show) {  // marks a new sale as shown in this session
    SupportChestController* offers = SupportChestController::IfAvailable();
    if (!offers) return;
    show(*offers);
    if (session) session->OfferedNewSale = true;
  };
  const auto* sales = std::any_cast<std::vector<Sale>>(&parameters);

  switch (type) {
    case PopupType::Tutorial:
    case PopupType::RemoteConfig:
      return;
    case PopupType::Profile:
      return openInOverlay(menus->playerProfileForm);
    case PopupType::NewSeasonAnimation:
      if (const auto* season = std::any_cast<NewSeasonInfo>(&parameters)) menus->ShowTrophyResetPopup(*season);
      return;
    case PopupType::NewSeasonDetails:
      return open(menus->newSeasonPopup);
    case PopupType::SeasonEnd:
      return ShowSeasonEnd();
    case PopupType::Custom:
      if (const auto* custom = std::any_cast<CustomPopupInfo>(&parameters)) ShowCustomPopup(*custom);
      return;
    case PopupType::Records:
      return open(menus->recordsWindow);
    case PopupType::Rate:
      return openInOverlay(menus->ratePopup);
    case PopupType::GroupSale:
      if (!sales) return LogError("error parsing group sales: there is no list of them");
      return showOffer([&](SupportChestController& offers) { offers.ShowMultiSalePopup(*sales); });
    case PopupType::SaleChest:
      return showOffer([](SupportChestController& offers) { offers.ShowCurrentSalePopup(); });
    case PopupType::SupportChest:
      return showOffer([](SupportChestController& offers) { offers.ShowSupportChestPopup(); });
    case PopupType::DailyCheckIn:
      return menus->OpenDailyCheckInPopup();
    case PopupType::ExistingSale:
      if (sales) return menus->ShowMultiSalePopup(*sales, true, SupportChestController::shownToUser);
      if (const auto* sale = std::any_cast<Sale>(&parameters); sale && SupportChestController::Available())
        SupportChestController::Instance()->ShowExistingSalePopup(*sale);
      return;
    case PopupType::PointEvent:
      menus->OpenPointEventPopup();
      if (session) session->SurfacedPointEvent = true;
      return;
    case PopupType::Tips:
      open(menus->tipsWindow);
      if (SupportChestHelper* helper = SupportChestHelper::IfAvailable()) helper->shownTipsWindow = true;
      return;
  }
}

void PopupManager::ShowCustomPopup(const CustomPopupInfo& info) {
  if (!AssetManager::Available()) return;
  const SceneObject* popup = AssetManager::Instance()->LoadCustomPopup(info.prefabName);
  if (!popup) return;
  Canvas::Show(popup, "ui/cards/overlay");
  const std::string counter = info.GetPlayerPrefKey();
  QvPrefs::SetInt(counter, QvPrefs::GetInt(counter) + 1);
  if (UserData::Instance && UserData::Instance->Session()) UserData::Instance->Session()->SurfacedCustomPopup = true;
}

void PopupManager::ShowSeasonEnd() {
  const int season = ProjectControl::GetCurrentSeasonOffset();
  const auto row = [&](const char* tag, const char* english) {
    return GenericPopupMessage(SayTagged(tag, english, season, season + 1), {}, {}, true);
  };
  StandardUIController::Instance()->ShowGenericPopup(
      {.title = SayTagged("txtSeasonEnded", "Season Ended"),
       .messages =
           {row("txtSeasonHasEnded", "Season {0} has ended!"),
            row("txtSeasonEndedMore",
                "You can no longer collect Season {0} rewards.\nSeason {1} will begin soon, Check back later for "
                "more details!")},
       .ok = SayTagged("txtGotItBtn", "Got it!"),
       .titleColour = GenericPopup::Red,
       .alreadyLocalized = true});
}

// --- Buttons

void SpawnPopup::Popup(PopupType type) {
  if (PopupManager* manager = PopupManager::IfAvailable()) manager->ShowPopup(type);
}
void SpawnPopup::RecordsPopup() {
  if (ProjectControl::HasRecordsPopup()) Popup(PopupType::Records);
}
