#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/driving/progression/quests/QuestsSystemBase.h"

// The banner that tells during play that a quest of the day is done. Several come one after the other; each hides
// itself when its clip is over.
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
