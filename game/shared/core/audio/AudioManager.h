#pragma once
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// A sound that is played by its name.
struct AudioFile {
  std::string audioName;
  std::shared_ptr<SoundClip> audioClip;
  float volume = 1;    // PlaySFX applies it twice: an effect with 0.5 is a quarter as loud
  int priority = 128;  // the highest number is dropped first, as in a SoundSource
  Ref<SoundSource> source;
  bool isLooping = false, playOnAwake = false;
};
FIELDS(AudioFile, audioName, audioClip, volume, priority, isLooping, playOnAwake)

// Plays sound effects and menu music by name, at the player's volume. The first instance stays for the whole run. If
// there is no instance, nothing is played.
class AudioManager : public Component {
 public:
  // The sounds of buttons. Each has a sound in content/templates/audio_manager.json, named "ButtonSound_" plus the
  // value's name, and a function for content in ButtonAudio.h.
  enum class AudioTypeEnum {
    Basic,
    Buy,
    Cancel,
    Forward,
    Backward,
    ReceiveCurrency,
    ReceiveChest,
    PickUp,
    SelectCar,
    SelectSkin,
    SelectMission
  };
  using enum AudioTypeEnum;

  static inline Ref<AudioManager> instance;

  // All music has to be in menuMusic, even that for driving, because the player's music setting only mutes this list.
  std::vector<AudioFile> menuAudioFiles, menuMusic, inGameAudioFiles;
  // Copies of the files in these three lists, in that order. Only the copies have a `source`. If several files share a
  // name, the first one is played.
  std::vector<AudioFile> joinedAudioArray;
  bool muteSFX = false, muteMusic = false;
  Action<> OnAudioSettingsChanged;

  static void PlayPresetSFX(AudioTypeEnum audioType);
  static void PlaySFX(const std::string& name);
  static void PlayMusic(const std::string& name);                             // unless it is already playing
  static void ChooseMusic(const std::string& name, const std::string& clip);  // sets the clip to play under that name
  static void StopMusic(const std::string& name);
  static void PauseMusic(const std::string& name);
  static void UnPauseMusic(const std::string& name);
  // The volume of "Menu_Music" after it has been faded in or the settings have changed, whatever content has set.
  static constexpr float menuVolume = 0.8f;
  // `duration`: seconds from silence to full volume, so a lower target is reached sooner.
  static void FadeIn(const std::string& name, float targetVolume, float duration);
  static void FadeOut(const std::string& name, float duration);
  static void LowerVolume(const std::string& name, float _duration);  // to a third, for `_duration` seconds

  AudioFile* Find(const std::string& name);  // null if there is none

  static void SetVolume(float volume);  // of all sounds, including those in the world
  void ChangeAudioSettings(bool sfxMuted, bool musicMuted);
  // Any value below 1 mutes effects or music from the next start on, because players can only turn them on and off.
  float SFXVolume() const;
  void SetSFXVolume(float volume);
  float MusicVolume() const;
  void SetMusicVolume(float volume);
  bool MuteSFX() const { return muteSFX; }
  bool MuteMusic() const { return muteMusic; }

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(AudioManager, Component, menuAudioFiles, menuMusic, inGameAudioFiles)

 private:
  AudioFile* FindOrLogError(const std::string& name);
  static SoundSource* SourceOf(const std::string& name);
  void MuteAllEffects(bool mute);
  void MuteAllMusic(bool mute);
  static Routine RunFadeIn(Ref<SoundSource> source, float targetVolume, float duration);
  static Routine RunFadeOut(Ref<SoundSource> source, float volumeAfterwards, float duration);

  struct Fade {
    std::string name;
    RoutineHandle routine;
  };
  Fade fadeIn, fadeOut;    // at most one of each at a time
  bool isLowered = false;  // LowerVolume() has made a sound quieter
  std::string tmpName;     // that sound
  float tmpVol = 0;        // its normal volume
  float timeToReset = 0;   // when that is restored, in real seconds
};
