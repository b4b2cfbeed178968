#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

class ScrollContent_Section_Tracker;

// Tells the shop's long page where its sections lie, whatever the shape of the screen, and leads its tabs there.
class ShopSections : public Component {
 public:
  Ref<ScrollView> page;
  Ref<ScrollContent_Section_Tracker> tracker;
  std::vector<Ref<Rect>> sections;  // by CurrencyShopPopup::Section; on the page they may stand in another order
  std::vector<Ref<Button>> tabs;    // one for each, in the same order

  void Show(int section);  // at once while the game's clock stands

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(ShopSections, Component, page, tracker, sections, tabs, Show)

 private:
  void Measure();
  void ShowTabs();
  std::vector<float> shares;  // where each section begins, as a share of `room`
  int asked = 0;              // the last section asked for; chosen when several are in sight at the end of the page
  float room = 0;             // how far the page can move, in canvas units
};

// Coins, diamonds or keys in a heap that grows with the price.
class ProductPile : public Widget {
 public:
  std::string icon = "coin";
  Tint colour;
  int count = 1;         // 1 to 6
  bool stacked = false;  // one above the other, for wide icons
  void Draw(const Brush& brush) override;
  MEMBERS(ProductPile, Widget, icon, colour, count, stacked)
};
