#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"

// Shows a banner when a quest of the day is complete. Several banners are shown one after the other. Each hides itself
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
  Routine Tell(std::shared_ptr<const QuestDataBase> quest);
};
