#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "engine/play/PlayWatch.h"
#include "game/Game.h"

class StaticRosterDisplay;

// Looks on while any script plays: the card game shows what the player has.
//   CardWatch.cpp     the menu's pages
//   WindowWatch.cpp   windows, shop and events
//   MatchWatch.cpp    from PLAY to the result
namespace CardWatch {

constexpr float atOnce = 0.6f;  // seconds of patience for what is there from the start

// Beside other words, but not as a part of a longer number.
void ExpectWithin(const std::string& what, const Ref<Text>& text, const std::string& words,
                  float patience = PlayWatch::asUsual);
void ExpectTrucks(const std::string& what, const StaticRosterDisplay& shown, const std::vector<int>& cards);

std::string NameOfPicture(const Ref<Image>& image);
std::string PictureOfAvatar(int avatar);

void LookAtWindows();
void LookAtMatches();

}  // namespace CardWatch
