#pragma once
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/matches/MatchType.h"

namespace engine {
class Texture;
}
class ArenaPrefab;

// Settings for the whole card game, from the catalogue of arenas.
struct ArenaSettings {
  bool skipArenaScreen = false;
  bool showMatchPopup = false;  // PLAY first asks for the type of match
  bool showCoopMode = false;
  bool isMultiplayer = false;  // looks for opponents online; if this is off, PLAY starts no matches in arenas
  // Not random, despite the name: trophies depend on how far the opponent is ahead, and stopTrophiesAboveArenaMax has
  // no effect.
  bool randomTrophyGrant = false;
  bool torvinArenaScreen = false;  // the menu shows the tile of the player's arena
  bool showTrophyPass = false, showArenaLevel = false, showMainMenuSlot = false, showChests = false;
  bool showLuckyDrop = false, showQuests = false;
  // The limits for randomTrophyGrant. If that is off, each arena's own trophyWin and trophyLose apply.
  int trophyWinMax = 0, trophyWinMin = 0, trophyLoseMax = 0, trophyLoseMin = 0;
  float trophyMatchMakingRange = 0;  // fraction of an arena's trophyMax
  std::string playButtonText;        // only used if there is no text for "txtPlay"
  std::string overridePlayButtonImg;
  bool showSeasons = false, showBattleHistory = false, showLeaderboard = false, showUpdateNotes = false;
  bool showCommunity = false;   // the Community window lists channels
  bool showPromoCodes = false;  // the menu has an entry for the Community window
  bool showAvatar = false, showEmotes = false, showDailyCheckIn = false;
  bool hidePlayButton = false, hideFreeChests = false;
  int chestAnchor = 0;  // where the chests are: 0 as in the scene, 1 top, 2 bottom, otherwise the middle
  bool stopTrophiesAboveArenaMax = false;
};

// Keeps the arenas, and starts matches in them (arenas/ArenaStart.cpp). An arena opens at a number of trophies, and
// decides what a match costs and pays. The object of this class stays in all scenes of the card game (`cards/match`).
// ArenaScreen shows the arenas in the menu.
class Arena : public Component, public ArenaSettings {
 public:
  static inline Ref<Arena> instance;

  std::vector<ArenaInfo> arenas;  // the id of an arena is its index here
  Ref<SceneObject> quickMatchPopupPrefab;
  Ref<ArenaPrefab> currentArena;  // the tile on the home page; PLAY starts a match in this arena

  // A negative id means the first arena. If there is no arena with this id, the player moves to the best one that they
  // can play in.
  const ArenaInfo& GetArenaInfo(int arenaId);
  int GetCurrentArenaLevel(int trophies) const;      // the best arena that is open with these trophies; −1: no arenas
  int GetCurrentArenaTrophy(int trophies) const;     // the trophies that this arena requires
  int GetNextArenaTrophy(int trophies) const;        // the trophies that the next arena requires
  int GetHighestPlayableArenaId() const;             // limited by the player's trophies and coins
  bool IsComingSoon(const ArenaInfo& arena) const {  // the last arena: nobody has that many trophies
    return arena.id + 1 == int(arenas.size());
  }
  std::string OpensAt(const ArenaInfo& arena) const;  // as text: the number of trophies, or that it opens one day
  int GetMatchMakingRange(int arenaId) const;         // how many trophies more or less an opponent may have
  static std::shared_ptr<Texture> GetArenaIcon(int arenaId);
  static std::shared_ptr<Texture> GetArenaView(const ArenaInfo& arena);  // a small picture of the location
  const std::string& GetPlayButtonText() const { return playButtonText; }
  // Why this line-up can't be used at the moment; empty if it can. The ids are a JSON list.
  static std::string GetBannedPlayersInRosterMsg(const MatchupList& playerRoster, const std::string& disabledIdsJson);

  void StartGame();                 // called by PLAY
  static bool NextMatchIsGuided();  // a guided match costs nothing
  static bool NextWinPays();        // the number of paid wins per day is limited
  static int Prize(int stake) { return NextWinPays() ? ArenaInfo::prizePerStake * stake : 0; }
  void StartGameWithCurrentArena();  // without asking for the type of match

  void OnCreate() override;
  MEMBERS(Arena, Component, quickMatchPopupPrefab, StartGame, StartGameWithCurrentArena)
};
