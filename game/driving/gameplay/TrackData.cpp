#include "game/driving/gameplay/TrackData.h"

#include "engine/assets/Content.h"
#include "game/Game.h"

const TrackData* TrackData::Numbered(int number) {
  static const std::vector<TrackData> tracks = [] {
    std::vector<TrackData> read;
    Guard("[Tracks]", [&] { FromText(Content::Need("city/courses.json"), "courses.json", read); });
    return read;
  }();
  for (const TrackData& track : tracks)
    if (track.number == number) return &track;
  return nullptr;
}

quat TrackData::GridRotation() const { return FromEuler({0, startAngle, 0}); }

vec3 TrackData::GridPlace(int slot) const {
  const quat turn = GridRotation();
  return start + turn * vec3(slot % 2 ? 3 : -3, 0, -6 * float(slot / 2));
}
