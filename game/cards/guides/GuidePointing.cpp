// Events that point at something, and those that speak.
#include "engine/platform/Window.h"
#include "game/cards/collection/CollectionWidgets.h"
#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/collection/StatsWindow.h"
#include "game/cards/guides/GuideDeed.h"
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

using Deed = const GuideDeed&;

// The menu's pages

void LightTab(Deed e, size_t tab, void (StandardUIController::*finger)(bool)) {
  StandardUIController& menu = *e.menu;
  if (tab < menu.navBarButtons.size() && menu.navBarButtons[tab])
    menu.HighlightUIElement(true, &menu.navBarButtons[tab]->GetRect(), vec2(0), e.controller.navIconMaskSize, false);
  if (finger) {
    (menu.*finger)(true);
    e.guide.onAdvanceTutorialE.Add(&menu, [&menu, finger] { (menu.*finger)(false); });
  }
  menu.LockNavBarButtons(int(tab));
  e.WhenItMovesOn(&MenuTutorial::ClearMenuTabHighlight);
}

void LightPage(Deed e, StandardMenuPage page, void (StandardUIController::*finger)(bool)) {
  const int tab = e.menu ? e.menu->NavBarButtonOf(page) : -1;
  if (tab >= 0) LightTab(e, size_t(tab), finger);  // without the page, its guide would lock all the others
}

void HighlightRoster(Deed e) {
  LightPage(e, StandardMenuPage::Inventory, &StandardUIController::SetActiveUpgradeFingerPoint);
}

void HighlightEvents(Deed e) {
  LightPage(e, StandardMenuPage::Events, &StandardUIController::SetActiveEventsFingerPoint);
}

void HighlightTab(Deed e) {
  if (!e.menu || !e.Needs(1)) return;
  static const std::map<StandardMenuPage, void (StandardUIController::*)(bool)> fingers = {
      {StandardMenuPage::Inventory, &StandardUIController::SetActiveUpgradeFingerPoint},
      {StandardMenuPage::MainMenu, &StandardUIController::SetActiveHomeFingerPoint},
      {StandardMenuPage::Events, &StandardUIController::SetActiveEventsFingerPoint},
      {StandardMenuPage::Shop, &StandardUIController::SetActiveShopFingerPoint}};
  const size_t tab = size_t(std::max(0, e.Whole(0)));
  const auto* toggle = tab < e.menu->navBarButtons.size()
                           ? dynamic_cast<StandardMenuPageToggle*>(e.menu->navBarButtons[tab].Get())
                           : nullptr;
  LightTab(e, tab, toggle ? LookupOr(fingers, toggle->toPage, nullptr) : nullptr);
}

// The light waits until the shop is loaded: its page would not react yet. Once the guide has moved on, none comes.
void HighlightShop(Deed e) {
  if (!e.menu) return;
  constexpr vec3 farOff(-9999, -9999, 0);  // a light that nobody sees: GuideTarget waits while it is off the screen
  e.menu->HighlightUIElement(true, farOff, vec2(0), false);
  e.WhenItMovesOn(&MenuTutorial::ClearMenuTabHighlight);
  const TutorialDB::TutorialStep* step = e.guide.CurrentStep();
  e.controller.Run([kept = e.guide.shared_from_this(), &controller = e.controller, event = e.event, step]() -> Routine {
    while (!ShopController::ShopReady()) co_await NextFrame{};
    if (!kept->Running() || kept->CurrentStep() != step) co_return;
    const GuideDeed later{*kept, controller, event, {}, StandardUIController::IfAvailable()};
    LightPage(later, StandardMenuPage::Shop, &StandardUIController::SetActiveShopFingerPoint);
  });
}

// What the home page has

void HighlightPVP(Deed e) {
  if (!e.menu) return;
  e.menu->SetActivePlayFingerPoint(true);
  e.menu->HighlightPVPButton(true);
  e.WhenItMovesOn(&MenuTutorial::ClearPVPHighlight);
}

void HighlightCoop(Deed e) {
  if (!e.menu) return;
  e.menu->SetActiveCoopFingerPoint(true);
  e.menu->HighlightCoopButton(true);
  e.WhenItMovesOn(&MenuTutorial::ClearCoopHighlight);
}

