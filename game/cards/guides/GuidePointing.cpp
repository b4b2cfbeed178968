// Events that point at something or show a message.
#include "engine/platform/Window.h"
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/StatsWindow.h"
#include "game/cards/collection/lineup/RosterCardContainer.h"
#include "game/cards/guides/GuideEvent.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestsWindow.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/store/chests/ChestPurchaseWindow.h"
#include "game/cards/store/deals/DailyDeals.h"
#include "game/cards/store/shop/PurchaseChestButton.h"
#include "game/cards/store/shop/ShopController.h"
#include "game/cards/windows/lists/KxScrollRect.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

namespace {

// The menu's pages

// Points at the page's tab, and locks the others. Ends the guide if the page is offline, because it has no tab then.
void PointAtPage(const GuideEvent& e, StandardMenuPage page, void (StandardUIController::*showFinger)(bool)) {
  if (!e.menu) return;
  StandardUIController& menu = *e.menu;
  const int tab = menu.NavBarButtonOf(page);
  if (tab < 0) return e.guide.CancelTutorial();
  Rect& button = menu.navBarButtons[tab]->GetRect();
  menu.HighlightUIElement(true, &button, vec2(0), e.controller.navIconMaskSize, false);
  if (showFinger) {
    (menu.*showFinger)(true);
    e.guide.onAdvanceTutorialE.Add(&menu, [&menu, showFinger] { (menu.*showFinger)(false); });
  }
  menu.LockNavBarButtons(tab);
  e.AddCleanUp(&MenuTutorial::ClearMenuTabHighlight);
}

void HighlightRoster(const GuideEvent& e) {
  PointAtPage(e, StandardMenuPage::Inventory, &StandardUIController::SetActiveUpgradeFingerPoint);
}

void HighlightEvents(const GuideEvent& e) {
  PointAtPage(e, StandardMenuPage::Events, &StandardUIController::SetActiveEventsFingerPoint);
}

void HighlightTab(const GuideEvent& e) {
  if (!e.menu || !e.Needs(1)) return;
  static const std::map<StandardMenuPage, void (StandardUIController::*)(bool)> fingers = {
      {StandardMenuPage::Inventory, &StandardUIController::SetActiveUpgradeFingerPoint},
      {StandardMenuPage::MainMenu, &StandardUIController::SetActiveHomeFingerPoint},
      {StandardMenuPage::Events, &StandardUIController::SetActiveEventsFingerPoint},
      {StandardMenuPage::Shop, &StandardUIController::SetActiveShopFingerPoint}};
  const size_t tab = size_t(std::max(0, e.ReadInt(0)));
  const auto* toggle = tab < e.menu->navBarButtons.size()
                           ? dynamic_cast<StandardMenuPageToggle*>(e.menu->navBarButtons[tab].Get())
                           : nullptr;
  if (toggle) PointAtPage(e, toggle->toPage, LookupOr(fingers, toggle->toPage, nullptr));
}

// Waits until the shop has loaded, since its page reacts only then. Does nothing if the guide has moved on by then.
void HighlightShop(const GuideEvent& e) {
  if (!e.menu) return;
  constexpr vec3 offScreen(-9999, -9999, 0);  // keeps the spotlight hidden
  e.menu->HighlightUIElement(true, offScreen, vec2(0), false);
  e.AddCleanUp(&MenuTutorial::ClearMenuTabHighlight);
  const TutorialDB::TutorialStep* step = e.guide.CurrentStep();
  e.controller.Run(
      [keptGuide = e.guide.shared_from_this(), &controller = e.controller, event = e.event, step]() -> Routine {
        while (!ShopController::ShopReady()) co_await NextFrame{};
        if (!keptGuide->Running() || keptGuide->CurrentStep() != step) co_return;
        const GuideEvent later{*keptGuide, controller, event, {}, StandardUIController::IfAvailable()};
        PointAtPage(later, StandardMenuPage::Shop, &StandardUIController::SetActiveShopFingerPoint);
      });
}

// Parts of the home page

void HighlightPVP(const GuideEvent& e) {
  if (!e.menu) return;
  e.menu->SetActivePlayFingerPoint(true);
  e.menu->HighlightPVPButton(true);
  e.AddCleanUp(&MenuTutorial::ClearPVPHighlight);
}

void HighlightCoop(const GuideEvent& e) {
  if (!e.menu) return;
  e.menu->SetActiveCoopFingerPoint(true);
  e.menu->HighlightCoopButton(true);
  e.AddCleanUp(&MenuTutorial::ClearCoopHighlight);
}

void HighlightCoopChest(const GuideEvent& e) {
  if (!e.menu) return;
  e.menu->HighlightCoopChestButton(true);
  e.menu->SetActiveCoopChestFingerPoint(true);
  e.AddCleanUp(&MenuTutorial::ClearCoopChestHighlight);
}

void PointAtChestSlot(StandardUIController* menu) {
  if (!menu) return;
  menu->HighlightChestSlot(true);
  menu->SetActiveChestFingerPoint(true);
}

void HighlightChestSlot(const GuideEvent& e) {
  PointAtChestSlot(e.menu);
  e.AddCleanUp(&MenuTutorial::ClearChestHighlight);
}

void HighlightTrophyRoad(const GuideEvent& e) {
  if (!e.menu) return;
  e.menu->HighlightTrophyRoad(true);
  e.menu->SetActiveTrophyFingerPoint(true);
  e.AddCleanUp(&MenuTutorial::ClearTrophyRoadHighlight);
}

void HighlightQuestWindow(const GuideEvent& e) {
  if (!e.menu) return;
  e.menu->HighlightQuests(true);
  e.menu->SetActiveQuestFingerPoint(true);
  e.AddCleanUp(&MenuTutorial::ClearQuestHighlight);
}

void HighlightQuest(const GuideEvent& e) {
  QuestsWindow* quests = e.First<QuestsWindow>();
  if (!quests) return;
  if (e.Has(6)) quests->SetFTUEParameters(e.ReadVec2(0), e.Words(2, 2), e.ReadVec2(3), e.ReadInt(5));
  e.controller.questHighlightActive = true;
  e.AddCleanUp(&MenuTutorial::ClearUIHighlight);
}

void HighlightArenaRoad(const GuideEvent& e) {
  if (!e.menu) return;
  const bool hasSizeAndOffset = e.Has(4);
  const vec2 size = hasSizeAndOffset ? e.ReadVec2(0) : vec2(1), offset = hasSizeAndOffset ? e.ReadVec2(2) : vec2(0);
  e.menu->HighlightArenaRoad(true, size.x, size.y, offset.x, offset.y);
  e.AddCleanUp(&MenuTutorial::ClearArenaRoadHighlight);
}

void HighlightArenaReward(const GuideEvent& e) {
  if (!e.menu || !e.Needs(5)) return;
  const vec2 size = e.ReadVec2(1), offset = e.ReadVec2(3);
  e.menu->HighlightArenaRoadReward(e.Text(0), size.x, size.y, offset.x, offset.y);
  e.AddCleanUp(&MenuTutorial::ClearUIHighlight);
}

void HighlightMainMenuSlot(const GuideEvent& e) {
  if (!e.menu) return;
  e.menu->HighlightMainMenuSlot(true);
  e.AddCleanUp(&MenuTutorial::ClearUIHighlight);
}

// Any position, in pixels

vec3 OnCanvas(const GuideEvent& e, vec2 pixels) {
  const Canvas* canvas = e.menu->object->GetInParents<Canvas>();
  return vec3(canvas ? canvas->FromPixels(pixels) : pixels, 0);
}

void CustomHighlight(const GuideEvent& e) {
  if (!e.menu) return;
  e.menu->HighlightUIElement(true, OnCanvas(e, e.ReadVec2(0)), e.ReadVec2(2), false);
  if (e.ReadBool(4)) e.AddCleanUp(&MenuTutorial::ClearUIHighlight);
}

void HighlightSwapArea(const GuideEvent& e) {
  if (!e.menu) return;
  const vec2 middle = vec2(Window::Size()) * 0.5f, offset = e.Has(4) ? e.ReadVec2(0) : vec2(0);
  e.menu->HighlightUIElement(true, OnCanvas(e, middle + offset), e.ReadVec2(2), false);
  e.AddCleanUp(&MenuTutorial::ClearUIHighlight);
}

void ClearUIHighlight(const GuideEvent& e) { e.guide.ClearUIHighlight(); }

void ClearTutorialUI(const GuideEvent& e) {
  e.guide.ClearUIHighlight();
  e.guide.CloseTutorialMessage();
}

// Cards

// Reads a parameter that is the id of a card, or "Strongest" for the one that would strengthen the line-up most.
int CardAt(const GuideEvent& e, size_t param) {
  if (e.Text(param) != "Strongest") return e.ReadInt(param, -1);
  const PlayerInfoStatic* card = Inventory::FinishedLoading() ? Inventory::Instance()->BestCardForLineUp() : nullptr;
  return card ? card->id : -1;
}

// Points at a slot of the line-up or, if the first parameter is −1, at a card in the collection.
void HighlightCard(const GuideEvent& e) {
  InventoryDisplay* cards = InventoryDisplay::Instance.Get();
  if (!e.menu || !cards) return;
  if (cards->scrollSnap) cards->scrollSnap->SetScrollState(false);
  e.AddCleanUp(&MenuTutorial::AllowInventoryScrolling);
  StandardUIController::StatsWindowDisabled = false;

  Rect* target = nullptr;
  const int slot = e.ReadInt(0, -1), card = CardAt(e, 1);
  if (slot >= 0) {
    const auto slots = e.menu->object->AllInChildren<RosterCardContainer>(Inactive::Include);
    if (slot >= int(slots.size())) return;
    RosterCardContainer* chosen = slots[slot];
    chosen->DisablePlayerPrefabInteraction(slot);  // for slots other than 0 this also locks the chosen card
    chosen->SetupPrefabEnable(e.guide.ID());
    e.guide.onAdvanceTutorialE.Add(chosen, &RosterCardContainer::TutorialAdvanceEnableInteraction);
    target = Rect::Of(chosen->object);
  } else if (const PlayerPrefab* tile = card >= 0 ? cards->GetPlayerPrefab(card) : nullptr) {
    cards->DisablePlayerPrefabInteraction(card);
    e.AddCleanUp(&MenuTutorial::EnableInventoryPrefabInteraction);
    target = Rect::Of(tile->object);
  }
  if (!target) return;
  e.menu->SetActiveRosterFingerPoint(true, target);
  const vec2 offset(e.ReadFloat(4), e.ReadFloat(5)), size(e.ReadFloat(2, 1), e.ReadFloat(3, 1));
  e.menu->HighlightUIElement(true, target, offset, size * target->Extent(), false);
  e.AddCleanUp(&MenuTutorial::ClearCardHighlight);
}

void ScrollToCard(const GuideEvent& e) {
  if (InventoryDisplay* page = InventoryDisplay::Instance.Get())
    page->ScrollToSpecificPlayer(CardAt(e, 0), /*jump*/ true, e.ReadInt(1, InventoryDisplay::pagesAbove));
  StandardUIController::StatsWindowDisabled = true;
  e.AddCleanUp(&MenuTutorial::EnableStatsWindow);
}

void OpenCard(const GuideEvent& e) {
  const PlayerInfoStatic* card =
      Inventory::FinishedLoading() ? Inventory::Instance()->GetPlayerInfoStatic(CardAt(e, 0)) : nullptr;
  if (e.menu && card) e.menu->OpenStatsWindow(card);
}

void PointAtCardWindow(const GuideEvent& e, StatsWindow& window, const Ref<SceneObject>& button) {
  e.guide.onAdvanceTutorialE.Add(&window, &StatsWindow::TutorialAdvanceEnableMainButtons);
  e.AddCleanUp(&MenuTutorial::ClearUpgradeHighlight);
  Rect* target = button ? Rect::Of(button.Get()) : nullptr;
  if (!target) return;
  // Highlights the whole window, so that the player sees the upgrade.
  if (Rect* highlighted = dynamic_cast<Rect*>(window.windowRect.Get()))
    e.menu->HighlightUIElement(true, highlighted, vec2(0), highlighted->Extent(), true);
  e.menu->SetActiveRosterFingerPoint(true, target);
}

void HighlightUpgradeButton(const GuideEvent& e) {
  StatsWindow* window = e.First<StatsWindow>();
  if (!e.menu || !window || !window->canUpgrade) return;  // the player may have opened another card
  window->HighlightUpgradeButtonStep(e.guide.ID());
  PointAtCardWindow(e, *window, window->upgradeContainer);
}

void HighlightSelectButton(const GuideEvent& e) {
  StatsWindow* window = e.First<StatsWindow>();
  if (!e.menu || !window) return;
  window->HighlightSelectButtonStep(e.guide.ID());
  PointAtCardWindow(e, *window, window->selectButton);
}

// Chests

void HighlightChestWindow(const GuideEvent& e) {
  ChestPurchaseWindow* window = Find<ChestPurchaseWindow>();
  if (!window) return;
  const vec2 position = e.ReadVec2(3);
  const bool toBuy = e.ReadBool(5), speak = e.ReadBool(6, true);
  if (toBuy) {
    if (speak) e.Say(e.Words(2, 2), position);
    window->highlightBuyButton = true;
    return e.AddCleanUp(&MenuTutorial::CloseTutorialMessage);
  }
  int text = 0;  // the guide has one for each state of the chest
  if (window->Chest_InCountdown()) text = 1;
  if (window->Chest_ReadyToOpen()) text = 2;
  if (speak) e.Say(e.Words(text, size_t(text)), position);
  e.guide.savedTime = window->Chest_TimeToOpen() + 1;
  window->highlightUnlockButton = true;
}

// Shows the second text after `savedTime`, when the chest that HighlightChestWindow() pointed at should be ready.
void UnlockStartedEvent(const GuideEvent& e) {
  const vec2 position = e.ReadVec2(2);
  e.Say(e.Words(0, 0), position);
  PointAtChestSlot(e.menu);
  e.guide.unlockChestCoroutine = e.controller.Run([keptGuide = e.guide.shared_from_this(), words = e.Words(1, 1),
                                                   position, wait = float(e.guide.savedTime)]() -> Routine {
    co_await Seconds(wait);
    if (MenuTutorialMessage* box = MenuTutorialMessage::OfMenu()) box->Show(words, position, false);
    PointAtChestSlot(StandardUIController::IfAvailable());
  });
  e.AddCleanUp(&MenuTutorial::EndUnlockStartedCoroutine);
}

void UnlockReadyEvent(const GuideEvent& e) {
  PointAtChestSlot(e.menu);
  e.Say(e.Text(0), e.ReadVec2(1));  // the first parameter is the tag itself
  e.AddCleanUp(&MenuTutorial::ClearChestHighlight);
}

// Points at a chest in the shop, and locks all others. The first parameter is its index, not counting the chests among
// the deals, which have to come first on the page.
void HighlightShopChest(const GuideEvent& e) {
  if (!e.menu || !e.menu->shopController || !e.Needs(5)) return;
  const auto chests = e.menu->shopController->object->AllInChildren<PurchaseChestButton>(Inactive::Include);
  const auto deals = std::ranges::count_if(
      chests, [](const PurchaseChestButton* chest) { return chest->object->GetInParents<DailyDeals>() != nullptr; });
  const int target = e.ReadInt(0) + int(deals);
  if (e.ReadInt(0) < 0 || target >= int(chests.size())) return;
  for (int i = 0; i < int(chests.size()); ++i)
    if (Button* button = chests[i]->Get<Button>(); button && i != target) button->interactable = false;
  e.AddCleanUp(&MenuTutorial::EnableChestPurchaseButtons);
  Rect* highlighted = Rect::Of(chests[target]->object);
  e.menu->HighlightUIElement(true, highlighted, e.ReadVec2(3), e.ReadVec2(1) * highlighted->Extent(), false);
  KxScrollRect::ShopDisabled = true;
  e.AddCleanUp(&MenuTutorial::ClearUIHighlight);
}

void HighlightDailyDeal(const GuideEvent& e) {
  if (!e.menu || !DailyDeals::Instance || !DailyDeals::Instance->dailyDealsContainer) return;
  DailyDeals::Instance->OnUpdate();  // first, because a new day replaces the row
  const std::vector<SceneObject*>& deals = DailyDeals::Instance->dailyDealsContainer->Children();
  const int index = e.ReadInt(0);
  if (index < 0 || index >= int(deals.size())) return;
  e.menu->HighlightTransform(deals[index]->transform, true);
  e.AddCleanUp(&MenuTutorial::ClearUIHighlight);
}

// Messages

void DisplayMessage(const GuideEvent& e) {
  e.Say(e.Words(0, 0), e.ReadVec2(1));
  if (e.ReadBool(3)) e.AddCleanUp(&MenuTutorial::CloseTutorialMessage);
}

}  // namespace

