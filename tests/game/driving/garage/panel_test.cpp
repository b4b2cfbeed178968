// What the car panel in the garage offers, and what it offers if the player can't pay.
#include <gtest/gtest.h>

#include "engine/base/File.h"
#include "game/driving/garage/shop/CarInfoButtons.h"
#include "game/driving/screens/ResourcePopUp.h"
#include "game/shared/shop/Purchaser.h"

using enum GarageCarViewState::GarageViewType;

namespace {

// Lists the visible buttons, such as "coin 120000, diamond 50, or".
std::string Shown(const CarInfoButtons& buttons) {
  const auto& [coin, diamond, offer, openCrates, unlocksAt, upgrade, customize, carSelect, fingerUpgrade, fingerDrive,
               fingerBuy] = buttons;
  std::string text;
  const auto add = [&](bool on, const std::string& name) {
    if (on) text += (text.empty() ? "" : ", ") + name;
  };
  add(coin >= 0, fmt::format("coin {}", coin));
  add(diamond >= 0, fmt::format("diamond {}", diamond));
  add(buttons.Separator(), "or");
  add(offer, "half");
  add(openCrates, "crates");
  add(unlocksAt, "unlocks");
  add(upgrade, "upgrade");
  add(customize, "paint");
  add(carSelect, "cars");
  add(fingerUpgrade, "finger upgrade");
  add(fingerDrive, "finger drive");
  add(fingerBuy, "finger buy");
  return text;
}

}  // namespace

TEST(CarPanel, ShowsTheRightButtonsForEachViewAndCar) {
  const CarInfoCase both{.coin = 120000, .diamond = 51}, owned{.owned = true};
  const CarInfoCase engine{.view = Upgrade, .owned = true, .part = "Engine", .partCost = 9, .tutorialCompleted = false};
  const auto with = [](CarInfoCase c, auto change) {
    change(c);
    return c;
  };
  using C = CarInfoCase;
  using namespace FirstSteps;
  const std::pair<CarInfoCase, const char*> cases[] = {
      {both, "coin 120000, diamond 51, or"},
      {with(both, [](C& c) { c.offered = true; }), "coin 120000, diamond 25, or, half"},
      {with(both, [](C& c) { c.locked = true; }), "unlocks"},
      {with(both, [](C& c) { c.view = FullGarage; }), "coin 120000, diamond 51, or"},
      {{.coin = 0, .diamond = 600}, "diamond 600"},
      {{.coin = -1, .diamond = -1}, "crates"},
      {{.locked = true, .coin = -1, .diamond = -1}, "crates"},
      {owned, "upgrade, paint"},
      {with(owned, [](C& c) { c.hasFocusedCar = c.hasPaints = false; }), ""},
      {with(owned, [](C& c) { c.view = DisplayCar; }), ""},
      // Stars and nitro
      {{.view = Upgrade, .owned = true}, "paint, cars"},
      {{.view = Upgrade, .owned = true, .part = "Body", .partCost = 950}, "coin 950, paint, cars"},
      {{.view = Upgrade, .owned = true, .part = "Nos", .partCost = 4}, "diamond 4, paint, cars"},
      {{.view = Upgrade, .owned = true, .part = "Nos", .partCost = -1}, "paint, cars"},
      // Skins
      {{.view = Customize, .owned = true}, "upgrade, cars"},
      {{.view = Customize, .owned = true, .skinNeedsStars = true}, "unlocks, upgrade, cars"},
      {{.view = Customize, .owned = true, .skinForSale = true, .skinCoin = 5000, .skinDiamond = 60},
       "coin 5000, diamond 60, or"},
      {{.view = DisplayCarCustomize, .owned = true, .skinForSale = true, .skinDiamond = 60}, "diamond 60"},
      {{.view = Customize, .owned = true, .skinForSale = true}, "crates"},
      {{.view = DisplayCarCustomize, .owned = true, .skinCoin = 5000}, "cars"},
      // The tutorial
      {{.coin = -1, .diamond = -1, .tutorialCompleted = false, .tutorialStep = FirstFare}, ""},
      {{.diamond = 600, .tutorialCompleted = false, .tutorialStep = FirstFare}, "diamond 600, finger buy"},
      {{.diamond = 600, .tutorialCompleted = false, .tutorialStep = FirstFare, .canPayDiamonds = false}, "diamond 600"},
      {{.owned = true, .tutorialCompleted = false, .tutorialStep = FirstStar}, "upgrade, finger upgrade"},
      {with(engine, [](C& c) { c.tutorialStep = FirstStar; }), "coin 9, cars, finger buy"},
      {{.owned = true, .tutorialCompleted = false, .tutorialStep = FirstStar, .firstStarBought = true},
       "upgrade, finger drive"},
      {{.owned = true, .tutorialCompleted = false, .tutorialStep = Revenge}, "upgrade, finger upgrade"},
      {{.owned = true, .tutorialCompleted = false, .tutorialStep = Revenge, .firstStarBought = true},
       "upgrade, finger drive"},
      {{.owned = true, .tutorialCompleted = false, .tutorialStep = Boss}, "upgrade, finger drive"},
      {with(engine, [](C& c) { c.tutorialStep = Boss; }), "coin 9, cars"},
  };
  for (size_t i = 0; i < std::size(cases); ++i)
    EXPECT_EQ(Shown(CarInfoButtons::For(cases[i].first)), cases[i].second) << "case " << i;
}

TEST(CarPanel, OffersTheSmallestProductThatCoversTheMissingMoney) {
  using Kind = ResourcePopUp::ResourceType;
  using Key = ResourcePopUp::KeyType;
  const std::vector<IAPItem> products = ReadCatalogue(ReadFileOrThrow("content/resources/Data/IapData.json"));
  const auto offered = [&](Kind kind, int missing, Key key = Key::Bronze) {
    const IAPItem* product = ResourcePopUp::ClosestProduct(products, kind, key, missing);
    return product ? product->currency : 0;
  };
  const int coins[] = {10000, 35000, 65000, 145000, 320000, 900000};  // what the products in the catalogue contain
  for (int missing = 1; missing <= 2'000'000; missing = missing * 2 + 1) {
    const int* cover = std::lower_bound(std::begin(coins), std::end(coins) - 1, missing);  // otherwise the largest
    EXPECT_EQ(offered(Kind::Coins, missing), *cover) << missing;
  }
  EXPECT_EQ(offered(Kind::Gem, 301), 550);
  EXPECT_EQ(offered(Kind::Keys, 25, Key::Silver), 60);
  EXPECT_EQ(offered(Kind::Fuel, 1), 0);

  const auto product = [](const char* id, int currency, int premium) {
    return IAPItem({.productID = id, .productType = "Consumable", .currency = currency, .premiumCurrency = premium});
  };
  const std::vector<IAPItem> two = {product("gems.a", 0, 500), product("diamonds.b", 500, 0), product("", 600, 0)};
  EXPECT_EQ(ResourcePopUp::ClosestProduct(two, Kind::Gem, Key::Bronze, 400), &two[0]);
  EXPECT_EQ(ResourcePopUp::ClosestProduct(two, Kind::Keys, Key::Gold, 1), nullptr);
}
