#pragma once
#include "game/tutorial/GuidedMission.h"

class VKX_AICarController;

// What the three forms of the very first drive have in common: how the map leads to it, and the wait before it, in
// which nothing can be pressed and other cars stand still.
class FirstDrive : public GuidedMission {
 public:
  std::vector<Ref<VKX_AICarController>> cops;

  void StartTutorial() override;
  void OnMissionMapOpened() override;
  void OnMissionSelected() override;
  void OnMissionComplete() override;
  void Reset() override;
  MEMBERS(FirstDrive, GuidedMission)

 protected:
  enum { none, selectMissionType, acceptMission };  // with these all forms begin
  virtual void SetStage(int stage) = 0;             // of the form's own
  virtual void Tell(const std::string& words, bool shown) { UpdateText(words, shown); }
  void HoldCar(VKX_CarControllerV3& car);
  void GiveCar(bool steering);
};
