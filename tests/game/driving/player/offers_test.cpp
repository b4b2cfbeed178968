#include "engine/platform/SystemDialog.h"
#include "game/shared/save/QvPrefs.h"
#include "services/Store.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct Offers : PlayerFixture {
  std::string Has() const {
    std::string all = fmt::format("{} {}, keys {} {} {}", player->Coin(), player->Diamond(), player->BronzeKey(),
                                  player->SilverKey(), player->GoldKey());
    for (const CarSaveData& car : player->userData->ownedCars.Get())
      all += fmt::format(", {}x car {}", car.quantityOwned, car.carId);
    return all;
  }
};

// Purchases are granted when the store reports them, and are still there in the next run.
TEST_F(Offers, EachPurchaseIsGrantedOnce) {
  const struct {
    std::string product;
    std::function<void(const std::string&)> grant;
    const char *once, *twice;
  } cases[] = {
      {"coins", [this](const auto& id) { player->OfferPurchased(id, 1000, 20); }, "1000 20, keys 0 0 0",
       "2000 40, keys 0 0 0"},
      {"keys", [this](const auto& id) { player->KeyOfferPurchased(id, 30, 2, 1); }, "0 0, keys 30 2 1",
       "0 0, keys 60 4 2"},
      {"starterpack.01", [this](const auto& id) { player->StarterPackPurchased(id); },
       "50000 220, keys 0 0 0, 1x car 12", "100000 440, keys 0 0 0, 2x car 12"},
      {"starterpack.02.199", [this](const auto& id) { player->StarterPackPurchased(id); },
       "26500 500, keys 350 0 0, 1x car 64", "53000 1000, keys 700 0 0, 2x car 64"},
      {"subscription.01", [this](const auto& id) { player->AddFreeBonusSubscriptionCar(id); },
       "0 0, keys 0 0 0, 1x car 12", "0 0, keys 0 0 0, 2x car 12"},
      {"subscription.02", [this](const auto& id) { player->AddFreeBonusSubscriptionCar(id); }, "0 0, keys 0 0 0",
       "0 0, keys 0 0 0"},
  };
  const auto* wanted = &cases[0];
  services::Store::bought.Add([&](const services::Purchase& purchase) {
    wanted->grant(purchase.product);
    services::Store::Confirm(purchase.product);
  });
  for (const auto& c : cases) {
    wanted = &c;
    BecomeNew();
    SaveFileManager::SaveNow();
    for (const char* has : {c.once, c.twice}) {
      services::Store::Open({{.id = c.product}});
      app.Step();
      services::Store::Buy(c.product);
      app.Step();
      SystemDialog::Answer(2);  // buys it
      app.Step();
      services::Store::Open({{.id = c.product}});  // as the next start does
      services::Store::Restore();
      Restart();
      EXPECT_EQ(Has(), has) << c.product;
    }
  }
}

TEST_F(Offers, CurrenciesDoNotOverflow) {
  constexpr int most = std::numeric_limits<int>::max();
  using enum ResourceType;
  for (const ResourceType type : {Coin, Diamond, Gas, EventAttempt, BronzeKey, SilverKey, GoldKey, RacePassXP})
    for (int i = 0; i < 2; ++i) {
      player->AddReward(type, most - 100);
      EXPECT_EQ(player->HasResource({type, most}), i == 1) << NameOf(type);
    }
  player->OfferPurchased("coins", 1000, 1000);
  player->StarterPackPurchased("starterpack.02");
  player->AddEnergy(most, true);
  EXPECT_TRUE(player->HasResource({Coin, most}) && player->HasResource({Diamond, most}) &&
              player->HasResource({BronzeKey, most}) && player->HasResource({Gas, most}));
}

}  // namespace
