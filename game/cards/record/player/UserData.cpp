#include "game/cards/record/player/UserData.h"

#include "engine/base/Format.h"
#include "engine/base/MainThread.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/ChurnManager.h"
#include "game/cards/record/player/LeaderboardController.h"
#include "game/cards/record/player/NicknameController.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/Session.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/FirebaseLog.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/files/FileLoad.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/save/files/ObscuredDataUtils.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"
#include "services/Functions.h"

REGISTER(UserData)
REGISTER(LeaderboardController)
REGISTER(NicknameController)

using StandardModules::Utils::QvFiles::FileSerializer;

namespace {

constexpr auto recordFile = Constants::FileType::Save;
constexpr size_t trophySlots = 20;      // at least one for each arena: trophies without a slot are lost
constexpr int newPlayerGoalkeeper = 2;  // saved, but not used anywhere

bool IsJsonObject(const std::string& text) { return Json::parse(text, nullptr, false).is_object(); }

std::string GenerateGuestName() { return "Guest" + std::to_string(Random::Range(100, 1000)); }

UserDataInfo NewPlayer() {
  UserDataInfo record;
  record.nickname = GenerateGuestName();
  record.cpuGKLevel = newPlayerGoalkeeper;
  record.freemiumCurrency = UserData::newPlayerCoins;
  record.premiumCurrency = UserData::newPlayerGems;
  record.coopModeCount = StandardUI::Utils::Constants::coopGames;
  return record;
}

void AddMissing(std::vector<int>& list, const std::vector<int>& needed) {
  for (int id : needed)
    if (!Contains(list, id)) list.push_back(id);
}

// Fixes what older versions left out or stored differently.
void Repair(UserDataInfo& record) {
  record.arena = std::max(record.arena, 0);
  if (record.arenaTrophies.size() < trophySlots) record.arenaTrophies.resize(trophySlots);
  record.eventTickets = std::max(record.eventTickets, 0);
  if (record.lastGameOpenInTicks < 1) record.lastGameOpenInTicks = GameClock::UtcNowTicks();

  using namespace StandardUI::Utils::Constants;
  const std::vector<int> emotes = DEFAULT_CURRENT_EMOTES();
  if (record.currentEmotes.empty()) record.currentEmotes = emotes;
  record.currentEmotes.resize(emotes.size(), -1);
  AddMissing(record.unlockedEmotes, DEFAULT_EMOTES());
  if (record.unlockedAvatars.empty()) record.unlockedAvatars = DEFAULT_AVATARS();

  record.nickname = UserData::SanitizeNickname(record.nickname);
  Marked(record.TrophySeasonRecords, markerKey);  // adds the marker if it is missing
  if (const auto older = std::exchange(record.selectedPerks, std::nullopt))
    for (const auto& [slot, perk] : *older) record.selectedPerksNew.push_back(perk);
}

}  // namespace

// Creation

void UserData::OnCreate() {
  if (Instance && Instance != this) return Destroy(object);
  Instance = this;
  session = std::make_shared<::Session>();
  FileSave::OnCollect.Add(this, &UserData::SaveIfChanged);
  if (auto* assets = AssetManager::IfAvailable()) assets->onAssetBundlesLoaded.Add(this, &UserData::OnBundlesLoaded);
  if (!Load()) Run(RetryLoad());
}

// A file that can't be opened right now doesn't mean a new player, so keep trying.
Routine UserData::RetryLoad() {
  constexpr float retryDelay = 1;  // seconds
  do co_await RealSeconds(retryDelay);
  while (!Load());
}

bool UserData::Load() {
  const std::string text = FileLoad::LoadStringWithLegacyChecks(recordFile).value_or("");
  if (FileSerializer::FileLocks.IsFileLocked(recordFile)) return false;
  const bool isNew = !IsJsonObject(text);
  if (isNew) {
    Log("[UserData] Creating new user data");
    Files::PutAside(FileSerializer::GetFilePath(recordFile));  // parts of it may still be recovered
    userDataInfo = NewPlayer();
    Sanitize();
    if (auto* manager = QvGameManager::IfAvailable()) {
      auto stat = std::make_shared<StandardModule::PlayerStat>(
          StandardModule::EventValues{.counter = "menu", .type = "new_user"});
      manager->HoldEvent(stat, "Join Group");
    }
  } else {
    SetUserDataFromJson(text);
  }
  Initialize();
  finishedLoading = true;  // changes are only saved from now on
  ChurnManager::Init();
  Log("[UserData] Done loading: {} characters", text.size());
  OnFinishedLoading.Raise();
  if (isNew) SaveUserData(false);
  if (AssetManager::AssetBundlesReady()) OnBundlesLoaded();
  return true;
}

void UserData::OnBundlesLoaded() {
  LoadExperienceThresholds();
  if (finishedLoading) Inventory::Instance()->ReloadInventory(false);
}

// Raises the events for the loaded values. The setters correct values that are out of range.
void UserData::Initialize() {
  SetNickname(Nickname());
  SetFreemiumCurrency(FreemiumCurrency());
  SetPremiumCurrency(PremiumCurrency());
  SetExperiencePoints(ExperiencePoints());
  SetArena(Arena());
  OnTrophyChange.Raise();
  lbController = object->Get<LeaderboardController>();
  nicknameController = object->Get<NicknameController>();
  ResetOverrides();
  ResetGameOpen();
}

// Marks the first session of the day, and grants easy opponents to a player who has been away for long.
// StandardUIController::GreetPlayer saves the time of this visit.
void UserData::ResetGameOpen() {
  const DateTime now = GameClock::UtcNow(), last(userDataInfo.lastGameOpenInTicks);
  if (now.Date() <= last.Date()) return;
  session->IsFirstSessionToday = true;
  if ((now - last).ticks / TimeSpan::perHour > HoursAwayForEasyMatchups)
    userDataInfo.easyMatchupsRemaining = EasyMatchupsOnReturn;
}

