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

// The list that a guide sets, or else that of the content. Empty: every page is there.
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
  const auto events = guides->CurrentEvents();
  return std::any_of(events.begin(), events.end(), [](const TutorialDB::TutorialEvent& event) {
    return event.eventType == TutorialDB::TutorialEventType::ScrollToCard;
  });
}

// A guide holds the page that it speaks of, and no other.
bool GuideHoldsPage() {
  const MenuTutorialMessage* box = MenuTutorialMessage::OfMenu();
  return MenuTutorialController::VisualTutorialRunning() && !(box && box->Rests());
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
  const int place = menu.NavBarButtonOf(page);
  return place < 0 ? nullptr : &menu.navBarButtons[size_t(place)]->GetRect();
}

// --- The strip

void StandardMenuPageManager::OnStart() {
  KxTabBar::OnStart();
  currentTabState = startingPage;
  CheckLivePages();
}

void StandardMenuPageManager::OnEnable() {
  KxTabBar::OnEnable();
  if (!scrollSnapRect) return;
  Hear(scrollSnapRect->onScrollEnded, &StandardMenuPageManager::OnScrollToPage);
  Hear(scrollSnapRect->onScrolledPercentage, &StandardMenuPageManager::HideOthers);
}

// The screen may be wider than the safe part that a page fills: its neighbours would show beside it.
void StandardMenuPageManager::HideOthers(float percentageScrolled) {
  constexpr float little = 0.001f;  // of a page
  const float at = percentageScrolled * float(pages.size() - 1);
  for (size_t i = 0; i < pages.size(); ++i) {
    if (!pages[i].content) continue;
    Group* page = pages[i].content->Need<Group>();
    const bool inView = std::abs(float(i) - at) < 1 - little;
    page->blocksPointer = inView;
    page->alpha = inView ? 1 : 0;
  }
}

// Tabs and pages stay in step: a page that is not live is removed from both before the list counts its pages again.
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
  const auto entry = std::find_if(pages.begin(), pages.end(), [&](const PageToggle& one) { return one.page == page; });
  if (entry == pages.end()) return;
  if (entry->toggle) entry->toggle->UpdateState(live);
  if (live) return;
  const int place = int(entry - pages.begin());
  RemoveButtonFromTabBar(entry->rect);
  ShowPart(entry->rect, false);
  ShowPart(entry->content, false);
  pages.erase(entry);
  if (place < startingPage) --startingPage;
}

void StandardMenuPageManager::RemoveButtonFromTabBar(const Ref<Rect>& rect) {
  const auto button = std::find(buttons.begin(), buttons.end(), rect);
  if (button == buttons.end()) return;
  const auto place = button - buttons.begin();
  buttons.erase(button);
  DisableTabItem(int(place));
  if (size_t(place) < buttonsTabItem.size()) buttonsTabItem.erase(buttonsTabItem.begin() + place);
}

void StandardMenuPageManager::OnScrollToPage(int page) {
  currentTabState = page;
  GiveKeys();
  for (size_t i = 0; i < pages.size(); ++i)
    if (pages[i].toggle) pages[i].toggle->SetOn(int(i) == page);
  if (const int queued = std::exchange(queuedPageChange, -1); queued >= 0) Run(ChangeLater(StandardMenuPage(queued)));
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && page >= 0 && size_t(page) < pages.size()) menus->SetCurrentPage(pages[size_t(page)].page);
}

// The pad's shoulder buttons press the tabs beside that of the present page.
void StandardMenuPageManager::GiveKeys() {
  for (int i = 0; i < int(pages.size()); ++i) {
    if (!pages[size_t(i)].toggle) continue;
    std::vector<std::string>& keys = pages[size_t(i)].toggle->keys;
    keys.clear();
    if (i == currentTabState - 1) keys = {"Pad LB"};
    if (i == currentTabState + 1) keys = {"Pad RB"};
  }
}

Routine StandardMenuPageManager::ChangeLater(StandardMenuPage page) {
  constexpr float rest = 0.2f;  // seconds on the page that has just arrived
  co_await Seconds(rest);
  for (const PageToggle& entry : pages)
    if (entry.page == page && entry.toggle) entry.toggle->Switch(true);
}

void StandardMenuPageManager::ChangePage(StandardMenuPage page) {
  const auto entry = std::find_if(pages.begin(), pages.end(), [&](const PageToggle& one) { return one.page == page; });
  if (entry == pages.end()) return LogError("Tried to change to page that is not within pages list");
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus) menus->SetCurrentPage(page);
  currentTabState = int(entry - pages.begin());
  GiveKeys();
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

// --- The list of the pages

void KxMainNavScrollRect::CheckTutorialState() { allowScrolling = !GuideHoldsPage(); }

bool KxMainNavScrollRect::TakesWheel() const { return wantsWheel && !GuideHoldsPage(); }

// A drag that has begun goes on to its end: else the menu would stay between two pages.
void KxMainNavScrollRect::OnBeginDrag(const PointerEvent& event) {
  CheckTutorialState();
  KxScrollRect::OnBeginDrag(event);
}

// --- What is there only together with its page

void StandardMenuScrollManager::CheckLivePages() {
  for (const MenuCanvasContentInfo& info : ReadLivePages()) SetToggleState(StandardMenuPage(info.page), info.isLive);
}

void StandardMenuScrollManager::SetToggleState(StandardMenuPage page, bool live) {
  const auto entry =
      std::find_if(pages.begin(), pages.end(), [&](const ScrollToggle& one) { return one.page == page; });
  if (entry != pages.end()) ShowPart(entry->toggle, live);
}