void HighlightCoopChest(Deed e) {
  if (!e.menu) return;
  e.menu->HighlightCoopChestButton(true);
  e.menu->SetActiveCoopChestFingerPoint(true);
  e.WhenItMovesOn(&MenuTutorial::ClearCoopChestHighlight);
}

void LightChestSlot(StandardUIController* menu) {
  if (!menu) return;
  menu->HighlightChestSlot(true);
  menu->SetActiveChestFingerPoint(true);
}

void HighlightChestSlot(Deed e) {
  LightChestSlot(e.menu);
  e.WhenItMovesOn(&MenuTutorial::ClearChestHighlight);
}

void HighlightTrophyRoad(Deed e) {
  if (!e.menu) return;
  e.menu->HighlightTrophyRoad(true);
  e.menu->SetActiveTrophyFingerPoint(true);
  e.WhenItMovesOn(&MenuTutorial::ClearTrophyRoadHighlight);
}

void HighlightQuestWindow(Deed e) {
  if (!e.menu) return;
  e.menu->HighlightQuests(true);
  e.menu->SetActiveQuestFingerPoint(true);
  e.WhenItMovesOn(&MenuTutorial::ClearQuestHighlight);
}

void HighlightQuest(Deed e) {
  QuestsWindow* quests = e.First<QuestsWindow>();
  if (!quests) return;
  if (e.Has(6)) quests->SetFTUEParameters(e.Pair(0), e.Words(2, 2), e.Pair(3), e.Whole(5));
  e.controller.questHighlightActive = true;
  e.WhenItMovesOn(&MenuTutorial::ClearUIHighlight);
}

void HighlightArenaRoad(Deed e) {
  if (!e.menu) return;
  const bool all = e.Has(4);
  const vec2 size = all ? e.Pair(0) : vec2(1), offset = all ? e.Pair(2) : vec2(0);
  e.menu->HighlightArenaRoad(true, size.x, size.y, offset.x, offset.y);
  e.WhenItMovesOn(&MenuTutorial::ClearArenaRoadHighlight);
}

void HighlightArenaReward(Deed e) {
  if (!e.menu || !e.Needs(5)) return;
  const vec2 size = e.Pair(1), offset = e.Pair(3);
  e.menu->HighlightArenaRoadReward(e.Text(0), size.x, size.y, offset.x, offset.y);
  e.WhenItMovesOn(&MenuTutorial::ClearUIHighlight);
}

void HighlightMainMenuSlot(Deed e) {
  if (!e.menu) return;
  e.menu->HighlightMainMenuSlot(true);
  e.WhenItMovesOn(&MenuTutorial::ClearUIHighlight);
}

// Any place, in pixels of the screen

vec3 OnCanvas(Deed e, vec2 pixels) {
  const Canvas* canvas = e.menu->object->GetInParents<Canvas>();
  return vec3(canvas ? canvas->FromPixels(pixels) : pixels, 0);
}

void CustomHighlight(Deed e) {
  if (!e.menu) return;
  e.menu->HighlightUIElement(true, OnCanvas(e, e.Pair(0)), e.Has(4) ? e.Pair(2) : vec2(0), false);
  if (e.Yes(4)) e.WhenItMovesOn(&MenuTutorial::ClearUIHighlight);
}

void HighlightSwapArea(Deed e) {
  if (!e.menu) return;
  const vec2 middle = vec2(Window::Size()) * 0.5f, offset = e.Has(4) ? e.Pair(0) : vec2(0);
  e.menu->HighlightUIElement(true, OnCanvas(e, middle + offset), e.Has(4) ? e.Pair(2) : vec2(0), false);
  e.WhenItMovesOn(&MenuTutorial::ClearUIHighlight);
}

void ClearUIHighlight(Deed e) { e.guide.ClearUIHighlight(); }

void ClearTutorialUI(Deed e) {
  e.guide.ClearUIHighlight();
  e.guide.CloseTutorialMessage();
}

// Cards

