#pragma once
#include <vector>

// Constants shared by several parts of the card game. A constant that only one part needs belongs in that part.
namespace StandardUI::Utils::Constants {

// What a new player starts with: emotes, the emote slots for matches (-1: an empty slot), and avatars. An emote added
// here is also given to existing players, an avatar is not. EmoteWindow shows only as many slots as
// emote_collection.json has.
inline std::vector<int> DEFAULT_EMOTES() { return {0, 1, 2, 3, 4, 5}; }
inline std::vector<int> DEFAULT_CURRENT_EMOTES() { return {0, 1, 2, 3, 4, 5, -1, -1}; }
inline std::vector<int> DEFAULT_AVATARS() { return {0, 1}; }

// Path of the avatar frames; the player's rank is appended.
constexpr const char* RESOURCE_AVATAR_BORDER = "AvatarBorders/RankBorder_";
constexpr int HIGHEST_AVATAR_BORDER_RANK = 10;

// Id of the starter truck that a new player upgrades first. The first chest holds copies of it, and the guide then
// points to its slot in the line-up.
constexpr int firstGuidedCard = 0;
constexpr int tutorialCopies = 4;  // how many copies; the guide GuideFirstChest gives as many

constexpr int coopGames = 5, coopGamesWithPass = 10;  // co-op matches per day
// The most trophies that a player keeps when a season starts. Trophy road rewards above it can be earned again.
constexpr int maxTrophiesKept = 4000;

}  // namespace StandardUI::Utils::Constants
