#pragma once
#include <queue>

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
  Ref<SceneObject> waitsFor;  // another notice that uses the same place

  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(QuestCompleteNotification, Component, rootNotificationObject, questTitle, questIcon, waitsFor)

 private:
  void OnQuestFinished(int questId);
  std::queue<std::shared_ptr<const QuestDataBase>> questsToNotifyQueue;  // the announced quest stays in front
  bool telling = false;
  double since = 0;  // game time at which it appeared
};
