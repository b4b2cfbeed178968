#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/shared/ui/QvModal.h"

class MatchCard;
enum class MatchType : int;

// The player on one side, with his five trucks.
struct VersusSide {
  Ref<Image> avatar;
  Ref<Text> nickname, trophies;
  std::vector<Ref<MatchCard>> cards;
};
FIELDS(VersusSide, avatar, nickname, trophies, cards)

// Covers the menu from PLAY to the match: looks for an opponent, shows him and what is at stake, and starts the match.
// During the search avatars flick past; then the opponent's trucks come in, and at last today's taste is shown on all
// trucks, so that the player can plan his first street. A tap ends the search, and shortens the rest.
class CanvasFindingOpponent : public QvModal {
 public:
  static inline Event<> OnOpponentKnown;  // both line-ups are there: the match can load its pictures

  Ref<SceneObject> canvasFindingOpponent, canvasOpponentFound;  // the two things it shows, one after the other
  Ref<Text> prizeAmount;
  Ref<Text> searchingText;  // the code of a room that waits for a friend
  Ref<SceneObject> cancelButton;
  Ref<SceneObject> hurryWords;  // say that a tap brings the match
  VersusSide player, opponent;
  Ref<SceneObject> unknownMark;  // on the avatar while the opponent is not known yet
  Ref<Image> arenaPicture;
  Ref<Text> arenaName, tip, versus;
  Ref<SceneObject> prize;                                     // hidden in matches without a stake
  float searchSeconds = 5, meetSeconds = 3, planSeconds = 4;  // looking; showing who it is; with prize and taste

  bool customGame = false;
  int64_t TotalMatchSearchTime = -1;  // milliseconds until an opponent came; −1: nobody has

  int64_t StartCheckMatchFoundTime() const { return startCheckMatchFoundTime; }  // milliseconds, in UTC
  static int64_t Now();                                                          // the same clock

  // isFinding: somebody still has to be found; otherwise the opponent is known. eventID changes nothing.
  void Initialize(MatchType matchType, bool isFinding, bool custom, int eventID = -1);
  void ContinueFrom(const CanvasFindingOpponent& earlier);  // before Initialize: the player's trucks are there already
  void Expect(const std::string& nickname, int avatar, int trophies);  // shows the friend who was invited
  void CancelMatchmaking();
  void GiveUp(const std::string& why);  // the same, and the menu says why
  void Hurry();                         // a tap anywhere

  void OnUpdate() override;
  MEMBERS(CanvasFindingOpponent, QvModal, canvasFindingOpponent, canvasOpponentFound, prizeAmount, searchingText,
          cancelButton, hurryWords, player, opponent, unknownMark, arenaPicture, arenaName, tip, versus, prize,
          searchSeconds, meetSeconds, planSeconds, CancelMatchmaking, Hurry)

 private:
  Routine FindOpponent(MatchType matchType);
  Routine CheckMatchFound(MatchType matchType);
  void StartBackupGameDueToNoMatchFound();

  bool MayHurry() const;
  void ShowPlayer(bool isFinding);
  void ShowArena(MatchType matchType);
  void ShowTip(bool together);
  Routine FlickAvatars();
  void ShowOpponent();
  void ShowTaste();

  int64_t startCheckMatchFoundTime = 0;
  int tipNumber = -1;  // −1: none was chosen yet
  bool continues = false;
  bool searching = false, hurried = false;
  double openedAt = 0;  // game time
};
