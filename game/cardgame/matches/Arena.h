#pragma once
#include "game/cardgame/matches/ArenaInfo.h"
#include "game/cardgame/matches/MatchType.h"

namespace engine {
class Texture;
}
class ArenaPrefab;

// What the catalogue of arenas says about the card game as a whole.
struct ArenaSettings {
  bool skipArenaScreen = false;
  bool showMatchPopup = false;  // PLAY asks for the kind of match first
  bool showCoopMode = false;
  bool isMultiplayer = false;  // matches are looked for online
  bool randomTrophyGrant = false;
  bool torvinArenaScreen = false;  // the menu's place for an arena shows one
  bool showTrophyPass = false, showArenaLevel = false, showMainMenuSlot = false, showChests = false;
  bool showLuckyDrop = false, showQuests = false;
  int trophyWinMax = 0, trophyWinMin = 0, trophyLoseMax = 0, trophyLoseMin = 0;
  float trophyMatchMakingRange = 0;  // of an arena's trophies
  std::string playButtonText, overridePlayButtonImg;
  bool showSeasons = false, showBattleHistory = false, showLeaderboard = false, showUpdateNotes = false;
  bool showCommunity = false, showAvatar = false, showEmotes = false, showPromoCodes = false, showDailyCheckIn = false;
  bool hidePlayButton = false, hideFreeChests = false;
  int chestAnchor = 0;  // where the chests are: 0 as the scene says, 1 top, 2 bottom, else the middle
  bool stopTrophiesAboveArenaMax = false;
};

// The arenas, and what starts a match in one. It stands on the object that all scenes of the card game keep
// (`cards/match`); what the menu shows of it is ArenaScreen.
class Arena : public Component, public ArenaSettings {
 public:
  static inline Ref<Arena> instance;

  std::vector<ArenaInfo> arenas;  // by id
  Ref<SceneObject> quickMatchPopupPrefab;
  Ref<ArenaPrefab> currentArena;  // the tile on the home page, whose match PLAY starts

  // Negative ids mean the first arena. For one that there is not, the player moves to the best he can play.
  const ArenaInfo& GetArenaInfo(int arenaId);
  int GetCurrentArenaLevel(int trophies) const;       // the arena that so many trophies reach; −1 without arenas
  int GetCurrentArenaTrophy(int trophies) const;      // with how many it opens
  int GetNextArenaTrophy(int trophies) const;         // with how many the next one does
  int GetHighestPlayableArenaId() const;              // also by the coins of the player
  std::string OpensAt(const ArenaInfo& arena) const;  // in words: its trophies, or that it opens one day
  int GetMatchMakingRange(int arenaId) const;         // trophies that an opponent may have more or less
  static std::shared_ptr<Texture> GetArenaIcon(int arenaId);
  const std::string& GetPlayButtonText() const { return playButtonText; }
  // Why this line-up may not play now; empty when it may. The ids are a list in JSON.
  static std::string GetBannedPlayersInRosterMsg(const MatchupList& playerRoster, const std::string& disabledIdsJson);

  void StartGame();                 // what PLAY does
  static bool NextMatchIsGuided();  // and so costs nothing
  void StartGameWithCurrentArena();

  void OnCreate() override;
  MEMBERS(Arena, Component, quickMatchPopupPrefab, currentArena, StartGame, StartGameWithCurrentArena)
};
