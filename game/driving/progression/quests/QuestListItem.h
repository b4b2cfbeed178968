#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/shared/ui/motion/IconFlight.h"

// A row of the quests screen: what the quest asks for, its progress, and a button to play it or to claim the reward.
class QuestListItem : public Component {
 public:
  // Set by content
  Ref<SceneObject> questItemIncomplete, questItemComplete;  // before and after the reward is claimed
  Ref<Image> questIconImage;
  Ref<Text> questTitleText, questTitleCompleteText, progressText;
  std::vector<Ref<Text>> rewardTexts;  // points for the season pass
  Ref<Transform> progressBar;          // its right anchor follows the progress
  Ref<SceneObject> claimButton, claimButtonParent, goButton;
  Ref<SceneObject> rewardsReadyOutline, alertBadge;  // shown while the reward can be claimed
  Ref<LerpAndAnimateSpawner> racePassXP_Particle_Spawner;

  void SetQuestInfo(const std::string& title, const std::string& icon, bool isClaimed, const Rewards& rewards,
                    Action<> onQuestRewardsAccepted, QuestType questType,
                    const std::vector<MissionMarkerType>& validMarkers, float progressNum, float requiredNum);
  void OnQuestRewardsAccepted();  // called by the claim button
  void OnGoPress();               // takes the player to where the quest can be completed

  void OnUpdate() override;
  MEMBERS(QuestListItem, Component, questItemIncomplete, questItemComplete, questIconImage, questTitleText,
          questTitleCompleteText, progressText, rewardTexts, progressBar, claimButton, claimButtonParent, goButton,
          rewardsReadyOutline, alertBadge, racePassXP_Particle_Spawner, OnQuestRewardsAccepted, OnGoPress)

 private:
  void ShowState(bool claimable, bool claimed);
  bool CanGo() const;

  Action<> _onQuestRewardsAccepted;
  QuestType _questType = QuestType::LogIn;
  std::vector<MissionMarkerType> _validMarkers;
};
