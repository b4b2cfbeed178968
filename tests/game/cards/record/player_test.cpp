#include "engine/base/Crypto.h"
#include "engine/base/ObjectGraph.h"
#include "engine/platform/Files.h"
#include "game/driving/player/legacy/Serializer.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/online/RoomSession.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/files/Crypto.h"
#include "game/shared/shop/IAPItem.h"
#include "tests/game/cards/record/PlayerRecord.h"

using StandardModules::Utils::QvFiles::Crypto;
using StandardModules::Utils::QvFiles::FileSerializer;

namespace {

using CardPlayer = PlayerRecord;

std::string Encrypted(const std::string& text) { return Crypto::Encrypt(text, Constants::FileType::Save); }

TEST_F(CardPlayer, StartsWithCurrenciesAndAName) {
  const UserDataInfo& record = player->userDataInfo;
  EXPECT_TRUE(UserData::FinishedLoading());
  EXPECT_EQ(record.freemiumCurrency, 100);
  EXPECT_EQ(record.premiumCurrency, 30);
  EXPECT_EQ(record.nickname.substr(0, 5), "Guest");
  EXPECT_EQ(record.nickname.size(), 8u);
  EXPECT_EQ(record.arenaTrophies.size(), 20u);
  EXPECT_EQ(record.unlockedEmotes, std::vector({0, 1, 2, 3, 4, 5}));
  EXPECT_EQ(record.currentEmotes, std::vector({0, 1, 2, 3, 4, 5, -1, -1}));
  EXPECT_EQ(player->MaxCoopMode(), 5);
  const Json stored = ParseJson(UserData::GetUserDataJson());
  for (const char* absent : {"firebaseUniqueId", "photonId", "cinemaEntries", "selectedPerks"})
    EXPECT_FALSE(stored.contains(absent)) << absent;
  EXPECT_EQ(stored["TrophySeasonRecords"], ParseJson(R"({"-1":-1})"));
  FileSave::SaveAll();
  EXPECT_TRUE(Files::Read(Path())) << "the save data is written at once";
}

TEST_F(CardPlayer, KeepsEverythingAfterARestart) {
  player->SetFreemiumCurrency(750);
  EXPECT_TRUE(player->Pay(UserData::Currency::Coins, 25));
  EXPECT_FALSE(player->Pay(UserData::Currency::Gems, 31));
  player->SetNickname(" Ann. é#1 ");
  player->SetCurrentAvatar(1);
  player->UserSpecialEventsDataDict()[EventID::Mirror].totalWin = 3;
  player->TrophySeasonRecords()[16] = 700;
  player->GameEnded(true);
  player->ChurnTracker().activeChurns.push_back({.data = {.id = 4}, .time = QuestTime(3600)});
  const std::string before = UserData::GetUserDataJson();
  Restart();
  EXPECT_EQ(player->FreemiumCurrency(), 725);
  EXPECT_EQ(player->PremiumCurrency(), 30);
  EXPECT_EQ(player->Nickname(), "Ann 1");
  Json now = ParseJson(UserData::GetUserDataJson()), then = ParseJson(before);
  now.erase("lastGameOpenInTicks");
  then.erase("lastGameOpenInTicks");
  EXPECT_EQ(now, then);
}

// Players use a key to prove that an id is theirs. The card game keeps both, even if the driving game continues from
// another saved game with a different key.
TEST_F(CardPlayer, KeepsThePlayerIdWithItsKey) {
  const std::string id = player->PhotonUserID(), key = player->PhotonKey();
  QvPrefs::SetString("photon-key", ToHex(NewSigningKey()));
  ASSERT_NE(RoomSession::DrivingKey(), key);
  Restart();
  EXPECT_EQ(player->PhotonUserID(), id);
  EXPECT_EQ(player->PhotonKey(), key);
}

TEST_F(CardPlayer, RepairsOldOrInvalidSaveData) {
  const struct {
    const char *stored, *field, *read;
  } cases[] = {{R"({"arenaTrophies":[1,2,3]})", "arenaTrophies", "[1,2,3,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0,0]"},
               {R"({"currentEmotes":[9,8,7,6,5,4,3,2,1,0]})", "currentEmotes", "[9,8,7,6,5,4,3,2]"},
               {R"({"currentEmotes":[5,4,3,2,1,0]})", "currentEmotes", "[5,4,3,2,1,0,-1,-1]"},
               {R"({"unlockedEmotes":[2,40]})", "unlockedEmotes", "[2,40,0,1,3,4,5]"},
               {R"({"selectedPerks":{"3":7,"1":4}})", "selectedPerksNew", "[7,4]"},
               {R"({"eventTickets":-3,"unknown":1})", "eventTickets", "0"},
               {R"({"arena":-1,"freemiumCurrency":"12"})", "freemiumCurrency", "12"},
               {R"({"freemiumCurrency":-4})", "freemiumCurrency", "0"},
               {R"({"TrophySeasonRecords":{"16":700}})", "TrophySeasonRecords", R"({"16":700,"-1":-1})"},
               {R"({"unlockedAvatars":null})", "unlockedAvatars", "[0,1]"}};
  for (const auto& c : cases) {
    Restart();
    Destroy(player->object);
    app.Step();
    ASSERT_TRUE(FileSave::SaveAll());
    Files::Write(Path(), Encrypted(c.stored));
    Load();
    EXPECT_EQ(ParseJson(UserData::GetUserDataJson())[c.field], ParseJson(c.read)) << c.stored;
    EXPECT_FALSE(player->userDataInfo.selectedPerks) << c.stored;
  }
  UserData::SetUserDataFromJson("no record");
  EXPECT_EQ(player->UnlockedAvatars().size(), 2u) << "text that isn't save data changes nothing";
}

// In each case, 777 coins are saved and then 778, before something happens to the file.
TEST_F(CardPlayer, DamagedSaveDataFallsBackToTheBackup) {
  const std::string path = Path(), old = path + ".old";
  const std::string driver = Encrypted(ObjectGraph{"Rovanta", "PlayerData", {{"coin", 5}}}.Write());
  const struct {
    const char* name;
    std::function<void()> damage;
    int coins;
    bool isKept;  // the damaged file, since parts of it may still be recovered
  } cases[] = {
      {"nothing", [] {}, 778, false},
      {"missing", [&] { Files::Delete(path); }, 777, false},
      {"empty", [&] { Files::Write(path, ""); }, 777, true},
      {"cut in half", [&] { Files::Write(path, Files::Read(path)->substr(0, 800)); }, 777, true},
      {"noise", [&] { Files::Write(path, "noise"); }, 777, true},
      {"noise twice",
       [&] {
         Files::Write(path, "noise");
         Files::Write(old, "noise");
       },
       100, true},
      {"a list instead of an object", [&] { Files::Write(path, Encrypted("[]")); }, 777, true},
      {"an old save of the driving game",
       [&] {
         Files::Write(path, driver);
         Files::Delete(old);
       },
       100, true},
  };
  for (const auto& c : cases) {
    Files::Delete(path + ".damaged");
    for (int coins : {777, 778}) {
      player->SetFreemiumCurrency(coins);
      ASSERT_TRUE(FileSave::SaveAll());
    }
    Destroy(player->object);
    app.Step();
    c.damage();
    Load();
    EXPECT_EQ(player->FreemiumCurrency(), c.coins) << c.name;
    EXPECT_EQ(Files::Read(path + ".damaged").has_value(), c.isKept) << c.name;
    Restart();
    EXPECT_EQ(player->FreemiumCurrency(), c.coins) << c.name << ", in the next run";
  }
}

TEST_F(CardPlayer, WaitsForAFileThatCannotBeOpened) {
  player->SetFreemiumCurrency(777);
  Destroy(player->object);
  app.Step();
  ASSERT_TRUE(FileSave::SaveAll());
  std::filesystem::rename(Path(), Path() + ".kept");
  std::filesystem::create_symlink(Path(), Path());  // a link to itself, which can't be opened
  Load();
  app.Run(5);
  EXPECT_FALSE(UserData::FinishedLoading());
  player->SetFreemiumCurrency(5);
  EXPECT_TRUE(FileSave::SaveAll());
  std::filesystem::rename(Path() + ".kept", Path());
  app.Run(2);
  EXPECT_TRUE(UserData::FinishedLoading());
  EXPECT_EQ(player->FreemiumCurrency(), 777);
}

TEST_F(CardPlayer, IsNotMistakenForAnOldSaveOfTheDrivingGame) {
  ASSERT_TRUE(FileSave::SaveAll());
  EXPECT_FALSE(Serializer::SaveFileExists());
  Files::Write(Path(), "noise");
  EXPECT_TRUE(Serializer::SaveFileExists());
  Files::Write(FileSerializer::GetFilePath(Constants::FileType::Inventory), "cards");
  EXPECT_FALSE(Serializer::SaveFileExists()) << "the file with the cards shows that the card game wrote both";
  Files::Write(Path(), Encrypted(ObjectGraph{"Rovanta", "PlayerData", {{"coin", 5}}}.Write()));
  EXPECT_TRUE(Serializer::SaveFileExists());
}

TEST_F(CardPlayer, OnlyOneInstanceExists) {
  auto* second = (new SceneObject)->Add<UserData>();
  second->SetFreemiumCurrency(1);
  app.Step();
  EXPECT_EQ(UserData::Instance, player);
  EXPECT_EQ(player->FreemiumCurrency(), 100);
}

TEST_F(CardPlayer, DailyCountersResetAtMidnight) {
  const auto startAfter = [&](double hours) {
    Restart();
    player->userDataInfo.lastGameOpenInTicks = GameClock::UtcNow().AddHours(-hours).Ticks();
    player->userDataInfo.easyMatchupsRemaining = 0;
    player->SaveUserData(true);
    Restart();
    return player->userDataInfo.easyMatchupsRemaining;
  };
  EXPECT_EQ(startAfter(player->HoursAwayForEasyMatchups + 1), 2) << "easy opponents after a long absence";
  EXPECT_EQ(startAfter(player->HoursAwayForEasyMatchups), 0);
  for (int wins : {1, 2, 3}) {
    player->SetDailyWinCount(player->DailyWinCount() + 1);
    EXPECT_EQ(player->DailyWinCount(), wins);
  }
  for (int days : {1, 1000, -1000}) {  // the last one corrects a clock that was wrong
    GameClock::advancingDays += days;
    for (int wins : {1, 2}) {
      player->SetDailyWinCount(player->DailyWinCount() + 1);
      EXPECT_EQ(player->DailyWinCount(), wins) << days;
    }
  }
}

TEST_F(CardPlayer, CurrencyChangesRaiseEvents) {
  std::string events;
  UserData::OnFreemiumChange.Add(player, [&](int coins) { events += fmt::format("coins {} ", coins); });
  UserData::OnFreemiumDiff.Add(player, [&](int more) { events += fmt::format("{:+} ", more); });
  UserData::OnPremiumChange.Add(player, [&](int gems) { events += fmt::format("gems {} ", gems); });
  UserData::OnEventTicketChange.Add(player, [&](bool any) { events += any ? "tickets " : "no tickets "; });
  player->SetFreemiumCurrency(-5);
  player->SetPremiumCurrency(30);
  player->SetEventTickets(2);
  player->SetEventTickets(-3);
  EXPECT_EQ(events, "coins 0 -100 gems 30 tickets no tickets ");
}

TEST_F(CardPlayer, CurrenciesStayWithinTheirLimits) {
  constexpr int full = UserData::maxCurrency;
  const struct {
    int before, given, after;
  } cases[] = {{5, 7, 12}, {5, -7, 0}, {full - 1, 2, full}, {full, full, full}};
  using enum UserData::Currency;
  for (const auto& c : cases) {
    player->SetFreemiumCurrency(c.before);
    player->SetPremiumCurrency(c.before);
    player->Give(Coins, c.given);
    player->Give(Gems, c.given);
    EXPECT_EQ(player->FreemiumCurrency(), c.after) << c.before;
    EXPECT_EQ(player->PremiumCurrency(), c.after) << c.before;
  }
}

TEST_F(CardPlayer, NamesContainOnlyCharactersValidInPaths) {
  const struct {
    const char *typed, *name;
  } cases[] = {{" Ann.é#1 ", "Ann1"}, {"", ""}, {"Bob .", "Bob "}, {"a$[b]/c", "abc"}, {"日本", ""}};
  for (const auto& c : cases) EXPECT_EQ(UserData::SanitizeNickname(c.typed), c.name) << c.typed;
}

TEST_F(CardPlayer, CosmeticsAreUnlockedOnce) {
  EXPECT_TRUE(player->UnlockEmote(7, true));
  EXPECT_TRUE(player->UnlockEmote(8, true));
  EXPECT_TRUE(player->UnlockEmote(9, true));
  EXPECT_EQ(player->CurrentEmotes(), std::vector({0, 1, 2, 3, 4, 5, 7, 8})) << "each takes a free slot";
  EXPECT_FALSE(player->UnlockEmote(9, true));
  EXPECT_TRUE(player->lastCosmeticWasDuplicate);
  EXPECT_EQ(player->PremiumCurrency(), 30 + 25);
  EXPECT_FALSE(player->UnlockAvatar(1, false));
  EXPECT_EQ(player->PremiumCurrency(), 30 + 25);
  EXPECT_FALSE(player->SwapCurrentEmote(2, 3));
  EXPECT_FALSE(player->SwapCurrentEmote(9, 20));
  EXPECT_TRUE(player->SwapCurrentEmote(2, 9));
  EXPECT_EQ(player->CurrentEmotes(), std::vector({0, 1, 9, 3, 4, 5, 7, 8}));
}

TEST_F(CardPlayer, TheShopRemembersPurchasesAndOffers) {
  const auto item = [](const char* id, const char* collection = "") {
    IAPItem newItem(IAPRawItem{.productID = id, .saleCollection = collection});
    newItem.validCollectionSaleCount = 3;
    return newItem;
  };
  const IAPItem coins = item("coins");
  player->AddPurchasedItem(coins);
  player->AddPurchasedItem(coins);
  const IAPItem other = item("Coins");
  EXPECT_EQ(player->GetPurchaseCount(&coins), 2);
  EXPECT_EQ(player->GetPurchaseCount(&other), 0);
  EXPECT_EQ(player->GetPurchaseCount(nullptr), 0);

  player->AddOfferedIapItem(coins, true);
  player->AddOfferedIapItem(coins, true);
  player->AddOfferedIapItem(item(""), false);
  EXPECT_EQ(player->OfferedIapItems().size(), 1u);
  for (const char* id : {"a", "b", "c"}) player->AddOfferedIapItem(item(id, "summer"), false);
  EXPECT_EQ(player->OfferedIapCollectionItems(), std::vector<std::string>{"c"})
      << "a completed collection starts again";
}

TEST_F(CardPlayer, GuideProgressOverridesOldTutorialFlags) {
  EXPECT_EQ(player->Tut1Complete(), 0);
  player->userDataInfo.tut1Complete = 1;
  EXPECT_EQ(player->Tut1Complete(), 1);
  player->SetTut1Complete(TutorialProgress::finished);
  player->SetTut3Complete(TutorialProgress::finished);
  EXPECT_EQ(player->Tut1Complete(), 1);
  EXPECT_EQ(player->Tut3Complete(), 999);
  player->SetCoopModeCount(0);
  EXPECT_EQ(player->CoopModeCount(), 5) << "if the save data says 0, the preference counts";
  QvPrefs::SetInt("goalTarget", 24);  // another player's, or the program was killed before a new value was written
  Restart();
  EXPECT_EQ(player->CoopModeCount(), 0);
  EXPECT_EQ(player->GoalTarget(), 0);
}

}  // namespace
