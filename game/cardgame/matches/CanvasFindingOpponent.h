#pragma once
#include "engine/interface/Text.h"
#include "game/ui/windows/QvModal.h"

enum class MatchType : int;

// Covers the menu from PLAY to the match: looks for somebody, shows who it is and what is at stake, and begins.
class CanvasFindingOpponent : public QvModal {
 public:
  Ref<SceneObject> canvasFindingOpponent, canvasOpponentFound;  // the two things it shows, one after the other
  Ref<Text> prizeAmount;
  Ref<Text> searchingText;  // the code of a room that waits for a friend
  Ref<SceneObject> cancelButton;
  bool customGame = false;
  int64_t TotalMatchSearchTime = -1;  // milliseconds until the other one came; -1: nobody has

  int64_t StartCheckMatchFoundTime() const { return startCheckMatchFoundTime; }  // milliseconds since 1970, in UTC

  // isFinding: somebody still has to be found; otherwise the opponent is known.
  void Initialize(MatchType matchType, bool isFinding, bool custom, int eventID = -1);
  void CancelMatchmaking();

  void OnUpdate() override;
  MEMBERS(CanvasFindingOpponent, QvModal, canvasFindingOpponent, canvasOpponentFound, prizeAmount, searchingText,
          cancelButton, CancelMatchmaking)

 private:
  int64_t startCheckMatchFoundTime = 0;
};
