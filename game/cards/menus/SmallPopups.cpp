#include "game/cards/menus/SmallPopups.h"

#include "engine/platform/OpenAddress.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/PopupControl.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "game/shared/ui/RatePromptGate.h"
#include "services/Settings.h"

REGISTER(CustomPopup)
REGISTER(RatePopup)
REGISTER(PinchPopUp)
REGISTER(RecommendedDeckEntry)
REGISTER(RecommendedDecks)

// --- CustomPopup

void CustomPopup::OnEnable() {
  QvWindow::OnEnable();
  if (popupControl) popupControl->SetManualClose(manualCloseOnly);
}

void CustomPopup::Follow(const std::string& link) {
  if (!link.empty()) OpenAddress(link);
  if (closeOnButtonPress) CloseWindow();
}

void CustomPopup::GoToDiscord() { Follow(Settings::Text("community.chat")); }
void CustomPopup::GoToReddit() { Follow(Settings::Text("community.forum")); }

void CustomPopup::GoToEvents() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->mainNavPagination) menus->mainNavPagination->ChangePage(StandardMenuPage::Events);
  CloseWindow();
}

// --- RatePopup

void RatePopup::OnEnable() {
  QvWindow::OnEnable();
  if (popupControl) popupControl->SetManualClose(true);
  if (inputField && LocalizationManager::IsActive())
    inputField->SetWords(LocalizationManager::Instance()->GetTextWithTag("txtTellUs"));
}

void RatePopup::GoToGameRating() {
  RatePromptGate::RegisterUserRated();
  if (QvGameManager::Available()) OpenAddress(QvGameManager::Instance()->GetGameRatingLink());
  CloseWindow();
}

void RatePopup::AskLaterClose() {
  RatePromptGate::AskLater();
  CloseWindow();
}

// --- PinchPopUp

void PinchPopUp::SetActivePinchPopUp(bool isActive, Action<> onCloseClick, Action<> onShopClick) {
  if (isActive) {
    OnDisable();  // removes the previous listeners
    closeListener = std::move(onCloseClick);
    shopListener = std::move(onShopClick);
    if (closeButton) closeButton->onClick.Add(closeListener);
    if (shopButton) shopButton->onClick.Add(shopListener);
  }
  object->SetActive(isActive);
}

void PinchPopUp::OnDisable() {
  if (closeButton) closeButton->onClick.Remove(closeListener);
  if (shopButton) shopButton->onClick.Remove(shopListener);
}

// --- Recommended line-ups

void RecommendedDeckEntry::PopulateData(const std::vector<int>& ids, const CardList& catalogue) {
  CardList cards = StaticRosterDisplay::LineUpOf(ids, catalogue);
  std::erase(cards, nullptr);
  for (size_t i = 0; i < PlayerCardLevels.size(); ++i)
    SetText(PlayerCardLevels[i], i < cards.size() ? std::to_string(cards[i]->DisplayLevel()) : "");
  if (playerRoster) playerRoster->ManualInitializeWithInfo(cards, {}, true, false);
}

void RecommendedDecks::OnStart() {
  CardReport::Send("Tutorial Complete", {.counter = "menu", .type = "recommendedDecks"});
  InitializeRecommendedDecks();
}

void RecommendedDecks::InitializeRecommendedDecks() {
  const TextAsset text = AssetManager::Available() ? AssetManager::Instance()->LoadRecommendedDeckData() : TextAsset();
  RecommendedDeckEntries data;
  if (text) Guard("[RecommendedDecks]", [&] { FromText(*text, "RecommendedDeckData", data); });
  UpdateRecommendedDecks(data.RecommendedDecks);
}

std::vector<const RecommendedDeckEntryData*> RecommendedDecks::Fitting(
    const std::vector<RecommendedDeckEntryData>& entries, int arena) {
  int highest = 0;
  for (const RecommendedDeckEntryData& entry : entries) highest = std::max(highest, entry.arena);
  const bool beyond = highest + 1 < arena;
  const auto fits = [&](const RecommendedDeckEntryData& entry) {
    if (beyond) return entry.arena == highest;
    return entry.arena == arena || entry.arena == arena - 1;
  };
  std::vector<const RecommendedDeckEntryData*> fitting;
  for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
    if (fits(*entry)) fitting.push_back(&*entry);
  return fitting;
}

void RecommendedDecks::UpdateRecommendedDecks(const std::vector<RecommendedDeckEntryData>& entries) {
  if (!UserData::Instance || !Inventory::Available() || !recommendedDeckEntryObj) return;
  for (const RecommendedDeckEntryData* entry : Fitting(entries, UserData::Instance->Arena())) {
    RecommendedDeckEntry* shown = Copy(recommendedDeckEntryObj.Get(), recommendedEntryContainer.Get());
    shown->object->SetActive(true);
    shown->PopulateData(entry->cardID, Inventory::Instance()->playerInfoStatic);
  }
}
