#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/shared/ui/components/LerpAndAnimate.h"

// A row of the quests screen: what is asked for, how far the player is, and either the way to play it or the reward.
class QuestListItem : public Component {
 public:
  // What content sets
  Ref<SceneObject> questItemIncomplete, questItemComplete;  // the row before and after the reward was claimed
  Ref<Image> questIconImage;
  Ref<Text> questTitleText, questTitleCompleteText, progressText;
  std::vector<Ref<Text>> rewardTexts;  // points for the race pass
  Ref<Transform> progressBar;          // its right anchor follows the progress
  Ref<SceneObject> claimButton, claimButtonParent, goButton;
  Ref<SceneObject> rewardsReadyOutline, alertBadge;  // while the reward waits
  Ref<LerpAndAnimateSpawner> racePassXP_Particle_Spawner;

  void SetQuestInfo(const std::string& title, const std::string& icon, bool questComplete, const Rewards& rewards,
                    Action<> onQuestRewardsAccepted, QuestType questType,
                    const std::vector<MissionMarkerType>& validMarkers, float progressNum, float requiredNum);
  void OnQuestRewardsAccepted();  // the claim button
  void OnGoPress();               // takes the player to where the quest can be played

  void OnUpdate() override;
  MEMBERS(QuestListItem, Component, questItemIncomplete, questItemComplete, questIconImage, questTitleText,
          questTitleCompleteText, progressText, rewardTexts, progressBar, claimButton, claimButtonParent, goButton,
          rewardsReadyOutline, alertBadge, racePassXP_Particle_Spawner, OnQuestRewardsAccepted, OnGoPress)

 private:
  void ShowState(bool rewardWaits, bool claimed);
  bool CanGo() const;

  Action<> _onQuestRewardsAccepted;
  QuestType _questType = QuestType::LogIn;
  std::vector<MissionMarkerType> _validMarkers;
};
