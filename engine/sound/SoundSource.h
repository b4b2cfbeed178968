#pragma once
#include "engine/motion/Curve.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/SoundClip.h"

namespace engine {

enum class SoundGroup {
  World,  // sounds of the scene, such as engines, tyres and crashes; Sound::worldMuted mutes them all
  Own     // only muted by the code that plays it
};

// Plays sounds at its object. Without a sound device it is silent, but everything takes the same time.
class SoundSource : public Component {
 public:
  std::shared_ptr<SoundClip> clip;  // a new clip is only heard after the next Play()
  bool loop = false;                // if switched on during playback, it takes effect at the next Play()
  bool mute = false;
  bool playOnStart = false;  // whenever it is enabled
  bool everywhere = false;   // equally loud wherever the listener is
  SoundGroup group = SoundGroup::World;
  float volume = 1, pitch = 1;
  float highPass = 0;         // removes lower frequencies, in hertz; 0 = off; read when playback starts
  float resonance = 1;        // of this filter
  float near = 1, far = 500;  // metres; full volume up to `near`, silent beyond `far`
  Curve falloff;              // fraction of the volume between `near` (0) and `far` (1); linear if empty
  bool whilePaused = false;   // keeps playing while game time is paused
  int priority = 128;         // 0 to 256; if the device runs out of voices, sources with higher numbers go silent first

  void Play();  // from the start
  void Stop();
  void StopAll();  // also what PlayOnce() has started
  void Pause() { paused = playing; }
  void UnPause() { paused = false; }
  // Plays a clip in addition to the current one. It ends early if this component is destroyed.
  void PlayOnce(const std::shared_ptr<SoundClip>& other, float volumeScale = 1);
  bool Playing() const { return playing && !paused && clip; }
  float At() const { return playbackTime; }  // seconds into the clip
  float FalloffAt(float distance) const;     // fraction of the volume at this distance, by `falloff`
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
  float playbackTime = 0;
  uint32_t voice = 0;                    // on the device
  std::shared_ptr<SoundClip> voiceClip;  // the clip that `voice` plays: the device still needs its buffer
};

// Settings for all sounds. The listener is the main camera.
struct Sound {
  static inline float volume = 1;
  static inline bool worldMuted = false;
  static bool Open();  // false if there is no device: the game is silent then
  static void Close();
  // How many sources are playing a clip, including PlayOnce(). Also works without a device.
  static int CountPlaying(std::string_view clip);
};

bool SoundSource::Silent() const { return mute || (group == SoundGroup::World && Sound::worldMuted); }

}  // namespace engine
