/*
 * Finds a track by its number in a list read once from city/tracks.json, and works out where each
 * car of the starting grid stands.
 */
#include "game/gameplay/TrackData.h"

#include "engine/assets/Content.h"

const TrackData* TrackData::Numbered(int number) {
  static const std::vector<TrackData> tracks = [] {
    std::vector<TrackData> read;
    Guard("[Tracks]", [&] { FromText(Content::Need("city/tracks.json"), "tracks.json", read); });
    return read;
  }();
  for (const TrackData& track : tracks)
    if (track.number == number) return &track;
  return nullptr;
}

vec3 TrackData::GridPlace(int slot) const {
  const quat turn = GridRotation();
  // Integer division makes the row: slot 3 gives (3, 0, -6), the second row, and slot 0 gives (-3,
  // 0, 0). The offset is turned with the grid before it is added to the start.
  return start + turn * vec3(slot % 2 ? 3 : -3, 0, -6 * float(slot / 2));
}
