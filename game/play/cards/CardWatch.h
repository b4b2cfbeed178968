#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class StaticRosterDisplay;
struct PlayerInfoStatic;

// Looks on while any script plays, several times a second: the card game shows what the player has. What is wrong has
// to stay so for a while, since pages slide in and numbers count up.
//   CardWatch.cpp: the menu's pages     WindowWatch.cpp: windows, shop and events     MatchWatch.cpp: from PLAY to the
//   result
namespace CardWatch {

constexpr float usual = 2.5f,
                atOnce = 0.6f;  // seconds of patience: for what moves, and for what is there from the start

void Expect(const std::string& what, const std::string& shown, const std::string& right, float patience = usual);
void Expect(const std::string& what, bool shown, bool right, float patience = usual);
void Expect(const std::string& what, int shown, int right, float patience = usual);
void ExpectWithin(const std::string& what, const Ref<Text>& text, const std::string& words, float patience = usual);
void ExpectTrucks(const std::string& what, const StaticRosterDisplay& shown, const std::vector<int>& cards);

template <class Part>
bool IsShown(const Ref<Part>& part) {
  return part && part->Active();
}
std::string NameOfPicture(const Ref<Image>& image);
std::string PictureOfCard(const PlayerInfoStatic& card);
std::string PictureOfAvatar(int avatar);

void LookAtWindows();
void LookAtMatches();

}  // namespace CardWatch
