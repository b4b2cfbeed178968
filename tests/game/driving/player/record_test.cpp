#include "tests/game/driving/player/PlayerFixture.h"

namespace {

class Ear : public Component, public Tandrel::IEventNotifiable {
 public:
  int changes = 0;
  void OnEventHappend(Tandrel::EventType type) override { changes += type == Tandrel::EventType::PlayerDataChanged; }
  MEMBERS(Ear, Component)
};
REGISTER(Ear)

struct Key {
  size_t size;  // of its member, in bytes
  const char* name;
  Saving saving;
  Json defaultValue, value;
  std::function<Json()> read;
  std::function<void()> write;
};

struct Record : PlayerFixture {
  PlayerData& Data() { return *player->userData; }
  template <class M, class T>
  Key Of(const char* name, Saving saving, M PlayerData::* member, T defaultValue, T value) {
    return {sizeof(M),
            name,
            saving,
            ToJson(defaultValue),
            ToJson(value),
            [=, this] { return ToJson((Data().*member).Get()); },
            [=, this] { Data().*member = value; }};
  }
  void Save() {
    SaveFileManager::SaveNow();
    app.Step();
    SaveFileManager::FinishSaving();
  }
};

TEST_F(Record, EveryMemberHasADefaultAndIsSaved) {
  using D = PlayerData;
  using Texts = OrderedMap<int, std::string>;
  using Flags = OrderedMap<int, std::vector<bool>>;
  using Numbers = std::vector<int>;
  constexpr Saving now = Saving::Now, later = Saving::Later;
  GameProgressData progress;
  progress.MissionComplete(2, 1);
  progress.IncrementFailCount(-1, MissionMarkerType::Boss, 12);
  const CarSaveData car(7, 2, ResourceType::Diamond, {{"Engine", 5, 1, false}});
  const CarBonusPart part{"Turbo", 3, -1, {7, 9}, 2};
  // One for each member of PlayerData
  const Key keys[] = {
      Of("coin", now, &D::coin, 0, 1250),
      Of("diamond", now, &D::diamond, 0, 40),
      Of("energy", now, &D::energy, 10, 3),
      Of("eventAttempts", now, &D::eventAttempts, 0, 2),
      Of("bronzeKey", now, &D::bronzeKey, 0, 30),
      Of("silverKey", now, &D::silverKey, 0, 10),
      Of("goldKey", now, &D::goldKey, 0, 1),
      Of("racePassExperience", now, &D::racePassExperience, 25, 40),
      Of("ownedCars", now, &D::ownedCars, std::vector<CarSaveData>(), {car}),
      Of("ownedSkins", now, &D::ownedSkins, std::vector<std::string>(), {"a skin"}),
      Of("unusedBonusParts", now, &D::unusedBonusParts, std::vector<CarBonusPart>(), {part}),
      Of("currentDisplayCarIds", now, &D::currentDisplayCarIds, Numbers(), {7, -1, -1}),
      Of("claimedRacePassItems", now, &D::claimedRacePassItems, Numbers(), {5, 6}),
      Of("racePassSeason", now, &D::racePassSeason, 0, 21),
      Of("grantedOrders", now, &D::grantedOrders, std::vector<std::string>(), {"an order"}),
      Of("selectedSkinsById", later, &D::selectedSkinsById, Texts(), {{7, "a skin"}}),
      Of("purchasedIAPData", later, &D::purchasedIAPData, PurchasedIAPData(), {{"package"}}),
      Of("currentCarId", later, &D::currentCarId, 0, 7),
      Of("playerTutorialLevel", later, &D::playerTutorialLevel, 0, 5),
      Of("playerTutorialBossLevel", later, &D::playerTutorialBossLevel, 0, 1),
      Of("playerTutorialCoinGranted", later, &D::playerTutorialCoinGranted, false, true),
      Of("playerLevel", later, &D::playerLevel, 0, 3),
      Of("playerZoneCompleteLevel", later, &D::playerZoneCompleteLevel, 0, 1),
      Of("currentZoneId", later, &D::currentZoneId, 0, 2),
      Of("lastPlayedMissionNumber", later, &D::lastPlayedMissionNumber, 0, 4),
      Of("lastPlayedMissionMarkerType", later, &D::lastPlayedMissionMarkerType, MissionMarkerType::Boss,
         MissionMarkerType::Story),
      Of("lastPlayedZoneIdClip", later, &D::lastPlayedZoneIdClip, -1, 2),
      Of("currentEventMissionNumber", later, &D::currentEventMissionNumber, 0, 6),
      Of("completedCurrentEventMission", later, &D::completedCurrentEventMission, false, true),
      Of("attemptedCurrentEventMission", later, &D::attemptedCurrentEventMission, false, true),
      Of("gameProgress", later, &D::gameProgress, GameProgressData(), progress),
      Of("freeRoamObjectives", later, &D::freeRoamObjectives, Flags(), {{3, {true, false}}}),
      Of("nickname", later, &D::nickname, std::string(), std::string("Ace")),
      Of("controlSetting", later, &D::controlSetting, 0, 2),
      Of("freeGasGiven", later, &D::freeGasGiven, false, true),
      Of("isZone2UnlockOfferShown", later, &D::isZone2UnlockOfferShown, false, true),
      Of("ScheduledNotifications", later, &D::ScheduledNotifications, Texts(), {{17, "Energy"}}),
      {sizeof(Saved<int>), "graphicSetting", later, -1, 1, [this] { return Data().SavedGraphicSetting(); },
       [this] { Data().SetGraphicSetting(1); }},
  };
  size_t size = 0;
  for (const Key& key : keys) size += key.size;
  ASSERT_EQ(size, sizeof(PlayerData)) << "a member of PlayerData has no row above";
  Ear* ear = (new SceneObject)->Add<Ear>();
  Tandrel::EventManager::Instance()->AddListener(ear);
  for (const Key& key : keys) {
    SaveFileManager::Delete(key.name, "CarSave");
    EXPECT_EQ(key.read(), key.defaultValue) << key.name;
    Save();
    ear->changes = 0;
    key.write();
    EXPECT_EQ(ear->changes, 1) << key.name;
    EXPECT_EQ(key.read(), key.value) << key.name;
    app.Step();
    SaveFileManager::FinishSaving();
    EXPECT_EQ(SaveFileManager::HasDirtyFiles(), key.saving == later) << key.name;
  }
  Save();
  Restart();
  for (const Key& key : keys) {
    EXPECT_TRUE(SaveFileManager::IsSet(key.name, "CarSave")) << key.name;
    EXPECT_EQ(key.read(), key.value) << key.name;
  }
  EXPECT_FALSE(SaveFileManager::GetSaveFile("CarSave").IsDirty) << "starting the game must not count as a newer save";
}

TEST_F(Record, OldSavesGetRoomForNewMissionTypes) {
  GameProgressData old;
  constexpr int newest = missionMarkerTypes - 1;
  for (ZoneProgressData* zone : {&old.zoneProgress[2], &old.globalProgress}) zone->missionProgress.resize(newest);
  EXPECT_TRUE(old.CheckAndAppendZoneProogress());
  EXPECT_FALSE(old.CheckAndAppendZoneProogress());
  for (const int zone : {-1, 2}) {
    old.MissionComplete(zone, newest);
    EXPECT_EQ(old.GetMissionProgress(zone, newest), 1);
  }
}

TEST_F(Record, OldGraphicsSettingsAreKeptIfStillValid) {
  const struct {
    std::optional<int> stored;
    int saved;
  } cases[] = {{std::nullopt, -1}, {0, 0}, {2, 2}, {3, 2}, {7, -1}, {-4, -1}};
  for (const auto& c : cases) {
    SaveFile& file = SaveFileManager::GetSaveFile("CarSave");
    for (const char* key : {"graphicSetting", "graphicSettingSchema"}) file.Delete(key);
    if (c.stored) file.Set("graphicSetting", *c.stored);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Data().SavedGraphicSetting(), c.saved);
    EXPECT_EQ(file.Get<bool>("graphicSettingWasPresent"), c.stored.has_value());
    EXPECT_EQ(file.Get<int>("graphicSettingBeforeCanonical"), c.stored.value_or(-1));
  }
}

}  // namespace
