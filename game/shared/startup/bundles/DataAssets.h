#pragma once
#include "engine/draw/Texture.h"
#include "game/shared/startup/bundles/RemoteAssetBundle.h"

namespace StandardModule {

using TextAsset = std::optional<std::string>;
using Sprite = std::shared_ptr<Texture>;  // null if missing

// Loads tables, texts, pictures and templates from the content bundles of both games. Those that the games can't do
// without also come with the build, and are taken from there if their bundle is missing.
class DataAssets {
 public:
  virtual ~DataAssets() = default;
  virtual TextAsset LoadTextAsset(BundleType type, const std::string& asset, bool isRequired = false,
                                  const std::string& fallbackPath = {}) = 0;
  virtual Sprite LoadSprite(BundleType type, const std::string& asset, bool isRequired = false,
                            const std::string& fallbackPath = {}) = 0;
  virtual SceneObject* LoadObjectTemplate(BundleType type, const std::string& asset, bool isRequired = false,
                                          const std::string& fallbackPath = {}) = 0;

  TextAsset LoadPlayerData() { return Required("players"); }
  TextAsset LoadInventoryData() { return Required("inventory"); }
  TextAsset LoadInventoryUpgradeData() { return Required("inventoryUpgrade"); }
  TextAsset LoadChestData() { return Required("chestsNew"); }
  TextAsset LoadArenaData() { return Required("arena"); }
  TextAsset LoadQuestData() { return Required("quests"); }
  TextAsset LoadQuestManagerData() { return Required("questManager"); }
  TextAsset LoadDailyDealData() { return Required("dailyDeals"); }
  TextAsset LoadTrophyRewardData() { return Required("trophyRewards"); }
  TextAsset LoadCurrencyXcData() { return Required("currencyExchange"); }

  TextAsset LoadDailyDealLowCoinData() { return Data("dailyDealsLow"); }
  TextAsset LoadExpData() { return Data("experience"); }
  TextAsset LoadTrophyMatchmakingData() { return Data("trophyMatchmaking"); }
  TextAsset LoadTrophyMatchmakingLoadout() { return Data("trophyMatchmaking_Loadout"); }
  TextAsset LoadTrophyMatchmakingLoadoutCoop() { return Data("trophyMatchmaking_Loadout_Coop"); }
  TextAsset LoadDailyCheckInData() { return Data("DailyCheckInRewards"); }
  TextAsset LoadMenuCanvasContent() { return Data("MenuCanvasContent"); }
  TextAsset LoadRarityData() { return Data("Rarity"); }
  TextAsset LoadRecommendedDeckData() { return Data("RecommendedDeckData"); }
  TextAsset LoadChurnData() { return Data("ChurnData"); }
  TextAsset LoadPoolData() { return Data("cardPools"); }
  TextAsset LoadSeasonData() { return Data("seasonData"); }
  TextAsset LoadIapData();  // falls back to the one in the build without a warning

  TextAsset LoadBattlePassRewardData(int season) { return Text(BundleType::BattlePass, "BattlePass_", season); }
  Sprite LoadBattlePassBanner(int season) { return Picture(BundleType::BattlePass, "BattlePassBanner_", season); }
  SceneObject* LoadCustomPopup(const std::string& popup) { return LoadObjectTemplate(BundleType::Popups, popup); }
  TextAsset LoadCustomPopupData() { return LoadTextAsset(BundleType::Popups, "CustomPopupData"); }

  TextAsset LoadPointEventData() { return LoadTextAsset(BundleType::PointEvent, "PointEventData"); }
  TextAsset LoadPointEventRewards(int eventId) { return Text(BundleType::PointEvent, "PointEventRewards_", eventId); }
  SceneObject* LoadPointEventButtonPrefab(int graphic) {
    return LoadObjectTemplate(BundleType::PointEvent, "EventButtonPrefab_" + std::to_string(graphic));
  }
  SceneObject* LoadPointEventCollectParticle(int graphic) {
    return LoadObjectTemplate(BundleType::PointEvent, "EventCollectParticlePrefab_" + std::to_string(graphic));
  }
  Sprite LoadPointEventSpriteAsset(int graphic) {
    return Picture(BundleType::PointEvent, "EventSpriteAsset_", graphic);
  }
  Sprite LoadPointEventBanner(int graphic) { return Picture(BundleType::PointEvent, "EventBanner_", graphic); }
  Sprite LoadPointEventIcon(int graphic) { return Picture(BundleType::PointEvent, "EventIcon_", graphic); }

