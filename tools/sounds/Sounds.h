#pragma once
#include <fmt/format.h>

#include <filesystem>

#include "tools/sounds/Track.h"

// Writes a recording to the game's sounds, under this name.
using Save = std::function<void(const std::string& name, const engine::Recording& recording)>;

// Makes the loops of all engines, and writes the templates that play them.
void MakeEngines(const Save& save, const std::filesystem::path& tables, const std::filesystem::path& templates);
void MakeCarNoises(const Save& save);                                     // tyres, wind, crashes, gears, nitro, horn
void MakeSignals(const Save& save, const std::filesystem::path& tables);  // buttons, countdown, rewards, chests, emotes
void MakeThings(const Save& save);  // objects that cars knock over, and the speed camera
void MakeMatch(const Save& save);   // trucks, guests and applause of the card game
void MakeMusic(const Save& save, const std::filesystem::path& tables);
void MakePlaces(const Save& save);  // streets, surf, a crowd
