#pragma once
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/matches/MatchType.h"

namespace engine {
class Texture;
}
class ArenaPrefab;

// What the catalogue of arenas says about the card game as a whole.
struct ArenaSettings {
  bool skipArenaScreen = false;
  bool showMatchPopup = false;  // PLAY asks for the kind of match first
  bool showCoopMode = false;
  bool isMultiplayer = false;  // matches are looked for online; without it PLAY starts none in an arena
  // Nothing is random, despite the name: trophies then depend on how far the opponent is ahead, and
  // stopTrophiesAboveArenaMax does nothing.
  bool randomTrophyGrant = false;
  bool torvinArenaScreen = false;  // the menu shows the tile of the player's arena
  bool showTrophyPass = false, showArenaLevel = false, showMainMenuSlot = false, showChests = false;
  bool showLuckyDrop = false, showQuests = false;
  // The bounds of randomTrophyGrant. Without it, an arena's own trophyWin and trophyLose count.
  int trophyWinMax = 0, trophyWinMin = 0, trophyLoseMax = 0, trophyLoseMin = 0;
  float trophyMatchMakingRange = 0;  // as a share of an arena's trophyMax
  std::string playButtonText;        // only counts while the tables of texts have no "txtPlay"
  std::string overridePlayButtonImg;
  bool showSeasons = false, showBattleHistory = false, showLeaderboard = false, showUpdateNotes = false;
  bool showCommunity = false;   // the channels in the window Community …
  bool showPromoCodes = false;  // … and the entry of the menu that opens it
  bool showAvatar = false, showEmotes = false, showDailyCheckIn = false;
  bool hidePlayButton = false, hideFreeChests = false;
  int chestAnchor = 0;  // where the chests are: 0 as the scene says, 1 top, 2 bottom, else the middle
  bool stopTrophiesAboveArenaMax = false;
};

// The arenas, and what starts a match in one (arenas/ArenaStart.cpp). It belongs to the object that all scenes of the
// card game keep (`cards/match`); what the menu shows of it is ArenaScreen.
class Arena : public Component, public ArenaSettings {
 public:
  static inline Ref<Arena> instance;

  std::vector<ArenaInfo> arenas;  // by id: that of an arena is its place here
  Ref<SceneObject> quickMatchPopupPrefab;
  Ref<ArenaPrefab> currentArena;  // the tile on the home page, whose match PLAY starts

  // Negative ids mean the first arena. If there is no arena with this id, the player moves to the best he can play in.
  const ArenaInfo& GetArenaInfo(int arenaId);
  int GetCurrentArenaLevel(int trophies) const;       // the best arena that is open with these trophies; −1: no arenas
  int GetCurrentArenaTrophy(int trophies) const;      // how many trophies open that arena
  int GetNextArenaTrophy(int trophies) const;         // how many open the next one
  int GetHighestPlayableArenaId() const;              // limited by his trophies and coins
  bool OnlyAnnounced(const ArenaInfo& arena) const {  // the last one: nobody has that many trophies
    return arena.id + 1 == int(arenas.size());
  }
  std::string OpensAt(const ArenaInfo& arena) const;  // in words: its trophies, or that it opens one day
  int GetMatchMakingRange(int arenaId) const;         // how many trophies more or less an opponent may have
  static std::shared_ptr<Texture> GetArenaIcon(int arenaId);
  static std::shared_ptr<Texture> GetArenaView(const ArenaInfo& arena);  // a small picture of its place
  const std::string& GetPlayButtonText() const { return playButtonText; }
  // Why this line-up may not play now; empty when it may. The ids are a list in JSON.
  static std::string GetBannedPlayersInRosterMsg(const MatchupList& playerRoster, const std::string& disabledIdsJson);

  void StartGame();                 // what PLAY does
  static bool NextMatchIsGuided();  // a guided match costs nothing
  static bool NextWinPays();        // only so many wins a day do
  static int Prize(int stake) { return NextWinPays() ? ArenaInfo::prizePerStake * stake : 0; }
  void StartGameWithCurrentArena();

  void OnCreate() override;
  MEMBERS(Arena, Component, quickMatchPopupPrefab, StartGame, StartGameWithCurrentArena)
};
