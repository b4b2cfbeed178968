#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/play/PlayWatch.h"
#include "game/Game.h"

class StaticRosterDisplay;

// Checks during play scripts that the card game shows what the player has.
//   CardWatch.cpp     the menu's pages
//   WindowWatch.cpp   windows, shop and events
//   MatchWatch.cpp    from PLAY to the result
namespace CardWatch {

constexpr float atOnce = 0.6f;  // seconds of patience for things that should be right from the start

// Expects these words within a longer text, but not as part of a longer number.
void ExpectWithin(const std::string& what, const Ref<Text>& text, const std::string& words,
                  float patience = PlayWatch::defaultPatience);
void ExpectTrucks(const std::string& what, const StaticRosterDisplay& shown, const std::vector<int>& cards);

std::string NameOfPicture(const Ref<Image>& image);
std::string PictureOfAvatar(int avatar);

void CheckWindows();
void CheckMatches();

}  // namespace CardWatch
