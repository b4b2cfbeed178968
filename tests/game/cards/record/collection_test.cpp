#include "game/cards/matches/streets/StreetMatch.h"
#include "game/shared/save/files/FileSerializer.h"
#include "tests/game/cards/CardFixture.h"

using StandardModules::Utils::QvFiles::FileSerializer;

namespace {

constexpr Constants::FileType cardFile = Constants::FileType::Inventory;
constexpr int legendary = 7;  // id of a legendary card

struct Collection : CardFixture {
  // The names of the cards in a line-up, sorted by type.
  std::string LineUp(int roster = 0) const {
    std::string names;
    for (const auto& [type, places] : cards->rosters.at(size_t(roster)))
      for (const PlayerInfoStatic* card : places) names += (card ? card->name : "-") + ", ";
    return names;
  }
  // Replaces the file with the player's cards, and starts the next run.
  void RestartWith(const std::string& json) {
    FileSave::Save(cardFile, json, true);
    EXPECT_TRUE(FileSave::SaveAll());
    Forget();
    Load();
  }
};

TEST_F(Collection, StartsWithOneCardOfEachType) {
  ASSERT_TRUE(Inventory::FinishedLoading());
  EXPECT_EQ(cards->GetCollectionProgress(), std::pair(5, int(cards->playerInfoStatic.size())));
  for (int roster = 0; roster < Inventory::numRosters; ++roster)
    EXPECT_EQ(LineUp(roster), "Grill Bill, Cone Home, Lemon Drop, Boom Box, Balloon Bob, ");
  EXPECT_TRUE(std::ranges::equal(cards->inventories, StreetMatch::cardTypes, {}, &InventoryInfo::type));
}

TEST_F(Collection, TheFirstCopyUnlocksTheCard) {
  int id = tacoTom;
  for (const int copies : {1, 5}) {
    const PlayerInfoStatic& card = Card(id++);
    EXPECT_TRUE(card.IsLocked());
    cards->AddCards(&card, copies);
    EXPECT_FALSE(card.IsLocked());
    EXPECT_TRUE(card.IsNew());
    EXPECT_EQ(card.CardCount(), copies - 1);
    EXPECT_EQ(card.DisplayLevel(), 1);
    EXPECT_EQ(card.GetUpgradeCardCost(), 2);
    EXPECT_EQ(card.IsUpgradeable(), copies > 2);
  }
  EXPECT_EQ(cards->newCards.size(), 2u);
  EXPECT_EQ(Card(legendary).DisplayLevel(), 7) << "legendary cards start at a higher level";
}

TEST_F(Collection, SurvivesARestart) {
  const PlayerInfoStatic* taco = &Card(tacoTom);
  cards->AddCards(taco, 4);
  taco->SetLevel(2);
  cards->ViewedNewCard(taco);
  cards->AddCards(&Card(legendary), 1);
  Restart();
  EXPECT_EQ(taco, &Card(tacoTom)) << "pointers to cards stay valid";
  EXPECT_FALSE(taco->IsLocked());
  EXPECT_EQ(taco->CardCount(), 3);
  EXPECT_EQ(taco->Level(), 2);
  EXPECT_EQ(cards->newCards, CardList{&Card(legendary)});
}

TEST_F(Collection, ReloadingKeepsTheLatestChanges) {
  cards->AddCards(&Card(tacoTom), 4);
  cards->ReloadInventory(true);
  EXPECT_EQ(Card(tacoTom).CardCount(), 3);
}

TEST_F(Collection, ReadsOlderFileFormats) {
  const char* const locked = R"({"id": 0, "isLocked": true})";
  const struct {
    const char *what, *cards, *lineUp;
  } cases[] = {
      {"one line-up for all", R"({"id": 8}, {"id": 9, "isSelected": true, "rosterSlot": 2, "rosterSlots": []})",
       "Taco Tom, Cone Home, Lemon Drop, Boom Box, Balloon Bob, "},
      {"one slot for all line-ups", R"({"id": 8}, {"id": 9, "rosterSlots": [0]})",
       "Taco Tom, Cone Home, Lemon Drop, Boom Box, Balloon Bob, "},
      {"two cards in one slot", R"({"id": 8}, {"id": 9, "rosterSlots": [0]}, {"id": 10, "rosterSlots": [0]})",
       "Taco Tom, Cone Home, Lemon Drop, Boom Box, Balloon Bob, "},
      {"an obsolete key", R"({"id": 8}, {"id": 9, "joinedFor": 8, "rosterSlots": [0, 0, 0, 0]})",
       "Taco Tom, Cone Home, Lemon Drop, Boom Box, Balloon Bob, "},
      {"a starter that is locked", locked, "Grill Bill, Cone Home, Lemon Drop, Boom Box, Balloon Bob, "},
      {"no cards at all", "", "Grill Bill, Cone Home, Lemon Drop, Boom Box, Balloon Bob, "}};
  for (const auto& each : cases) {
    RestartWith(fmt::format(R"({{"playerDynamic": [{}]}})", each.cards));
    for (int roster : {0, 3}) EXPECT_EQ(LineUp(roster), each.lineUp) << each.what;
    EXPECT_FALSE(Card(lemonDrop).IsLocked()) << each.what;
  }
}

TEST_F(Collection, NegativeCopyCountsBecomeZero) {
  RestartWith(R"({"playerDynamic": [{"id": 9, "isLocked": false, "cardCount": -500}]})");
  cards->AddCards(&Card(tacoTom), 4);
  EXPECT_EQ(Card(tacoTom).CardCount(), 4);
}

TEST_F(Collection, WaitsForAFileThatCannotBeOpened) {
  cards->AddCards(&Card(tacoTom), 4);
  Store();
  Forget();

  const std::filesystem::path file = FileSerializer::GetFilePath(cardFile), kept = file.string() + ".kept";
  std::filesystem::rename(file, kept);
  std::filesystem::create_symlink(file, file);  // a link to itself, which can't be opened
  Load();
  EXPECT_FALSE(Inventory::FinishedLoading());
  app.Run(3);
  std::filesystem::rename(kept, file);
  EXPECT_TRUE(StepUntil(app, &Inventory::FinishedLoading, 6));
  EXPECT_EQ(Card(tacoTom).CardCount(), 3);
}

}  // namespace