  TextAsset LoadSpecialEventsData() { return LoadTextAsset(BundleType::SpecialEvent, "SpecialEventsData"); }
  TextAsset LoadSpecialEventRewardsData() { return LoadTextAsset(BundleType::SpecialEvent, "SpecialEventRewards"); }
  Sprite LoadSpecialEventImage(int graphic) { return Picture(BundleType::SpecialEvent, "EventImage_", graphic); }
  // `suffix` is the event's name, followed by its number if it has one: "_MergeBonus_12".
  TextAsset LoadSpecialEventLoadout(int typeEventID, const std::string& suffix);

  TextAsset LoadTutorialTextAsset(const std::string& asset) { return LoadTextAsset(BundleType::Tutorial, asset); }
  TextAsset LoadTutorialDB(const std::string& asset, bool isRequired, const std::string& fallbackPath) {
    return LoadTextAsset(BundleType::Tutorial, asset, isRequired, fallbackPath);
  }
  TextAsset LoadTutorialList();

  TextAsset LoadEmoteDB(bool isRequired, const std::string& fallbackPath) {
    return LoadTextAsset(BundleType::Databases, "EmoteDB", isRequired, fallbackPath);
  }
  TextAsset LoadAvatarDB(bool isRequired, const std::string& fallbackPath) {
    return LoadTextAsset(BundleType::Databases, "AvatarDB", isRequired, fallbackPath);
  }
  TextAsset LoadUpdateNotesDB(bool isRequired, const std::string& fallbackPath) {
    return LoadTextAsset(BundleType::Databases, "UpdateNotesDB", isRequired, fallbackPath);
  }
  Sprite LoadSaleBanner(const std::string& banner) { return LoadSprite(BundleType::SaleBanners, banner); }
  SceneObject* LoadSalePrefab(const std::string& name) { return LoadObjectTemplate(BundleType::SaleBanners, name); }
  TextAsset LoadUserCassetteConfig() { return LoadTextAsset(BundleType::CassetteData, "userCassettesConfig"); }
  TextAsset LoadLocalizationSettings(bool isRequired = false, const std::string& fallbackPath = {}) {
    return LoadTextAsset(BundleType::Localization, "LocalizationSettings", isRequired, fallbackPath);
  }
  TextAsset LoadLocalizationXML(const std::string& name) { return LoadTextAsset(BundleType::Localization, name); }

  // Nothing calls these so far, and no bundle contains them.
  TextAsset LoadExpMods() { return Data("expMods"); }
  TextAsset LoadSaleData() { return Data("sales"); }
  TextAsset LoadTrophyMatchmakingCardLevel() { return Data("trophyMatchmaking_CardLevel"); }
  TextAsset LoadPVPBossInfo() { return Data("PVPBossInfo"); }
  TextAsset LoadPVPStreaks() { return Data("PVP_Streaks"); }
  TextAsset LoadCinemaData() { return Data("adCinema"); }
  TextAsset LoadCoopWaveData(int version) { return Data("CoopWaveData" + Version(version)); }
  TextAsset LoadPVPWaveData(int version) { return Data("PVPWaveData" + Version(version)); }
  TextAsset LoadEventCreepData() { return LoadTextAsset(BundleType::PointEvent, "EventCreepData"); }
  TextAsset LoadDraftBossInfo() { return LoadTextAsset(BundleType::SpecialEvent, "DraftBossInfo"); }
  TextAsset LoadDraftEventPairs() { return LoadTextAsset(BundleType::SpecialEvent, "DraftingEventPairs"); }
  TextAsset LoadMergeBonusData() { return LoadTextAsset(BundleType::SpecialEvent, "MergeBonusEventData"); }
  TextAsset LoadTrapMatchData() { return LoadTextAsset(BundleType::SpecialEvent, "TrapMatchEventData"); }
  TextAsset LoadMoveTowersData() { return LoadTextAsset(BundleType::SpecialEvent, "MoveTowersEventData"); }
  SceneObject* LoadMenuTutorialController() { return LoadObjectTemplate(BundleType::Tutorial, "MenuTutorial"); }
  TextAsset LoadCassetteDB() { return LoadTextAsset(BundleType::CassetteData, "CassetteDB"); }
  TextAsset LoadCassetteTape() { return LoadTextAsset(BundleType::CassetteData, "CassetteTapes"); }

 private:
  TextAsset Data(const std::string& asset) { return LoadTextAsset(BundleType::Data, asset); }
  // The file is in content/resources/Data, which is part of both the bundle and the build.
  TextAsset Required(const std::string& asset) { return LoadTextAsset(BundleType::Data, asset, true, "Data/" + asset); }
  TextAsset Text(BundleType type, const char* start, int number) {
    return LoadTextAsset(type, start + std::to_string(number));
  }
  Sprite Picture(BundleType type, const char* start, int number) {
    return LoadSprite(type, start + std::to_string(number));
  }
  static std::string Version(int version) { return version < 0 ? "" : std::to_string(version); }
};

}  // namespace StandardModule

using StandardModule::Sprite;
using StandardModule::TextAsset;
