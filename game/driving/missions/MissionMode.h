#pragma once
#include "game/driving/missions/MissionEnd.h"

class RacingTrack;
class VKX_CarControllerV3;

// One kind of mission: its tracks, of which the mission's number switches one on, and how it is won.
class MissionMode : public Component {
 public:
  std::vector<Ref<RacingTrack>> racingTracks;
  Ref<RacingTrack> currentTrack;  // stays the last one until another is chosen

  virtual void SetTrackLevel(int level) = 0;
  bool HasTrack(int level) const;  // one with that number
  Transform* startingPoint() const;
  Transform* goalPoint() const;
  std::pair<vec3, quat> GetOnlineStartPosition(VKX_CarControllerV3* car, int index) const;
  // Judges a mission that ended for this reason: won, or else why it is lost, and how far the player came.
  virtual MissionEnd Judge(GameEndReason reason) const { return {.reason = reason}; }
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
