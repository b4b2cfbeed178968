#pragma once
#include <map>

#include "engine/base/Json.h"
#include "game/driving/gameplay/TrackData.h"

// Courses by kind of mission. The order matters, because some missions choose them by index.
using CoursesByMode = std::map<std::string, std::vector<TrackData>>;

// The clip of the camera flight at the start of a course, below clips/.
std::string FlightClip(const TrackData& track);

// Returns the scene's "GameScene": an object for each kind of mission, with its courses as inactive children.
// `greatWall` is the path of the wall that GameScene activates.
engine::Json ModeObjects(const CoursesByMode& courses, const std::string& greatWall);
