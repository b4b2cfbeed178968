#include "game/cards/windows/lists/KxTabBar.h"

#include "engine/base/Math.h"

REGISTER(KxTabBarItem)
REGISTER(KxTabBar)

void KxTabBarItem::OnCreate() {
  layoutElement = Get<LayoutHint>();
  if (icon) unselectedColour = icon->colour;
  if (title) selectedColour = title->colour;
  ApplyEffect({.TitleAlpha = 0});  // until the tab bar has selected one
}

void KxTabBarItem::ApplyEffect(const KxTabBarEffect& effect) {
  if (layoutElement) layoutElement->grow = effect.FlexibleWidth;
  const Colour now =
      icon ? Lerp(unselectedColour, selectedColour, effect.TitleAlpha) : selectedColour.WithAlpha(effect.TitleAlpha);
  if (title) title->colour = now;
  if (icon) icon->colour = now;
}

void KxTabBar::OnCreate() {
  if (scrollSnapRect) startingPage = scrollSnapRect->startingPage;
  effectIn = {selectedBtnFlexibleWidth, 1};
  effectOut = {1, 0};
}

void KxTabBar::OnStart() {
  for (const Ref<Rect>& button : buttons) buttonsTabItem.emplace_back(button->object->Get<KxTabBarItem>());
  started = true;
  ShowPart(selector, false);  // until it is positioned
  RestartSetup();
}

void KxTabBar::OnEnable() {
  if (started) RestartSetup();
}

void KxTabBar::OnResize() {
  if (started && object->Active()) RestartSetup();
}

void KxTabBar::OnDisable() {
  if (!scrollSnapRect || !listenersSet) return;
  listenersSet = false;
  scrollSnapRect->onScrolledPercentage.Remove(this, &KxTabBar::OnScrolled);
  scrollSnapRect->onScrollEnded.Remove(this, &KxTabBar::OnScrollEnded);
}

void KxTabBar::RestartSetup() {
  settingUp.Stop();
  settingUp = Run(Setup());
}

// The layout needs two frames: one in which the selected tab grows, and one in which the others make room.
Routine KxTabBar::Setup() {
  const int shown = scrollSnapRect && scrollSnapRect->DidInit() ? scrollSnapRect->CurrentPage() : startingPage;
  ResetTabItems(shown);
  leftTab = rightTab = shown;
  co_await NextFrame();
  co_await NextFrame();
  if (selector && size_t(shown) < buttons.size()) {
    const Rect& button = *buttons[shown];
    selector->SetAnchorMin(button.AnchorMin());
    selector->SetAnchorMax(button.AnchorMax());
    selector->SetPivot(button.Pivot());
    selector->SetSize({button.Size().x, selector->Size().y});
    PlaceSelector();
    ShowPart(selector, true);
  }
  if (!scrollSnapRect || listenersSet) co_return;
  listenersSet = true;
  scrollSnapRect->onScrolledPercentage.Add(this, &KxTabBar::OnScrolled);
  scrollSnapRect->onScrollEnded.Add(this, &KxTabBar::OnScrollEnded);
}

KxTabBarEffect KxTabBar::EffectAt(float selectedFraction) const {
  return {Lerp(effectOut.FlexibleWidth, effectIn.FlexibleWidth, selectedFraction),
          Lerp(effectOut.TitleAlpha, effectIn.TitleAlpha, selectedFraction)};
}

void KxTabBar::ResetTabItems(int selectedPage) {
  for (size_t i = 0; i < buttonsTabItem.size(); ++i)
    if (buttonsTabItem[i]) buttonsTabItem[i]->ApplyEffect(int(i) == selectedPage ? effectIn : effectOut);
}

void KxTabBar::DisableTabItem(int tab) {
  if (tab >= 0 && size_t(tab) < buttonsTabItem.size() && buttonsTabItem[tab])
    buttonsTabItem[tab]->ApplyEffect(effectOut);
}

// The position at which the left edges of the selector and the tab meet.
float KxTabBar::SelectorPos(int tab) const {
  const Rect& button = *buttons[tab];
  return button.At().x - button.Size().x * button.Pivot().x + selector->Size().x * selector->Pivot().x;
}

// Between two pages, both of their tabs are partly shown as selected.
void KxTabBar::OnScrolled(float percentageScrolled) {
  const int last = int(buttonsTabItem.size()) - 1;
  if (last < 1) return;
  const float pagePosition = percentageScrolled * float(last);
  const int left = std::clamp(int(std::floor(pagePosition)), 0, last - 1);
  for (const int previous : {leftTab, rightTab})
    if (previous != left && previous != left + 1) DisableTabItem(previous);
  leftTab = left;
  rightTab = left + 1;
  betweenTabs = Clamp01(pagePosition - float(left));
  const auto apply = [&](int tab, float selectedFraction) {
    if (buttonsTabItem[tab]) buttonsTabItem[tab]->ApplyEffect(EffectAt(selectedFraction));
  };
  apply(leftTab, 1 - betweenTabs);
  apply(rightTab, betweenTabs);
  PlaceSelector();
}

void KxTabBar::PlaceSelector() {
  const size_t count = buttons.size();
  if (!selector || size_t(leftTab) >= count || size_t(rightTab) >= count) return;
  selector->SetAt({Lerp(SelectorPos(leftTab), SelectorPos(rightTab), betweenTabs), buttons.front()->At().y});
}
