#pragma once
#include <vector>

// Constants that several parts of the card game share. Those that only one part needs are kept in that part.
namespace StandardUI::Utils::Constants {

// What a new player has: emotes, those within reach in a match (-1: an empty place), and faces. A further emote also
// reaches those who have played before, a further face does not. EmoteWindow only shows as many places as
// emote_collection.json has.
inline std::vector<int> DEFAULT_EMOTES() { return {0, 1, 2, 3, 4, 5}; }
inline std::vector<int> DEFAULT_CURRENT_EMOTES() { return {0, 1, 2, 3, 4, 5, -1, -1}; }
inline std::vector<int> DEFAULT_AVATARS() { return {0, 1}; }

// The path of the frame around a face; the player's rank is appended.
constexpr const char* RESOURCE_AVATAR_BORDER = "AvatarBorders/RankBorder_";
constexpr int HIGHEST_AVATAR_BORDER_RANK = 10;

// The id of the truck that a new player upgrades first, a starter: his first chest holds copies of it, and the guide
// then leads to its place in the line-up.
constexpr int firstGuidedCard = 0;
constexpr int tutorialCopies = 4;  // of it. A guide adds as many: run cards.py after a change.

constexpr int coopGames = 5, coopGamesWithPass = 10;  // games for two, a day
constexpr int mostTrophiesKept = 4000;                // when a season begins; above them the road starts again

}  // namespace StandardUI::Utils::Constants
