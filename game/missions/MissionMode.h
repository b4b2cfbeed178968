#pragma once
#include "game/Game.h"

class RacingTrack;
class VKX_CarControllerV3;

// The tracks of one kind of mission. The mission's number switches one of them on.
class MissionMode : public Component {
 public:
  std::vector<Ref<RacingTrack>> racingTracks;
  Ref<RacingTrack> currentTrack;  // stays the last one until another is chosen

  virtual void SetTrackLevel(int level) = 0;
  Transform* startingPoint() const;
  Transform* goalPoint() const;
  std::pair<vec3, quat> GetOnlineStartPosition(VKX_CarControllerV3* car, int index) const;
  void ResetCurrentTrack();
  void HideCurrentTrack();  // for good, after a leap or a speed camera
  void HideAllTracks();
  void StartCountDown(int number);

  MEMBERS(MissionMode, Component, racingTracks)

 protected:
  void ChooseByNumber(int level);  // one of those with that number
  void ChooseByPlace(int level);   // in the list

 private:
  void SwitchOn(RacingTrack* track);
};