// A card by its id, or "Strongest": the one that waits for its place in the line-up.
int CardAt(Deed e, size_t param) {
  if (e.Text(param) != "Strongest") return e.Whole(param, -1);
  const PlayerInfoStatic* card = Inventory::FinishedLoading() ? Inventory::Instance()->StrongestWaiting() : nullptr;
  return card ? card->id : -1;
}

void HighlightCard(Deed e) {
  InventoryDisplay* cards = InventoryDisplay::Instance.Get();
  if (!e.menu || !cards) return;
  if (cards->scrollSnap) cards->scrollSnap->SetScrollState(false);
  e.WhenItMovesOn(&MenuTutorial::AllowInventoryScrolling);
  StandardUIController::StatsWindowDisabled = false;

  Rect* target = nullptr;
  const int place = e.Whole(0, -1), card = CardAt(e, 1);
  if (place >= 0) {
    const auto places = e.menu->object->AllInChildren<RosterCardContainer>(Inactive::Include);
    if (place >= int(places.size())) return;
    RosterCardContainer* chosen = places[size_t(place)];
    chosen->DisablePlayerPrefabInteraction(place);  // beyond place 0 this locks the chosen card, too
    chosen->SetupPrefabEnable(e.guide.ID());
    e.guide.onAdvanceTutorialE.Add(chosen, &RosterCardContainer::TutorialAdvanceEnableInteraction);
    target = Rect::Of(chosen->object);
  } else if (const PlayerPrefab* tile = card >= 0 ? cards->GetPlayerPrefab(card) : nullptr) {
    cards->DisablePlayerPrefabInteraction(card);
    e.WhenItMovesOn(&MenuTutorial::EnableInventoryPrefabInteraction);
    target = Rect::Of(tile->object);
  }
  if (!target) return;
  e.menu->SetActiveRosterFingerPoint(true, target);
  e.menu->HighlightUIElement(true, target, vec2(e.Number(4), e.Number(5)),
                             vec2(e.Number(2, 1), e.Number(3, 1)) * target->Extent(), false);
  e.WhenItMovesOn(&MenuTutorial::ClearCardHighlight);
}

void ScrollToCard(Deed e) {
  if (InventoryDisplay* page = InventoryDisplay::Instance.Get())
    page->ScrollToSpecificPlayer(CardAt(e, 0), true, e.Whole(1, InventoryDisplay::pagesAbove));
  StandardUIController::StatsWindowDisabled = true;
  e.WhenItMovesOn(&MenuTutorial::EnableStatsWindow);
}

void OpenCard(Deed e) {
  const PlayerInfoStatic* card =
      Inventory::FinishedLoading() ? Inventory::Instance()->GetPlayerInfoStatic(CardAt(e, 0)) : nullptr;
  if (e.menu && card) e.menu->OpenStatsWindow(card);
}

void LightCardWindow(Deed e, StatsWindow& window, const Ref<SceneObject>& part) {
  e.guide.onAdvanceTutorialE.Add(&window, &StatsWindow::TutorialAdvanceEnableMainButtons);
  e.WhenItMovesOn(&MenuTutorial::ClearUpgradeHighlight);
  Rect* target = part ? Rect::Of(part.Get()) : nullptr;
  if (!target) return;
  if (Rect* lit = dynamic_cast<Rect*>(window.windowRect.Get()))  // the player sees the card grow
    e.menu->HighlightUIElement(true, lit, vec2(0), lit->Extent(), true);
  e.menu->SetActiveRosterFingerPoint(true, target);
}

void HighlightUpgradeButton(Deed e) {
  StatsWindow* window = e.First<StatsWindow>();
  if (!e.menu || !window || !window->canUpgrade) return;  // he may have tapped a card that can't grow
  window->HighlightUpgradeButtonStep(e.guide.ID());
  LightCardWindow(e, *window, window->upgradeContainer);
}

void HighlightSelectButton(Deed e) {
  StatsWindow* window = e.First<StatsWindow>();
  if (!e.menu || !window) return;
  window->HighlightSelectButtonStep(e.guide.ID());
  LightCardWindow(e, *window, window->selectButton);
}

// Chests

