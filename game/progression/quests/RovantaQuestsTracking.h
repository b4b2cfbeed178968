#pragma once
#include "game/Game.h"

// Tells those who study the game which quests began and which were finished.
class RovantaQuestsTracking : public Component {
 public:
  void OnCreate() override;
  MEMBERS(RovantaQuestsTracking, Component)

 private:
  void OnQuestsReset();
  void OnQuestFinished(int questId);
  static void Report(const char* type, int questId);
};
