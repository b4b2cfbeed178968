#include "game/driving/player/GameProgressData.h"

#include "game/shared/core/GameClock.h"

namespace {

template <class List>
auto* Slot(List& list, int index) {
  return index >= 0 && index < int(list.size()) ? &list[index] : nullptr;
}

}  // namespace

DateTime GameProgressData::GetNowTime() { return GameClock::UtcNow(); }

const ZoneProgressData* GameProgressData::Zone(int zoneId) const {
  return zoneId == -1 ? &globalProgress : Slot(zoneProgress, zoneId);
}

bool GameProgressData::CheckAndAppendZoneProogress() {
  bool changed = int(zoneProgress.size()) < MissionDataManager::MaxZoneCount;
  if (changed) zoneProgress.resize(MissionDataManager::MaxZoneCount);
  const auto makeRoom = [&](ZoneProgressData& zone) {
    if (int(zone.missionProgress.size()) >= missionMarkerTypes) return;
    zone.missionProgress.resize(missionMarkerTypes);
    changed = true;
  };
  std::ranges::for_each(zoneProgress, makeRoom);
  makeRoom(globalProgress);
  return changed;
}

int GameProgressData::GetMissionProgress(int zoneId, int missionId) const {
  const ZoneProgressData* zone = Zone(zoneId);
  const int* count = zone ? Slot(zone->missionProgress, missionId) : nullptr;
  return count ? *count : 0;
}

void GameProgressData::MissionComplete(int zoneId, int missionId) {
  ZoneProgressData* zone = Zone(zoneId);
  if (int* count = zone ? Slot(zone->missionProgress, missionId) : nullptr) ++*count;
}

void GameProgressData::SetMissionAttemptedTimestamp(int zoneId, int missionId) {
  ZoneProgressData* zone = Zone(zoneId);
  if (!zone || !Slot(zone->missionProgress, missionId)) return;
  zone->missionLastAttemptTime.resize(zone->missionProgress.size());
  zone->missionLastAttemptTime[missionId] = GetNowTime();
}

DateTime GameProgressData::GetMissionLastAttemptedTimestamp(int zoneId, int missionId) const {
  const ZoneProgressData* zone = Zone(zoneId);
  const DateTime* time = zone ? Slot(zone->missionLastAttemptTime, missionId) : nullptr;
  return time ? *time : DateTime();
}

void GameProgressData::ResetMissionProgress(int zoneId, int missionId) {
  ZoneProgressData* zone = Zone(zoneId);
  if (!zone) return;
  if (int* count = Slot(zone->missionProgress, missionId)) *count = 0;
  if (DateTime* time = Slot(zone->missionLastAttemptTime, missionId)) *time = DateTime();
}

// Save data contains these keys, so they must not change.
std::string GameProgressData::GetPityKey(MissionMarkerType markerType, int missionNumber) {
  const std::string_view name = NameOf(markerType);
  return fmt::format("{}_{}", name.empty() ? std::to_string(int(markerType)) : std::string(name), missionNumber);
}

int GameProgressData::GetConsecutiveFailCount(int zoneId, MissionMarkerType markerType, int missionNumber) const {
  const ZoneProgressData* zone = Zone(zoneId);
  return zone ? LookupOr(zone->consecutiveFailCount, GetPityKey(markerType, missionNumber), 0) : 0;
}

void GameProgressData::IncrementFailCount(int zoneId, MissionMarkerType markerType, int missionNumber) {
  if (ZoneProgressData* zone = Zone(zoneId)) ++zone->consecutiveFailCount[GetPityKey(markerType, missionNumber)];
}

void GameProgressData::ResetFailCount(int zoneId, MissionMarkerType markerType, int missionNumber) {
  ZoneProgressData* zone = Zone(zoneId);
  if (!zone) return;
  auto found = zone->consecutiveFailCount.find(GetPityKey(markerType, missionNumber));
  if (found != zone->consecutiveFailCount.end()) found.value() = 0;
}