std::span<const GuideEvent::Handler> GuideEvent::Pointing() {
  static const Handler handlers[] = {{Type::HighlightPVP, ::HighlightPVP},
                                     {Type::DisplayMessage, ::DisplayMessage},
                                     {Type::HighlightChestSlot, ::HighlightChestSlot},
                                     {Type::HighlightTrophyRoad, ::HighlightTrophyRoad},
                                     {Type::HighlightChestWindow, ::HighlightChestWindow},
                                     {Type::UnlockStartedEvent, ::UnlockStartedEvent},
                                     {Type::UnlockReadyEvent, ::UnlockReadyEvent},
                                     {Type::HighlightRoster, ::HighlightRoster},
                                     {Type::HighlightCard, ::HighlightCard},
                                     {Type::ScrollToCard, ::ScrollToCard},
                                     {Type::OpenCard, ::OpenCard},
                                     {Type::HighlightUpgradeButton, ::HighlightUpgradeButton},
                                     {Type::HighlightQuestWindow, ::HighlightQuestWindow},
                                     {Type::HighlightQuest, ::HighlightQuest},
                                     {Type::HighlightEvents, ::HighlightEvents},
                                     {Type::CustomHighlight, ::CustomHighlight},
                                     {Type::ClearUIHighlight, ::ClearUIHighlight},
                                     {Type::HighlightSelectButton, ::HighlightSelectButton},
                                     {Type::HighlightSwapArea, ::HighlightSwapArea},
                                     {Type::HighlightArenaRoad, ::HighlightArenaRoad},
                                     {Type::HighlightArenaReward, ::HighlightArenaReward},
                                     {Type::HighlightTab, ::HighlightTab},
                                     {Type::ClearTutorialUI, ::ClearTutorialUI},
                                     {Type::HighlightShop, ::HighlightShop},
                                     {Type::HighlightShopChest, ::HighlightShopChest},
                                     {Type::HighlightMainMenuSlot, ::HighlightMainMenuSlot},
                                     {Type::HighlightCoop, ::HighlightCoop},
                                     {Type::HighlightCoopChest, ::HighlightCoopChest},
                                     {Type::HighlightDailyDeal, ::HighlightDailyDeal}};
  return handlers;
}
