#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Text.h"
#include "game/cards/windows/lists/KxScrollSnapBehaviour.h"

// The look of a tab.
struct KxTabBarEffect {
  float FlexibleWidth = 1;
  float TitleAlpha = 1;  // 0 to 1
};

class KxTabBarItem : public Component {
 public:
  Ref<Text> title;
  Ref<Image> icon;  // optional; with an icon, unselected tabs keep their title, in the icon's colour

  void ApplyEffect(const KxTabBarEffect& effect);
  void OnCreate() override;
  MEMBERS(KxTabBarItem, Component, title, icon)

 private:
  Ref<LayoutHint> layoutElement;
  Colour selectedColour, unselectedColour;  // of title and icon, while the tab is selected and while it isn't
};

// A tab bar above a list of pages. While the player moves from one page to the next, their tabs change width, one title
// fades into the other, and the selector slides along.
class KxTabBar : public Component {
 public:
  Ref<Rect> selector;
  std::vector<Ref<Rect>> buttons;  // left to right, one for each page
  Ref<KxScrollSnapBehaviour> scrollSnapRect;
  int startingPage = 2;                   // overridden by `scrollSnapRect`, if there is one
  float selectedBtnFlexibleWidth = 1.5f;  // of the selected tab; the others have 1

  void OnScrolled(float percentageScrolled);  // 0 to 1
  void OnScrollEnded(int page) { ResetTabItems(page); }
  void ResetTabItems(int selectedPage);
  void ResetTabItem(int tab) { DisableTabItem(tab); }
  void DisableTabItem(int tab);  // shows it as unselected; it can still be pressed
  float SelectorPos(int tab) const;
  Routine Setup();

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  void OnLateUpdate() override { PlaceSelector(); }  // the layout may have moved the tabs at the end of the last frame
  void OnDisable() override;
  void OnResize() override;
  MEMBERS(KxTabBar, Component, selector, buttons, scrollSnapRect, startingPage, selectedBtnFlexibleWidth)

 protected:
  std::vector<Ref<KxTabBarItem>> buttonsTabItem;
  KxTabBarEffect effectIn, effectOut;  // looks of the selected tab and of all others

 private:
  KxTabBarEffect EffectAt(float selectedFraction) const;  // 0: like the other tabs, 1: like the selected one
  void RestartSetup();
  void PlaceSelector();

  int leftTab = 0;        // the tab of the page on the left
  int rightTab = 0;       // of the page on the right
  float betweenTabs = 0;  // how far the list has moved from the left one to the right one, from 0 to 1
  bool listenersSet = false, started = false;
  RoutineHandle settingUp;
};
