#include "game/cards/menus/MenuPages.h"

#include "game/cards/collection/InventoryDisplay.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/guides/MenuTutorialMessage.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/store/shop/ShopController.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(StandardMenuPageToggle)
REGISTER(StandardMenuPageManager)
REGISTER(KxMainNavScrollRect)
REGISTER(StandardMenuScrollToggle)
REGISTER(StandardMenuScrollManager)

namespace {

// The list set by a guide, if there is one, otherwise that from content. Empty = all pages are available.
std::vector<MenuCanvasContentInfo> ReadLivePages() {
  MenuCanvasContents contents;
  if (const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
      guides && guides->OverrideMenuCanvasContent()) {
    const std::vector<bool>& live = guides->GetOverrideMenuCanvasContent();
    for (size_t page = 0; page < live.size(); ++page) contents.menuCanvasContents.push_back({int(page), live[page]});
    return contents.menuCanvasContents;
  }
  const TextAsset text = AssetManager::Available() ? AssetManager::Instance()->LoadMenuCanvasContent() : TextAsset();
  if (!text || text->empty())
    Log("No Menu content json or Empty content in MenuCanvasContent Json.");
  else
    Guard("[StandardMenuPageManager]", [&] { FromText(*text, "MenuCanvasContent", contents); });
  return contents.menuCanvasContents;
}

bool GuideScrollsToCard() {
  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  if (!guides || !guides->TutorialActive()) return false;
  return std::ranges::any_of(guides->CurrentEvents(), [](const TutorialDB::TutorialEvent& event) {
    return event.eventType == TutorialDB::TutorialEventType::ScrollToCard;
  });
}

// A guide locks the page that it is about. On other pages its speech bubble is hidden, and the player can scroll away.
bool GuideLocksPage() {
  const MenuTutorialMessage* bubble = MenuTutorialMessage::OfMenu();
  return MenuTutorialController::VisualTutorialRunning() && !(bubble && bubble->IsHidden());
}

}  // namespace

// --- The tab of a page

void StandardMenuPageToggle::OnEnable() {
  QvToggle::OnEnable();
  onChanged.Add(this, &StandardMenuPageToggle::ChangePage);
}

void StandardMenuPageToggle::OnDisable() {
  QvToggle::OnDisable();
  onChanged.Remove(this, &StandardMenuPageToggle::ChangePage);
}

void StandardMenuPageToggle::ChangePage(bool on) {
  if (on && pageManager) pageManager->ChangePage(toPage);
}

void StandardMenuPageToggle::UpdateState(bool isLive) {
  if (toggleImage) {
    toggleImage->SetRenderGrayscale(!isLive);
    toggleImage->colour = Colour{1, 1, 1, isLive ? 1 : inactiveAlpha};
  }
  interactable = isLive;
  OnStateUpdate.Raise(isLive);
}

Rect* TabOf(const StandardUIController& menu, StandardMenuPage page) {
  const int index = menu.NavBarButtonOf(page);
  return index < 0 ? nullptr : &menu.navBarButtons[index]->GetRect();
}

// --- The tab bar

void StandardMenuPageManager::OnStart() {
  KxTabBar::OnStart();
  currentTabState = startingPage;
  CheckLivePages();
}

void StandardMenuPageManager::OnEnable() {
  KxTabBar::OnEnable();
  if (!scrollSnapRect) return;
  Subscribe(scrollSnapRect->onScrollEnded, &StandardMenuPageManager::OnScrollToPage);
  Subscribe(scrollSnapRect->onScrolledPercentage, &StandardMenuPageManager::HideNeighbours);
}

// Pages only fill the safe area. Where the screen is wider, their neighbours would show beside them.
void StandardMenuPageManager::HideNeighbours(float percentageScrolled) {
  constexpr float tolerance = 0.001f;  // fraction of a page
  const float scrollPosition = percentageScrolled * float(pages.size() - 1);
  for (size_t i = 0; i < pages.size(); ++i) {
    if (!pages[i].content) continue;
    Group* page = pages[i].content->GetOrAdd<Group>();
    const bool inView = std::abs(float(i) - scrollPosition) < 1 - tolerance;
    page->blocksPointer = inView;
    page->alpha = inView ? 1 : 0;
  }
}

// Removes the pages that aren't live, together with their tabs. Setup() has to come after that, as it counts the pages.
void StandardMenuPageManager::CheckLivePages() {
  for (const MenuCanvasContentInfo& info : ReadLivePages()) SetToggleState(StandardMenuPage(info.page), info.isLive);
  if (const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
      guides && guides->OverrideMenuCanvasContent())
    startingPage = currentTabState = guides->GetMenuCanvasStartingPage();
  startingPage = std::clamp(startingPage, 0, std::max(int(pages.size()) - 1, 0));
  if (!scrollSnapRect) return;
  scrollSnapRect->startingPage = startingPage;
  scrollSnapRect->Setup();
}

