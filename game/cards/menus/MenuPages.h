#pragma once
#include "game/cards/windows/QvImage.h"
#include "game/cards/windows/QvToggle.h"
#include "game/cards/windows/lists/KxScrollRect.h"
#include "game/cards/windows/lists/KxTabBar.h"

class StandardMenuPageManager;
class StandardUIController;
enum class StandardMenuPage : int;

// Which pages the menu has, as the content or a guide says. Pages that neither of them names are there.
struct MenuCanvasContentInfo {
  int page = 0;  // a StandardMenuPage
  bool isLive = false;
};
FIELDS(MenuCanvasContentInfo, page, isLive)
struct MenuCanvasContents {
  std::vector<MenuCanvasContentInfo> menuCanvasContents;
};
FIELDS(MenuCanvasContents, menuCanvasContents)

// The tab of a page.
class StandardMenuPageToggle : public StandardUI::QvToggle {
 public:
  Ref<StandardMenuPageManager> pageManager;
  StandardMenuPage toPage{};
  Ref<QvImage> toggleImage;
  float inactiveAlpha = 0.43f;
  Event<bool> OnStateUpdate;  // whether the page can be reached

  void ChangePage(bool on);
  void UpdateState(bool isLive);
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(StandardMenuPageToggle, StandardUI::QvToggle, pageManager, toPage, toggleImage, inactiveAlpha)
};

// None: the menu has no such page.
Rect* TabOf(const StandardUIController& menu, StandardMenuPage page);

// The strip of tabs that leads through the main menu. Ask it for a page, never for a place: pages may be switched off.
class StandardMenuPageManager : public KxTabBar {
 public:
  struct PageToggle {
    StandardMenuPage page{};
    Ref<StandardMenuPageToggle> toggle;
    Ref<Rect> rect;
    Ref<SceneObject> content;  // the page itself: it goes together with its tab
  };
  std::vector<PageToggle> pages;  // in the order of the list
  int currentTabState = 0;        // the place of the page that is shown
  int queuedPageChange = -1;      // a StandardMenuPage to go to after the next one has arrived; −1: none

  void ChangePage(StandardMenuPage page);
  void QueuePageChange(int page) { queuedPageChange = page; }
  void CheckLivePages();
  void SetToggleState(StandardMenuPage page, bool live);
  void RemoveButtonFromTabBar(const Ref<Rect>& rect);
  void OnScrollToPage(int page);  // by its place in the list

  void OnStart() override;
  void OnEnable() override;
  MEMBERS(StandardMenuPageManager, KxTabBar, pages)

 private:
  Routine ChangeLater(StandardMenuPage page);
  void HideOthers(float percentageScrolled);
  void GiveKeys();
};
FIELDS(StandardMenuPageManager::PageToggle, page, toggle, rect, content)

// The pages of the main menu, which rest while a guide points at something. Each drag asks for that anew, so
// SetScrollState() can't hold them.
class KxMainNavScrollRect : public KxScrollRect {
 public:
  void CheckTutorialState();
  bool TakesWheel() const override;
  void OnBeginDrag(const PointerEvent& event) override;
  MEMBERS(KxMainNavScrollRect, KxScrollRect)
};

// A part of the menu that is there only together with its page.
class StandardMenuScrollManager;
class StandardMenuScrollToggle : public Component {
 public:
  Ref<StandardMenuScrollManager> scrollManager;
  StandardMenuPage toPage{};
  MEMBERS(StandardMenuScrollToggle, Component, scrollManager, toPage)
};

class StandardMenuScrollManager : public Component {
 public:
  struct ScrollToggle {
    StandardMenuPage page{};
    Ref<StandardMenuScrollToggle> toggle;
  };
  std::vector<ScrollToggle> pages;

  void CheckLivePages();
  void SetToggleState(StandardMenuPage page, bool live);
  void OnStart() override { CheckLivePages(); }
  MEMBERS(StandardMenuScrollManager, Component, pages)
};
FIELDS(StandardMenuScrollManager::ScrollToggle, page, toggle)
