#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/shared/ui/QvModal.h"

class MatchCard;
enum class MatchType : int;

// One side of the screen: a player and their five trucks.
struct VersusSide {
  Ref<Image> avatar;
  Ref<Text> nickname, trophies;
  std::vector<Ref<MatchCard>> cards;
};
FIELDS(VersusSide, avatar, nickname, trophies, cards)

// The screen between PLAY and the match: looks for an opponent, shows who it is and what is at stake, and starts the
// match. Avatars flick past during the search. Then the opponent's trucks come in. Finally all trucks show the bonus
// that today's taste gives to their type, so that the player can plan the first street. A tap ends the search, or
// shortens what follows it.
class CanvasFindingOpponent : public QvModal {
 public:
  static inline Event<> OnOpponentKnown;  // both line-ups are known, so the match can load its pictures

  // Shown one after the other.
  Ref<SceneObject> canvasFindingOpponent, canvasOpponentFound;
  Ref<Text> prizeAmount;
  Ref<Text> searchingText;  // the room code, while waiting for a friend
  Ref<SceneObject> cancelButton;
  Ref<SceneObject> hurryWords;  // tell the player that a tap starts the match
  VersusSide player, opponent;
  Ref<SceneObject> unknownMark;  // on the avatar until the opponent is known
  Ref<Image> arenaPicture;
  Ref<Text> arenaName, tip, versus;
  Ref<SceneObject> prize;   // hidden in matches without a stake
  float searchSeconds = 5;  // how long to look for an opponent
  float meetSeconds = 3;    // how long to show the opponent
  float planSeconds = 4;    // how long to show the prize and today's taste

  bool customGame = false;  // against a friend, who joins with the room code
  // Milliseconds until another player joined this one; −1 = none did.
  int64_t TotalMatchSearchTime = -1;

  int64_t StartCheckMatchFoundTime() const { return startCheckMatchFoundTime; }  // UTC, in milliseconds
  static int64_t Now();                                                          // the same clock

  // `isFinding`: an opponent still has to be found. `eventID` is ignored.
  void Initialize(MatchType matchType, bool isFinding, bool custom, int eventID = -1);
  // Call before Initialize() if this screen replaces an earlier one: the player's trucks are already in place then,
  // unless that one was only open for a moment.
  void ContinueFrom(const CanvasFindingOpponent& earlier);
  void Expect(const std::string& nickname, int avatar, int trophies);  // shows the friend who was invited
  void CancelMatchmaking();
  void GiveUp(const std::string& why);  // like CancelMatchmaking(), but the menu then shows the reason
  void Hurry();                         // called by a tap anywhere

  void OnUpdate() override;
  MEMBERS(CanvasFindingOpponent, QvModal, canvasFindingOpponent, canvasOpponentFound, prizeAmount, searchingText,
          cancelButton, hurryWords, player, opponent, unknownMark, arenaPicture, arenaName, tip, versus, prize,
          searchSeconds, meetSeconds, planSeconds, CancelMatchmaking, Hurry)

 private:
  Routine FindOpponent(MatchType matchType);     // shows the opponent, who is known by now, and starts the match
  Routine CheckMatchFound(MatchType matchType);  // waits for another player; if nobody joins, the computer plays
  void StartBackupGameDueToNoMatchFound();

  bool MayHurry() const;
  void ShowPlayer(bool isFinding);
  void ShowArena(MatchType matchType);
  void ShowTip(bool coop);
  Routine FlickAvatars();
  void ShowOpponent();
  void ShowTaste();

  int64_t startCheckMatchFoundTime = 0;
  int tipNumber = -1;  // −1 = not chosen yet
  bool isContinuation = false;
  // Done: the match starts, or the search was cancelled.
  enum class Phase { Searching, ShowingOpponent, Done } phase = Phase::ShowingOpponent;
  bool hurried = false;  // the player has tapped
  double openedAt = 0;   // game time
};
