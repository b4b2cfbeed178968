#pragma once
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// A sound that is played by its name.
struct AudioFile {
  std::string audioName;
  std::shared_ptr<SoundClip> audioClip;
  float volume = 1;    // PlaySFX applies it twice: an effect with 0.5 is a quarter as loud
  int priority = 128;  // the highest number gives way first, as in a SoundSource
  Ref<SoundSource> source;
  bool isLooping = false, playOnAwake = false;
};
FIELDS(AudioFile, audioName, audioClip, volume, priority, isLooping, playOnAwake)

// Plays the effects and the music of menus by name, as loud as the player wants them. The first one made stays for the
// whole run; without one the static operations do nothing.
class AudioManager : public Component {
 public:
  // What a button sounds like: "ButtonSound_" and the name. Each has a sound of that name in
  // content/templates/audio_manager.json, and an operation for content in ButtonAudio.h.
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

  // All music belongs into menuMusic, also that of the road: the player's switch for music silences no other list.
  std::vector<AudioFile> menuAudioFiles, menuMusic, inGameAudioFiles;
  // Copies of all of them in this order, which alone have a source. The first of a name counts.
  std::vector<AudioFile> joinedAudioArray;
  bool muteSFX = false, muteMusic = false;
  Action<> OnAudioSettingsChanged;

  static void PlayPresetSFX(AudioTypeEnum audioType);
  static void PlaySFX(const std::string& name);
  static void PlayMusic(const std::string& name);                             // unless it plays already
  static void ChooseMusic(const std::string& name, const std::string& clip);  // what is played under that name
  static void StopMusic(const std::string& name);
  static void PauseMusic(const std::string& name);
  static void UnPauseMusic(const std::string& name);
  // How loud "Menu_Music" is once it has been faded in, or the settings have changed, whatever content gives it.
  static constexpr float menuVolume = 0.8f;
  // `duration`: seconds between silence and full volume, so that a quiet piece comes in sooner.
  static void FadeIn(const std::string& name, float targetVolume, float duration);
  static void FadeOut(const std::string& name, float duration);
  static void LowerVolume(const std::string& name, float _duration);  // to a third, for a while

  AudioFile* Find(const std::string& name);  // null: there is none

  static void SetVolume(float volume);  // of everything, also of the world
  void ChangeAudioSettings(bool sfxMuted, bool musicMuted);
  // Whatever is below 1 mutes effects or music from the next start on: players only switch them on and off.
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
  AudioFile* Named(const std::string& name);  // logged when there is none
  static SoundSource* SourceOf(const std::string& name);
  void MuteAllEffects(bool mute);
  void MuteAllMusic(bool mute);
  static Routine RunFadeIn(Ref<SoundSource> source, float targetVolume, float duration);
  static Routine RunFadeOut(Ref<SoundSource> source, float volumeAfterwards, float duration);

  struct Fade {
    std::string name;
    RoutineHandle routine;
  };
  Fade fadeIn, fadeOut;  // at most one of each at a time
  float timeToReset = 0, tmpVol = 0;
  bool isLowered = false;
  std::string tmpName;
};
