#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Theme.h"
#include "engine/play/PlayWatch.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"

// Helpers for GarageWatch.cpp and MenuWatch.cpp.

// How many stars or pips of a row are filled. Empty ones have the colour "track".
inline int CountLit(const std::vector<Ref<Image>>& marks) {
  return int(std::ranges::count_if(
      marks, [](const Ref<Image>& mark) { return mark && Colour(mark->colour) != Theme::ColourNamed("track"); }));
}

inline std::string LastWord(const std::string& words) { return words.substr(words.rfind(' ') + 1); }

// During the tutorial, many things are shown or hidden on purpose, so these checks only begin afterwards.
inline bool IsTutorialOver() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  return player && player->userData && CanvasManager::Available() && GameplayManager::Available() &&
         GameplayManager::IsTutorialShown();  // the player has completed it
}

inline bool IsInGarage() {
  return GameplayManager::IsIn(GameState::IN_GARAGE) && IsShown(CanvasManager::Instance()->garageUI);
}
