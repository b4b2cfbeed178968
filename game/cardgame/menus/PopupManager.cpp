#include "game/cardgame/menus/PopupManager.h"

#include "engine/base/OrderedMap.h"
#include "engine/interface/Canvas.h"
#include "game/cardgame/menus/RewardPopup.h"
#include "game/cardgame/menus/StandardUIController.h"
#include "game/shop/Purchaser.h"

REGISTER(PopupManager)
REGISTER(SpawnPopup)

namespace {

using PopupType = PopupManager::PopupType;
using PopupParameters = PopupManager::PopupParameters;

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

// They show prices.
bool NeedsStore(PopupType type) {
  return type == PopupType::ExistingSale || type == PopupType::SaleChest || type == PopupType::GroupSale;
}

// Whether the player may get one right after the other.
bool AllowQueuing(const std::pair<PopupType, PopupParameters>& current,
                  const std::pair<PopupType, PopupParameters>& next) {
  switch (current.first) {
    case PopupType::Tutorial:
    case PopupType::Records:
    case PopupType::RemoteConfig:
    case PopupType::PointEvent:
      return false;
    case PopupType::NewSeasonDetails:
      return next.first == PopupType::Custom && next.second.int1 > 0;
    case PopupType::Custom:
      return current.second.int2 > 0;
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

void PopupManager::Tutorial(int menuStep) { Request(PopupType::Tutorial, {.int1 = menuStep}); }
void PopupManager::NewSeasonAnimation(const NewSeasonInfo&) { NotBuilt("PopupManager::NewSeasonAnimation"); }
void PopupManager::CustomPopup(const CustomPopupInfo&) { NotBuilt("PopupManager::CustomPopup"); }
void PopupManager::GroupSale(const std::vector<Sale>& groupedSales) {
  Request(PopupType::GroupSale, {.obj = groupedSales});
}
void PopupManager::ExistingSale(const std::vector<Sale>& groupedSales) {
  Request(PopupType::ExistingSale, {.obj = groupedSales});
}
void PopupManager::ExistingSale(const Sale& existingSale) {
  Request(PopupType::ExistingSale, {.obj = std::vector<Sale>{existingSale}});
}

void PopupManager::Request(PopupType type, PopupParameters parameters) {
  popups.emplace(type, std::move(parameters));  // the first one of a type counts
  PopupTriggered();
}

void PopupManager::PopupTriggered() {
  if (PopupsBlocked) return popups.clear();
  if (!choosing) choosing = Run(Choose());
}

// --- The choice

// All that is asked for within a frame takes part. Prices have a moment to arrive.
Routine PopupManager::Choose() {
  while (!popups.empty()) {
    co_await Purchaser::WaitForLoad();
    co_await EndOfFrame();
    if (popups.empty()) co_return;
    const auto chosen = TakeHighest();
    if (NeedsStore(chosen.first) && !Purchaser::IsInitialized()) continue;
    Guard("[PopupManager]", [&] { Display(chosen.first, chosen.second); });
    QueuePopups(chosen);
    popups.clear();
  }
}

std::pair<PopupType, PopupParameters> PopupManager::TakeHighest() {
  auto taken = popups.extract(std::prev(popups.end()));
  return {taken.key(), std::move(taken.mapped())};
}

// The chain follows the priorities, and ends at the first one that may not follow.
void PopupManager::QueuePopups(std::pair<PopupType, PopupParameters> last) {
  while (!popups.empty() && AllowQueuing(last, *popups.rbegin())) {
    last = TakeHighest();
    popupQueue.push_back(last);
  }
}

void PopupManager::PopupClosed() {
  if (popupQueue.empty()) return;
  const auto next = std::move(popupQueue.front());
  popupQueue.pop_front();
  Display(next.first, next.second);
}

// --- What each one shows

void PopupManager::Display(PopupType type, const PopupParameters&) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  const auto open = [&](const Ref<SceneObject>& window) {
    if (window && menus->contentContainer) CopyObject(window.Get(), menus->contentContainer.Get());
  };
  const auto openApart = [](const Ref<SceneObject>& window) {
    if (window) Canvas::Show(window.Get());
  };
  if (const char* name = LookupOr(popupNames, type, nullptr)) Log("PopupManager: {} popup", name);
  switch (type) {
    case PopupType::Tutorial:
    case PopupType::RemoteConfig:
      return;
    case PopupType::Profile:
      return openApart(menus->playerProfileForm);
    case PopupType::NewSeasonDetails:
      return open(menus->newSeasonPopup);
    case PopupType::Records:
      return open(menus->recordsWindow);
    case PopupType::Rate:
      return openApart(menus->ratePopup);
    case PopupType::DailyCheckIn:
      return menus->OpenDailyCheckInPopup();
    case PopupType::Tips:
      return open(menus->tipsWindow);
    case PopupType::PointEvent:
      return menus->OpenPointEventPopup();
    default:
      NotBuilt("PopupManager::Display");
  }
}

// --- Buttons

void SpawnPopup::Popup(PopupType type) {
  if (PopupManager* popups = PopupManager::IfAvailable()) popups->ShowPopup(type);
}
void SpawnPopup::RecordsPopup() { NotBuilt("ProjectControl::HasRecordsPopup"); }
