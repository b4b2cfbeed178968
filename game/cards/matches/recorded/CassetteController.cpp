#include "game/cards/matches/recorded/CassetteController.h"

#include "engine/platform/Device.h"
#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(CassetteController)

// --- Win rates

std::string UserCassetteRow::ToString() const {
  return fmt::format(
      "mode: {}, bucketKey: {}, bucketValue: {}, targetPlayerWinPercentage: {}, wavesReachedToRecord: {}", mode,
      bucketKey, bucketValue, targetPlayerWinPercentage, wavesReachedToRecord);
}

UserCassetteConfig UserCassetteConfig::Load() {
  UserCassetteConfig config;
  const TextAsset text = AssetManager::Available() ? AssetManager::Instance()->LoadUserCassetteConfig() : TextAsset();
  if (text) Guard("[CassetteController]", [&] { FromText(*text, "userCassettesConfig", config); });
  return config;
}

const UserCassetteRow* UserCassetteConfig::Find(const std::string& mode, int bucketValue) const {
  for (const UserCassetteRow& row : userCassetteRows)
    if (row.mode == mode && row.bucketValue == bucketValue) return &row;
  Log("There is no row for the mode {} and the value {}", mode, bucketValue);
  return nullptr;
}

float UserCassetteConfig::GetTargetPlayerWinPercentage(const std::string& mode, int bucketValue) const {
  const UserCassetteRow* row = Find(mode, bucketValue);
  return row ? row->targetPlayerWinPercentage : 0;
}
float UserCassetteConfig::GetWavesReachedToRecord(const std::string& mode, int bucketValue) const {
  const UserCassetteRow* row = Find(mode, bucketValue);
  return row ? float(row->wavesReachedToRecord) : 0;
}
float UserCassetteConfig::GetTargetPlayerWinPercentage(const std::string& mode) const {
  LogError("Unknown mode: {}", mode);
  return 0;
}
float UserCassetteConfig::GetWavesReachedToRecord(const std::string& mode) const {
  LogError("Unknown mode: {}", mode);
  return 0;
}

std::string UserCassetteConfig::ToString() const {
  std::string text;
  for (const UserCassetteRow& row : userCassetteRows) text += (text.empty() ? "" : "\n") + row.ToString();
  return text;
}

// --- Random numbers

CassetteController& CassetteController::Instance() {
  if (!_instance) (new SceneObject("CassetteController"))->Add<CassetteController>();
  return *_instance;
}

void CassetteController::OnCreate() {
  if (!_instance)
    _instance = this;
  else if (_instance != this)
    Destroy(object);
}

void CassetteController::OnUpdate() {
  if (initialized || !AssetManager::AssetBundlesReady()) return;
  if (Scene::Active() && Scene::Active()->name == "_preload") return;
  initialized = true;
  userCassetteConfig = UserCassetteConfig::Load();
}

std::mt19937& CassetteController::GetRandom(bool isPlayer, bool isBossWave) {
  if (!syncedRandom || !otherRandom) {
    const int64_t now = GameClock::UtcNowTicks();
    const int64_t recorded = CassettePlayer::Instance().CassetteMetadata.recording_time;
    syncedRandom.emplace(uint32_t(CassettePlayer::UseAndReady() ? recorded : now));
    otherRandom.emplace(uint32_t(now));
  }
  return !isPlayer && isBossWave ? *syncedRandom : *otherRandom;
}

// --- The cloud

std::string CassetteFirebase::Version() {
  std::string version = Device::version;
  std::replace(version.begin(), version.end(), '.', '_');
  return version;
}

void CassetteFirebase::Create() { LogError("Could not create a Cassette Finder - Game unspecified!"); }
