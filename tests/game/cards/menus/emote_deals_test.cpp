#include "game/cards/menus/emotes/DailyEmotes.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/files/FileSerializer.h"
#include "tests/game/cards/CardFixture.h"

namespace {

struct EmoteDeals : CardFixture {
  Ref<DailyEmotes> shop;
  void Open() {
    if (!Arena::instance) (new SceneObject)->Add<Arena>();
    Arena::instance->showEmotes = true;
    if (shop) Destroy(shop->object);
    app.Step();
    shop = (new SceneObject)->Add<DailyEmotes>();
    app.Step();
  }
};

TEST_F(EmoteDeals, OfferThreeNewEmotesADay) {
  Open();
  const std::vector<int> first = shop->Offered();
  ASSERT_EQ(first.size(), 3u);
  for (const int id : first) {
    const EmoteCosmetic* emote = CosmeticResources::GetEmote(id);
    EXPECT_TRUE(emote && emote->showInDailyShop && !CosmeticResources::EmoteIsUnlocked(*emote)) << id;
  }
  Restart();
  Open();
  EXPECT_EQ(shop->Offered(), first);
  const auto file = StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(Constants::FileType::EmoteDeals);
  Destroy(shop->object);
  app.Step();
  Files::Write(file, Files::Read(file)->substr(0, 20));
  Open();
  EXPECT_EQ(shop->Offered().size(), 3u);

  for (const EmoteCosmetic& emote : CosmeticResources::Emotes()->emoteCosmetics)
    UserData::Instance->UnlockEmote(emote.emoteId, false);
  shop->ForceRefresh();
  EXPECT_EQ(shop->Offered().size(), 3u) << "even if the player owns all emotes";
}

TEST_F(EmoteDeals, CanBeBoughtOnceForGems) {
  Open();
  const int emote = shop->Offered()[0];
  constexpr int price = DailyEmotes::EmotePrice;
  const struct {
    const char* what;
    int gems, left;
  } cases[] = {{"one gem too few", price - 1, price - 1},
               {"bought", 2 * price + 1, price + 1},
               {"already owned", price + 1, price + 1}};
  for (const auto& [what, gems, left] : cases) {
    UserData::Instance->SetPremiumCurrency(gems);
    auto* window = (new SceneObject)->Add<PurchaseEmoteWindow>();
    window->Initialize(CosmeticResources::GetEmote(emote), price);
    for (int i = 0; i < 2; ++i) window->Purchase();
    app.Step();
    EXPECT_EQ(UserData::Instance->PremiumCurrency(), left) << what;
  }
  EXPECT_TRUE(CosmeticResources::EmoteIsUnlocked(*CosmeticResources::GetEmote(emote)));
}

}  // namespace
