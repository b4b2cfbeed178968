#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"

// Shows a banner when a quest of the day is complete, one after the other if there are several. The banner hides itself
// at the end of its animation.
class QuestCompleteNotification : public Component {
 public:
  Ref<SceneObject> rootNotificationObject;
  Ref<Text> questTitle;
  Ref<Image> questIcon;

  void OnStart() override;
  MEMBERS(QuestCompleteNotification, Component, rootNotificationObject, questTitle, questIcon)

 private:
  void OnQuestFinished(int questId);
  Routine ShowBanner(std::shared_ptr<const QuestDataBase> quest);
};
