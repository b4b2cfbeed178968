#pragma once
#include "engine/base/Json.h"
#include "game/gameplay/TrackData.h"

// The scene's "GameScene": a mode object for each kind of mission, with its courses below it, all switched off.
engine::Json ModeObjects(const std::vector<TrackData>& races, const std::string& greatWall);