void HighlightChestWindow(Deed e) {
  ChestPurchaseWindow* window = Find<ChestPurchaseWindow>();
  if (!window) return;
  const vec2 place = e.Has(5) ? e.Pair(3) : vec2(0);
  const bool speak = e.Yes(6, true);
  if (e.Yes(5)) {
    if (speak) e.Say(e.Words(2, 2), place);
    window->highlightBuyButton = true;
    return e.WhenItMovesOn(&MenuTutorial::CloseTutorialMessage);
  }
  int text = 0;  // which of its three texts
  if (window->Chest_InCountdown()) text = 1;
  if (window->Chest_ReadyToOpen()) text = 2;
  if (speak) e.Say(e.Words(text, size_t(text)), place);
  e.guide.savedTime = window->Chest_TimeToOpen() + 1;
  window->highlightUnlockButton = true;
}

// The second text comes once the chest is ready that the guide has shown by HighlightChestWindow.
void UnlockStartedEvent(Deed e) {
  const vec2 place = e.Has(4) ? e.Pair(2) : vec2(0);
  e.Say(e.Words(0, 0), place);
  LightChestSlot(e.menu);
  e.guide.unlockChestCoroutine = e.controller.Run(
      [kept = e.guide.shared_from_this(), words = e.Words(1, 1), place, wait = float(e.guide.savedTime)]() -> Routine {
        co_await Seconds(wait);
        if (MenuTutorialMessage* box = MenuTutorialMessage::OfMenu()) box->Show(words, place, false);
        LightChestSlot(StandardUIController::IfAvailable());
      });
  e.WhenItMovesOn(&MenuTutorial::EndUnlockStartedCoroutine);
}

void UnlockReadyEvent(Deed e) {
  LightChestSlot(e.menu);
  e.Say(e.Text(0), e.Has(3) ? e.Pair(1) : vec2(0));  // its first parameter is itself the tag
  e.WhenItMovesOn(&MenuTutorial::ClearChestHighlight);
}

// The parameter counts the shop's chests without those among the deals, which have to come first on the page. All but
// the chosen one are locked.
void HighlightShopChest(Deed e) {
  if (!e.menu || !e.menu->shopController || !e.Needs(5)) return;
  const auto chests = e.menu->shopController->object->AllInChildren<PurchaseChestButton>(Inactive::Include);
  const auto deals = std::ranges::count_if(
      chests, [](const auto* chest) { return chest->object->template GetInParents<DailyDeals>() != nullptr; });
  const int target = e.Whole(0) + int(deals);
  if (e.Whole(0) < 0 || target >= int(chests.size())) return;
  for (int i = 0; i < int(chests.size()); ++i)
    if (Button* button = chests[size_t(i)]->Get<Button>(); button && i != target) button->interactable = false;
  e.WhenItMovesOn(&MenuTutorial::EnableChestPurchaseButtons);
  Rect* lit = Rect::Of(chests[size_t(target)]->object);
  e.menu->HighlightUIElement(true, lit, e.Pair(3), e.Pair(1) * lit->Extent(), false);
  KxScrollRect::ShopDisabled = true;
  e.WhenItMovesOn(&MenuTutorial::ClearUIHighlight);
}

void HighlightDailyDeal(Deed e) {
  if (!e.menu || !DailyDeals::Instance || !DailyDeals::Instance->dailyDealsContainer) return;
  DailyDeals::Instance->OnUpdate();  // a new day's row would take the light away
  const std::vector<SceneObject*>& deals = DailyDeals::Instance->dailyDealsContainer->Children();
  const int index = e.Whole(0);
  if (index < 0 || index >= int(deals.size())) return;
  e.menu->HighlightTransform(deals[size_t(index)]->transform, true);
  e.WhenItMovesOn(&MenuTutorial::ClearUIHighlight);
}

// Words

void DisplayMessage(Deed e) {
  e.Say(e.Words(0, 0), e.Has(3) ? e.Pair(1) : vec2(0));
  if (e.Yes(3)) e.WhenItMovesOn(&MenuTutorial::CloseTutorialMessage);
}

}  // namespace

std::span<const GuideDeed::Kind> GuideDeed::Pointing() {
  static const Kind kinds[] = {{Type::HighlightPVP, ::HighlightPVP},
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
  return kinds;
}
