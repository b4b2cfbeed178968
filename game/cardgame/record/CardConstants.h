#pragma once
#include <vector>

// What several parts of the card game have to agree on. What only one of them needs stands there.
namespace StandardUI::Utils::Constants {

// What a new player has: emotes, those within reach in a match (-1: an empty place), and faces.
inline std::vector<int> DEFAULT_EMOTES() { return {0, 1, 2, 3, 4, 5}; }
inline std::vector<int> DEFAULT_CURRENT_EMOTES() { return {0, 1, 2, 3, 4, 5, -1, -1}; }
inline std::vector<int> DEFAULT_AVATARS() { return {0, 1}; }

// The frame around a face, followed by the player's rank.
constexpr const char* RESOURCE_AVATAR_BORDER = "AvatarBorders/RankBorder_";
constexpr int HIGHEST_AVATAR_BORDER_RANK = 10;

}  // namespace StandardUI::Utils::Constants