void StandardMenuPageManager::SetToggleState(StandardMenuPage page, bool live) {
  const auto entry = std::ranges::find(pages, page, &PageToggle::page);
  if (entry == pages.end()) return;
  if (entry->toggle) entry->toggle->UpdateState(live);
  if (live) return;
  const int index = int(entry - pages.begin());
  RemoveButtonFromTabBar(entry->rect);
  ShowPart(entry->rect, false);
  ShowPart(entry->content, false);
  pages.erase(entry);
  if (index < startingPage) --startingPage;
}

void StandardMenuPageManager::RemoveButtonFromTabBar(const Ref<Rect>& rect) {
  const auto button = std::find(buttons.begin(), buttons.end(), rect);
  if (button == buttons.end()) return;
  const auto index = button - buttons.begin();
  buttons.erase(button);
  DisableTabItem(int(index));
  if (size_t(index) < buttonsTabItem.size()) buttonsTabItem.erase(buttonsTabItem.begin() + index);
}

void StandardMenuPageManager::OnScrollToPage(int page) {
  currentTabState = page;
  AssignShoulderButtons();
  for (size_t i = 0; i < pages.size(); ++i)
    if (pages[i].toggle) pages[i].toggle->SetOn(int(i) == page);
  const int queued = std::exchange(queuedPageChange, -1);
  if (queued >= 0) Run(ChangeLater(StandardMenuPage(queued)));
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && page >= 0 && size_t(page) < pages.size()) menus->SetCurrentPage(pages[page].page);
}

// The shoulder buttons of a gamepad select the tabs next to the current one.
void StandardMenuPageManager::AssignShoulderButtons() {
  for (int i = 0; i < int(pages.size()); ++i) {
    if (!pages[i].toggle) continue;
    std::vector<std::string>& keys = pages[i].toggle->keys;
    keys.clear();
    if (i == currentTabState - 1) keys = {"Pad LB"};
    if (i == currentTabState + 1) keys = {"Pad RB"};
  }
}

Routine StandardMenuPageManager::ChangeLater(StandardMenuPage page) {
  constexpr float pause = 0.2f;  // seconds on the page that the list has just reached
  co_await Seconds(pause);
  for (const PageToggle& entry : pages)
    if (entry.page == page && entry.toggle) entry.toggle->Switch(true);
}

void StandardMenuPageManager::ChangePage(StandardMenuPage page) {
  const auto entry = std::ranges::find(pages, page, &PageToggle::page);
  if (entry == pages.end()) return LogError("Tried to change to page that is not within pages list");
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus) menus->SetCurrentPage(page);
  currentTabState = int(entry - pages.begin());
  AssignShoulderButtons();
  scrollSnapRect->LerpToPage(currentTabState);
  if (!menus) return;
  switch (page) {
    case StandardMenuPage::MainMenu:
      return menus->OnHomeButtonClicked();
    case StandardMenuPage::Shop:
      menus->OnShopButtonClick();
      if (menus->shopController) menus->shopController->ScrollToTop();
      return;
    case StandardMenuPage::Inventory:
      menus->OnUpgradeButtonClick();
      if (InventoryDisplay::Instance && !GuideScrollsToCard()) InventoryDisplay::Instance->ScrollToTopScreen();
      return;
    case StandardMenuPage::Events:
      return menus->OnEventsButtonClick();
    case StandardMenuPage::Social:
      return;
  }
}

// --- The scroll list

void KxMainNavScrollRect::CheckTutorialState() { allowScrolling = !GuideLocksPage(); }

bool KxMainNavScrollRect::TakesWheel() const { return wantsWheel && !GuideLocksPage(); }

// Only checked when a drag begins. If scrolling stopped in the middle of a drag, the menu would be stuck between two
// pages.
void KxMainNavScrollRect::OnBeginDrag(const PointerEvent& event) {
  CheckTutorialState();
  KxScrollRect::OnBeginDrag(event);
}

// --- Parts that depend on a page

void StandardMenuScrollManager::CheckLivePages() {
  for (const MenuCanvasContentInfo& info : ReadLivePages()) SetToggleState(StandardMenuPage(info.page), info.isLive);
}

void StandardMenuScrollManager::SetToggleState(StandardMenuPage page, bool live) {
  const auto entry = std::ranges::find(pages, page, &ScrollToggle::page);
  if (entry != pages.end()) ShowPart(entry->toggle, live);
}