void UserData::ResetOverrides() { playerAtkOverride = playerDefOverride = AIAtkOverride = AIDefOverride = 0; }

// Saving

void UserData::SaveUserData(bool) {
  if (!finishedLoading) return;
  if (!OnMainThread()) return LogWarning("SaveUserData was called off the main thread. That's strange!");
  hasUnsavedChanges = true;
}

void UserData::SaveIfChanged() {
  if (!hasUnsavedChanges) return;
  hasUnsavedChanges = false;
  auto textLater = [copy = std::make_shared<UserDataInfo>(userDataInfo)] { return ObscuredDataUtils::GetJson(*copy); };
  FileSave::Save(recordFile, std::move(textLater), FileSave::WriteIntent::BackgroundSync);
}

void UserData::OnPause(bool) { FileSave::FlushSaveQueue(); }
void UserData::OnQuit() { FileSave::FlushSaveQueue(); }
void UserData::OnDestroy() {
  SaveIfChanged();  // OnCollect no longer calls an object that is being destroyed
  FileSave::FlushSaveQueue();
}

std::string UserData::GetUserDataJson() {
  if (!Instance) throw std::runtime_error("Cannot get user data json, userDataInfo is null");
  return ObscuredDataUtils::GetJson(Instance->userDataInfo);
}

void UserData::SaveUserDataFromJson(const std::string& json, bool) {
  SaveUserDataFromJsonStorageController(json, false);
}

void UserData::SaveUserDataFromJsonStorageController(const std::string& json, bool saveEvenIfDownloadingFromCloud) {
  FileSave::Save(recordFile, json, saveEvenIfDownloadingFromCloud);
}

// Reading

void UserData::Sanitize() {
  Repair(userDataInfo);
  if (!IsBattlePassUnlocked()) PlayerPrefsHandler::Instance()->SetMaxCoopMode(StandardUI::Utils::Constants::coopGames);
  // The getters read these preferences if the save data says 0, but they may be outdated, or another player's.
  QvPrefs::SetInt("CoopModeCount", userDataInfo.coopModeCount);
  QvPrefs::SetInt("goalTarget", userDataInfo.goalTarget);
}

void UserData::SetUserDataFromJson(const std::string& json) {
  if (!Instance) return;
  if (!IsJsonObject(json)) return FirebaseLog::Error("[UserData] a text that is no record changes nothing");
  LogWarning("[UserData] Setting the record from {} characters", json.size());
  Instance->userDataInfo = ObscuredDataUtils::FromJson<UserDataInfo>(json, true);
  Instance->Sanitize();
  SendSlackNotificationIfBattlePassDisappeared();
}

void UserData::TestUserJson() {
  SetUserDataFromJson(R"({"nickname":"Tester","freemiumCurrency":5000,"premiumCurrency":500,"arenaTrophies":[70,30]})");
}

void UserData::LoadUserData(bool, bool) {
  const std::string text = FileLoad::LoadStringWithLegacyChecks(recordFile).value_or("");
  if (text.empty())
    FirebaseLog::Error("Downloaded userDataInfoString was null or empty");
  else
    SetUserDataFromJson(text);
  ChurnManager::Init();
  InvokeListeners();
}

void UserData::InvokeListeners() {
  OnPremiumChange.Raise(PremiumCurrency());
  OnFreemiumChange.Raise(FreemiumCurrency());
  OnNameChange.Raise(Nickname());
}

bool UserData::EqualsUserData(const UserDataInfo& otherInfo, std::string& message) const {
  const struct {
    const char* difference;
    int mine, other;
  } compared[] = {{"Gold was", userDataInfo.freemiumCurrency, otherInfo.freemiumCurrency},
                  {"Gems were", userDataInfo.premiumCurrency, otherInfo.premiumCurrency},
                  {"Trophies were", TotalTrophies(), TotalTrophies(otherInfo)}};
  for (const auto& [difference, mine, other] : compared)
    if (mine != other) {
      message = fmt::format("{} mismatched {}-{}", difference, mine, other);
      return false;
    }
  message = "All checked properties are equal";
  return true;
}

OrderedMap<EventID, UserSpecialEventsData>& UserData::UserSpecialEventsDataDict() {
  if (!userDataInfo.userSpecialEventsData) {
    std::string entered;  // reported, because the player may have lost the progress in these events
    for (const auto& [event, times] : userDataInfo.userSpecialEventsHistory)
      entered += fmt::format("{}_{}_", event.substr(0, 4), times);
    StandardModule::PlayerStat::Report(
        "Tutorial Complete",
        {.counter = "bug_track", .type = "events_reset", .game_mode = entered, .moves = TotalTrophies()});
    userDataInfo.userSpecialEventsData.emplace();
  }
  return Marked(*userDataInfo.userSpecialEventsData, {});
}

// Reports players without a pass to the developers, so that they notice if passes disappear.

void UserData::SendSlackNotificationIfBattlePassDisappeared() {
  if (Instance && !Instance->IsBattlePassUnlocked()) UpdateBattlePassOnFirebaseMonitoringDb();
}

void UserData::UpdateBattlePassOnFirebaseMonitoringDb() {
  if (!Instance) return;
  const Json report{{"uid", UserUID()},
                    {"nickname", Instance->Nickname()},
                    {"hasBattlePass", Instance->IsBattlePassUnlocked()},
                    {"game", Device::productName}};
  Functions::Call("api/battlePassCheck", report).Then([](const Task<Json>& answer) {
    if (!answer.Succeeded()) LogWarning("[UserData] battlePassCheck: {}", answer.Error());
  });
}
