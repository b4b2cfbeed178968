#pragma once
#include "engine/interface/Text.h"
#include "game/driving/player/missions/MissionData.h"

// Shows what a mission costs: gas, coins, diamonds, an event attempt (here also called admission), or nothing.
class EntryPanel : public Component {
 public:
  Ref<SceneObject> coinEntryObj, diamondEntryObj, gasEntryObj, freeEntryObj, eventAdmissionEntryObj;
  Ref<Text> coinAmount, diamondAmount, gasAmount, eventAdmissionEntryText, entryText;
  Colour noEventAdmissionsTextColor{1, 0, 0, 1};
  bool showEventAdmissionsEntryIfNoneLeft = false;

  void SetEntry(const SharedMission& mission);
  void UpdatePanel();
  void OnUpdate() override;
  MEMBERS(EntryPanel, Component, coinEntryObj, diamondEntryObj, gasEntryObj, freeEntryObj, eventAdmissionEntryObj,
          coinAmount, diamondAmount, gasAmount, eventAdmissionEntryText, entryText, noEventAdmissionsTextColor,
          showEventAdmissionsEntryIfNoneLeft)

 private:
  SharedMission missionData;
  bool hasFreeEntryFee = false;  // the first attempt of each day is free
};
