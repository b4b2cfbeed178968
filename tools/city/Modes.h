#pragma once
#include <map>

#include "engine/base/Json.h"
#include "game/driving/gameplay/TrackData.h"

// By kind of mission, in the order in which they are counted.
using CoursesByMode = std::map<std::string, std::vector<TrackData>>;

// The camera's flight to the grid of a course, below clips/.
std::string FlightClip(const TrackData& track);

// The scene's "GameScene": a mode object for each kind of mission, with its courses below it, all switched off.
engine::Json ModeObjects(const CoursesByMode& courses, const std::string& greatWall);
