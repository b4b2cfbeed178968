#pragma once
#include "engine/interface/Button.h"
#include "game/cards/collection/lineup/StaticRosterDisplay.h"
#include "game/cards/season/events/EventRewardRoad.h"
#include "game/cards/windows/GenericPopup.h"

class SpecialEventDisplay;

// The face of an event that the player is in: his wins and losses, his cards, and what comes next.
class SpecialEventActiveDisplay : public Component {
 public:
  Ref<EventRewardRoad> currentRewardRoad;
  Ref<Text> winCount, winWord, loseCount;
  std::vector<Ref<Image>> losses;  // a mark for each that he may have
  Tint lost, notLost;
  Ref<Button> continueButton, finishButton, retryButton;
  Ref<StaticRosterDisplay> eventRosterDisplay;
  Ref<SceneObject> unknownRosterContainer;  // instead, when the cards change with every match
  Ref<SceneObject> eventCompleteContainer;
  std::string rewardSprite, performanceSprite;  // of the theme

  void InitializeActiveSpecialEvent(SpecialEventDisplay& card);
  bool RewardWaits() const;  // it has to be claimed before anything else
  void ContinueSpecialEvent();
  void FinishButtonClick();
  void FinishEvent(bool checkRetry);
  void RetryButtonClick();
  void CloseEventDisplay();
  void AnimatorFinishEvent();  // the face has faded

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
  void Abandon() { FinishEvent(false); }
  std::string FinalRewardWords() const;

  Ref<SpecialEventDisplay> parent;
  std::optional<EventRewardInfo> finalReward;  // the card of a rarity is drawn already
};
