#include "engine/platform/Files.h"
#include "game/driving/player/legacy/Serializer.h"
#include "game/shared/save/files/Crypto.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

using StandardModules::Utils::QvFiles::Crypto;

struct Migration : PlayerFixture {
  static std::string Enciphered(const std::string& bytes) { return Crypto::Encrypt(bytes, Constants::FileType::Save); }
  static LegacyPlayerData Old(size_t zones) {
    LegacyPlayerData old;
    old.coin = 1234;
    old.energy = 3;
    old.nickname = "Ada";
    old.ownedCars.resize(2);
    old.ownedCars[0].carId = 5;
    old.ownedCars[0].quantityOwned = 0;  // older versions counted no copies
    old.ownedCars[1].carId = 7;
    old.ownedCars[1].quantityOwned = 3;
    old.selectedSkinsById = {{std::numeric_limits<int>::min(), "none"}, {5, "red"}};
    old.freeRoamObjectives[1] = {true};
    old.scheduledNotifications[4] = "Energy";
    old.gameProgress.zoneProgress.resize(zones);
    old.gameProgress.zoneProgress.back().missionProgress[0] = 9;
    return old;
  }
};

TEST_F(Migration, EveryOldSaveFormatIsMigratedOnce) {
  const auto json = [](size_t zones) { return Enciphered(ObscuredDataUtils::GetJson(Old(zones))); };
  Json record = ToJson(Old(12));
  record["purchasedIAPData"] = record["claimedRacePassItems"] = nullptr;  // nothing bought, nothing claimed
  const std::string graph = ObjectGraph{"Rovanta", "PlayerData", record}.Write();
  const struct {
    const char* name;
    std::string path, content;
    size_t zones;
  } cases[] = {{"encrypted JSON", Serializer::GetModifiedFilePath(), json(6), 6},
               {"duplicated zones", Serializer::GetModifiedFilePath(), json(12), 6},
               {"one more zone", Serializer::GetModifiedFilePath(), json(7), 7},
               {"encrypted graph", Serializer::GetSaveFilePath(), Enciphered(graph), 12},
               {"plain graph", Serializer::GetUnEncryptedFilePath(), graph, 12}};
  for (const auto& c : cases) {
    player->SetCoin(1);
    Files::Write(c.path, c.content);
    EXPECT_TRUE(player->MigrateOldSaveData()) << c.name;
    EXPECT_FALSE(Serializer::SaveFileExists()) << c.name;
    Restart();
    EXPECT_EQ(player->Coin(), 1234) << c.name;
    EXPECT_EQ(player->Energy(), 3) << c.name;
    EXPECT_EQ(player->Nickname(), "Ada") << c.name;
    EXPECT_EQ(player->GetQuantityOfCarOwned(5), 1) << c.name;
    EXPECT_EQ(player->GetQuantityOfCarOwned(7), 3) << c.name;
    EXPECT_EQ(player->userData->selectedSkinsById->size(), 1u) << c.name;
    EXPECT_EQ(player->userData->ScheduledNotifications->at(4), "Energy") << c.name;
    EXPECT_EQ(player->userData->gameProgress->zoneProgress.size(), c.zones) << c.name;
    EXPECT_EQ(player->GetMissionProgress(int(c.zones) - 1, MissionMarkerType::Boss), 9) << c.name;
  }
}

TEST_F(Migration, OldSavesAreDeletedOnlyOnceMigrated) {
  const std::string old = Enciphered(ObscuredDataUtils::GetJson(Old(6))), other = Enciphered(R"({"gems":5})");
  Files::Write(Serializer::GetModifiedFilePath(), old);
  Files::Write(Serializer::GetSaveFilePath(), other);
  const auto inTheWay = Files::DataFolder() / "CarSave";
  Files::Delete(inTheWay);
  std::filesystem::create_directories(inTheWay / "full");
  player->MigrateOldSaveData();
  EXPECT_EQ(Files::Read(Serializer::GetModifiedFilePath()), old)
      << "the old file stays if the new one can't be written";
  std::filesystem::remove_all(inTheWay);
  EXPECT_TRUE(player->MigrateOldSaveData());
  EXPECT_FALSE(Files::Read(Serializer::GetModifiedFilePath()));
  EXPECT_EQ(Files::Read(Serializer::GetSaveFilePath()), other) << "the card game's file has the same name";
}

TEST_F(Migration, WithoutAnOldSaveNothingChanges) {
  player->SetCoin(5);
  const std::string other = ObjectGraph{"Rovanta", "UserDataInfo", {{"coin", 1}}}.Write();
  Files::Write(Serializer::GetUnEncryptedFilePath(), other);
  EXPECT_TRUE(player->MigrateOldSaveData());
  EXPECT_EQ(Files::Read(Serializer::GetUnEncryptedFilePath()), other) << "the card game's file has the same name";
  EXPECT_EQ(player->Coin(), 5);
}

TEST_F(Migration, UnreadableSavesAreKeptForSupport) {
  const std::pair<std::string, std::string> cases[] = {{Serializer::GetSaveFilePath(), "damaged"},
                                                       {Serializer::GetModifiedFilePath(), Enciphered("{ \"coin\": ")},
                                                       {Serializer::GetUnEncryptedFilePath(), "damaged"}};
  for (const auto& [path, content] : cases) {
    player->SetCoin(5);
    Files::Write(path, content);
    EXPECT_FALSE(player->MigrateOldSaveData()) << path;
    EXPECT_EQ(player->Coin(), 5) << path;
    EXPECT_EQ(Files::Read(path), content) << path;
    Files::Delete(path);
  }
}

}  // namespace
