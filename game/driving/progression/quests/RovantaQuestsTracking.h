#pragma once
#include "game/Game.h"

// Reports to analytics which quests began and which were finished.
class RovantaQuestsTracking : public Component {
 public:
  void OnCreate() override;
  MEMBERS(RovantaQuestsTracking, Component)

 private:
  void OnQuestsReset();
  void OnQuestFinished(int questId);
  static void Report(const char* type, int questId);
};
