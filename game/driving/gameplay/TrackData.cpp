#include "game/driving/gameplay/TrackData.h"

#include "engine/assets/Content.h"
#include "game/Game.h"

const std::vector<TrackData>& TrackData::All() {
  static const std::vector<TrackData> tracks = [] {
    std::vector<TrackData> read;
    Guard("[Tracks]", [&] { FromText(Content::ReadOrThrow("city/courses.json"), "courses.json", read); });
    return read;
  }();
  return tracks;
}

const TrackData* TrackData::ByNumber(int number) {
  for (const TrackData& track : All())
    if (track.number == number) return &track;
  return nullptr;
}

quat TrackData::GridRotation() const { return FromEuler({0, startAngle, 0}); }

vec3 TrackData::GridPosition(int slot) const {
  const vec2 at = GridSlot(number, slot);
  return start + GridRotation() * vec3(at.x, 0, at.y);
}
