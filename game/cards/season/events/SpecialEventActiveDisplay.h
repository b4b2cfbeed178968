#pragma once
#include "engine/interface/Button.h"
#include "game/cards/collection/lineup/StaticRosterDisplay.h"
#include "game/cards/season/events/EventRewardRoad.h"
#include "game/cards/windows/GenericPopup.h"

class SpecialEventDisplay;

// The part of an event card for players who have entered: results, line-up, rewards and the next step.
class SpecialEventActiveDisplay : public Component {
 public:
  Ref<EventRewardRoad> currentRewardRoad;
  Ref<Text> winCount, winWord, loseCount;
  std::vector<Ref<Image>> losses;  // one mark for each loss that the event allows
  Tint lost, notLost;
  Ref<Button> continueButton, finishButton, retryButton;
  Ref<StaticRosterDisplay> eventRosterDisplay;
  Ref<SceneObject> unknownRosterContainer;  // shown instead if the cards change with every match
  Ref<SceneObject> eventCompleteContainer;
  std::string rewardSprite, performanceSprite;  // icons of the theme

  void InitializeActiveSpecialEvent(SpecialEventDisplay& card);
  bool HasClaimableReward() const;  // the player must claim it before they can go on
  void ContinueSpecialEvent();
  void FinishButtonClick();
  void FinishEvent(bool checkRetry);  // `checkRetry`: may offer a retry first
  void RetryButtonClick();
  void CloseEventDisplay();    // ends the event, and fades out
  void AnimatorFinishEvent();  // called after that

  void OnEnable() override;
  MEMBERS(SpecialEventActiveDisplay, Component, currentRewardRoad, winCount, winWord, loseCount, losses, lost, notLost,
          continueButton, finishButton, retryButton, eventRosterDisplay, unknownRosterContainer, eventCompleteContainer,
          rewardSprite, performanceSprite, ContinueSpecialEvent, FinishButtonClick, RetryButtonClick)

 private:
  void Show();
  void SetEventRoster();
  void UpdateEventPerformanceText();
  void SpecialEventDataChanged(EventID eventID);
  void AskRetry(Action<> cancelCallback, const std::string& cancelButtonText);
  void RetryEvent();
  void ShowWinPopUp();
  void ClaimFinalReward();
  void Abandon() { FinishEvent(/*checkRetry*/ false); }
  std::string FinalRewardText() const;

  Ref<SpecialEventDisplay> parent;
  std::optional<EventRewardInfo> finalReward;  // if it is a random card, that card has already been drawn
};
