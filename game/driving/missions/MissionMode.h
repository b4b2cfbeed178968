#pragma once
#include "game/driving/missions/MissionEnd.h"

class RacingTrack;
class VKX_CarControllerV3;

// One kind of mission. Activates the track that belongs to a mission, and decides whether the player has won.
class MissionMode : public Component {
 public:
  std::vector<Ref<RacingTrack>> racingTracks;
  Ref<RacingTrack> currentTrack;  // kept after a mission until another one is chosen or HideCurrentTrack() is called

  virtual void SetTrackLevel(int level) = 0;  // `level`: a mission's TrackId
  bool HasTrack(int level) const;             // whether there is one with that number
  Transform* startingPoint() const;
  Transform* goalPoint() const;
  std::pair<vec3, quat> GetOnlineStartPosition(VKX_CarControllerV3* car, int index) const;
  // Decides the result of a mission that ended for this reason: won, or why it is lost, and how far the player got.
  virtual MissionEnd Judge(GameEndReason reason) const { return {.reason = reason}; }
  void ResetCurrentTrack();  // also hides it
  void HideCurrentTrack();   // and forgets it, unlike ResetCurrentTrack()
  void HideAllTracks();
  void StartCountDown(int number);

  MEMBERS(MissionMode, Component, racingTracks)

 protected:
  void ChooseByNumber(int number);  // chooses at random if several tracks have that number
  void ChooseByIndex(int index);    // in `racingTracks`

 private:
  void SwitchOn(RacingTrack* track);
};
