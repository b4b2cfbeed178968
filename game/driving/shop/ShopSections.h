#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

class ScrollContent_Section_Tracker;

// Scrolls to a section of the shop's long page when its tab is pressed. Measures where the sections begin, because that
// depends on the size of the screen.
class ShopSections : public Component {
 public:
  Ref<ScrollView> page;
  Ref<ScrollContent_Section_Tracker> tracker;
  std::vector<Ref<Rect>> sections;  // by CurrencyShopPopup::Section; the page may show them in another order
  std::vector<Ref<Button>> tabs;    // one for each section, in the same order

  void Show(int section);  // scrolls to a section, or jumps to it while the game is paused

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(ShopSections, Component, page, tracker, sections, tabs, Show)

 private:
  void Measure();
  void ShowTabs();
  std::vector<float> offsets;  // where each section begins, as a fraction of `scrollRange`
  // The section that was last requested or scrolled to. Its tab is chosen if others begin at the same position.
  int requested = 0;
  float scrollRange = 0;  // in canvas units
};

// Draws a pile of coins, diamonds or keys that grows with the price. It must lie on a field of the colour "card".
class ProductPile : public Widget {
 public:
  std::string icon = "coin";
  Tint colour;
  int count = 1;         // 1 to 6
  bool stacked = false;  // on top of each other, for wide icons
  void Draw(const Brush& brush) override;
  MEMBERS(ProductPile, Widget, icon, colour, count, stacked)
};
