#pragma once
#include "engine/motion/Curve.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/SoundClip.h"

namespace engine {

enum class SoundGroup {
  World,  // what happens in a scene: engines, tyres, crashes. One switch silences them all
  Own     // the code that plays it decides whether it is heard
};

// Something that can be heard, where its object is. Without a sound device everything lasts as long as it would.
class SoundSource : public Component {
 public:
  std::shared_ptr<SoundClip> clip;  // another one is heard from the next Play() on
  bool loop = false;                // switched on while it plays, it counts from the next Play() on
  bool mute = false;
  bool playOnStart = false;  // whenever it is switched on
  bool everywhere = false;   // equally loud wherever the listener is
  SoundGroup group = SoundGroup::World;
  float volume = 1, pitch = 1;
  float highPass = 0, resonance = 1;  // hertz, read when it begins to play: what is lower is left out; 0: nothing
  float near = 1, far = 500;          // metres: full volume up to the first, nothing beyond the second
  Curve falloff;                      // share of the volume on the way between them, from 0 to 1; else it falls evenly
  bool whilePaused = false;           // goes on while the game's clock stands still
  int priority = 128;  // 0 to 256: when the device has no voice left, the highest number gives up its own

  void Play();  // from the start
  void Stop();
  void Pause() { paused = playing; }
  void UnPause() { paused = false; }
  // Beside what plays. It ends early when this component is destroyed.
  void PlayOnce(const std::shared_ptr<SoundClip>& other, float volumeScale = 1);
  bool Playing() const { return playing && !paused && clip; }
  float At() const { return at; }       // seconds into the clip
  float ShareAt(float distance) const;  // of the volume that is left there, by its own curve
  inline bool Silent() const;

  void OnEnable() override {
    if (playOnStart) Play();
  }
  void OnDisable() override { Stop(); }
  MEMBERS(SoundSource, Component, clip, loop, mute, playOnStart, everywhere, group, volume, pitch, highPass, resonance,
          near, far, falloff, whilePaused, priority, Play, Stop, Pause, UnPause)

 private:
  friend struct SoundDevice;
  bool playing = false, paused = false;
  float at = 0;
  uint32_t voice = 0;                 // on the device
  std::shared_ptr<SoundClip> voiced;  // what it reads, which the device can drop only afterwards
};

// What is set for all sound. The listener is the main camera.
struct Sound {
  static inline float volume = 1;
  static inline bool worldMuted = false;
  static bool Open();  // false, and silent, when there is no device
  static void Close();
  // How many sources play a clip now, those that play it once included; also without a device.
  static int Heard(std::string_view clip);
};

bool SoundSource::Silent() const { return mute || (group == SoundGroup::World && Sound::worldMuted); }

}  // namespace engine
