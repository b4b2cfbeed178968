#pragma once
#include "game/cards/windows/QvImage.h"
#include "game/cards/windows/QvToggle.h"
#include "game/cards/windows/lists/KxScrollRect.h"
#include "game/cards/windows/lists/KxTabBar.h"

class StandardMenuPageManager;
class StandardMenuScrollManager;
class StandardUIController;
enum class StandardMenuPage : int;

// Which pages the menu has, as set by content or a guide. Pages that aren't listed are available.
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
  Event<bool> OnStateUpdate;  // whether the page is available

  void ChangePage(bool on);
  void UpdateState(bool isLive);
  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(StandardMenuPageToggle, StandardUI::QvToggle, pageManager, toPage, toggleImage, inactiveAlpha)
};

// Null if the menu has no such page.
Rect* TabOf(const StandardUIController& menu, StandardMenuPage page);

// The tab bar of the main menu. Refer to a page by its StandardMenuPage, not by its index: pages may be missing.
class StandardMenuPageManager : public KxTabBar {
 public:
  struct PageToggle {
    StandardMenuPage page{};
    Ref<StandardMenuPageToggle> toggle;
    Ref<Rect> rect;            // of the tab
    Ref<SceneObject> content;  // the page itself; hidden together with its tab
  };
  std::vector<PageToggle> pages;  // left to right
  int currentTabState = 0;        // index of the current page
  int queuedPageChange = -1;      // the StandardMenuPage to open after the next change of pages; −1 = none

  void ChangePage(StandardMenuPage page);
  void QueuePageChange(int page) { queuedPageChange = page; }
  void CheckLivePages();
  void SetToggleState(StandardMenuPage page, bool live);
  void RemoveButtonFromTabBar(const Ref<Rect>& rect);
  void OnScrollToPage(int page);  // index in `pages`

  void OnStart() override;
  void OnEnable() override;
  MEMBERS(StandardMenuPageManager, KxTabBar, pages)

 private:
  Routine ChangeLater(StandardMenuPage page);
  void HideNeighbours(float percentageScrolled);
  void AssignShoulderButtons();
};
FIELDS(StandardMenuPageManager::PageToggle, page, toggle, rect, content)

// The scroll list with the pages of the main menu. A guide locks it on the page that the guide is about. Every drag
// checks that anew, so SetScrollState() has no lasting effect.
class KxMainNavScrollRect : public KxScrollRect {
 public:
  void CheckTutorialState();
  bool TakesWheel() const override;
  void OnBeginDrag(const PointerEvent& event) override;
  MEMBERS(KxMainNavScrollRect, KxScrollRect)
};

// A part of the menu that is only shown if its page is available.
class StandardMenuScrollToggle : public Component {
 public:
  Ref<StandardMenuScrollManager> scrollManager;
  StandardMenuPage toPage{};
  MEMBERS(StandardMenuScrollToggle, Component, scrollManager, toPage)
};

// Hides the parts whose pages aren't available.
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
