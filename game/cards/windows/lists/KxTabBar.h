#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Text.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

// How a tab of the strip looks.
struct KxTabBarEffect {
  float FlexibleWidth = 1;
  float TitleAlpha = 1;  // 0 to 1
};

class KxTabBarItem : public Component {
 public:
  Ref<Text> title;
  Ref<Image> icon;  // with one, a tab that is not chosen keeps its title, in the icon's colour

  void ApplyEffect(const KxTabBarEffect& effect);
  void OnCreate() override;
  MEMBERS(KxTabBarItem, Component, title, icon)

 private:
  Ref<LayoutHint> layoutElement;
  Colour ink, inkOfOthers;  // of title and icon while this tab is chosen, and while another one is
};

// Tabs above a list of pages. While the pages slide, the two tabs concerned change their widths, one title fades into
// the other, and the selector slides below them.
class KxTabBar : public Component {
 public:
  Ref<Rect> selector;
  std::vector<Ref<Rect>> buttons;  // left to right, one for each page
  Ref<KxScrollSnapBehaviour> scrollSnapRect;
  int startingPage = 2;                   // replaced by that of the list, if there is one
  float selectedBtnFlexibleWidth = 1.5f;  // of the chosen tab; the others have 1

  void OnScrolled(float percentageScrolled);  // 0 to 1
  void OnScrollEnded(int page) { ResetTabItems(page); }
  void ResetTabItems(int selectedPage);
  void ResetTabItem(int tab) { DisableTabItem(tab); }
  void DisableTabItem(int tab);  // shows it as one that is not chosen; it can still be pressed
  float SelectorPos(int page) const;
  Routine Setup();

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnLateUpdate() override { PlaceSelector(); }  // tabs get their places after each frame
  void OnDisable() override;
  void OnResize() override;
  MEMBERS(KxTabBar, Component, selector, buttons, scrollSnapRect, startingPage, selectedBtnFlexibleWidth)

 protected:
  std::vector<Ref<KxTabBarItem>> buttonsTabItem;
  KxTabBarEffect effectIn, effectOut;  // the looks of the chosen tab and of all others

 private:
  KxTabBarEffect LookOf(float chosen) const;  // between the two: 1 is that of the chosen tab
  void SetUpAgain();
  void PlaceSelector();

  int from = 0, to = 0;  // the tabs between which the pages are
  float between = 0;     // 0 at the first one, 1 at the second
  bool listenersSet = false, started = false;
  RoutineHandle settingUp;
};
