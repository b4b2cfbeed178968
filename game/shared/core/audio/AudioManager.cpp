#include "game/shared/core/audio/AudioManager.h"

#include "game/shared/save/QvPrefs.h"

REGISTER(AudioManager)

namespace {

// The fraction of a fade that passes in this frame. Without a duration, the fade ends immediately.
float Step(float duration) { return duration > 0 ? Time::delta / duration : 1; }

}  // namespace

void AudioManager::OnCreate() {
  if (instance) return Destroy(object);
  instance = this;
  object->KeepAcrossScenes();
  for (const auto* files : {&menuAudioFiles, &menuMusic, &inGameAudioFiles})
    joinedAudioArray.insert(joinedAudioArray.end(), files->begin(), files->end());
  for (AudioFile& file : joinedAudioArray) {
    file.source = object->Add<SoundSource>();
    SoundSource& source = *file.source;
    source.clip = file.audioClip;
    source.volume = file.volume;
    source.loop = file.isLooping;
    source.priority = file.priority;
    source.everywhere = source.whilePaused = true;
    source.group = SoundGroup::Own;
    if (file.playOnAwake) source.Play();
  }
  Sound::volume = QvPrefs::GetFloat("SoundVolume", 1);
  MuteAllEffects(SFXVolume() < 1);
  MuteAllMusic(MusicVolume() < 1);
}

// Sounds of buttons and windows that have already started continue to their end. Sounds in the world are muted
// immediately.
void AudioManager::MuteAllEffects(bool mute) { muteSFX = Sound::worldMuted = mute; }

// Muted music keeps playing, so that it is there when the player turns it on again.
void AudioManager::MuteAllMusic(bool mute) {
  muteMusic = mute;
  for (const AudioFile& music : menuMusic)
    for (AudioFile& file : joinedAudioArray)
      if (file.audioName == music.audioName) file.source->mute = mute;
}

void AudioManager::OnUpdate() {
  if (!isLowered || float(Time::RealNow()) < timeToReset) return;
  if (const AudioFile* file = FindOrLogError(tmpName)) file->source->volume = tmpVol;
  isLowered = false;
}

AudioFile* AudioManager::Find(const std::string& name) {
  for (AudioFile& file : joinedAudioArray)
    if (file.audioName == name) return &file;
  return nullptr;
}

AudioFile* AudioManager::FindOrLogError(const std::string& name) {
  AudioFile* file = Find(name);
  if (!file) LogError("Sound name{}not found!", name);
  return file;
}

SoundSource* AudioManager::SourceOf(const std::string& name) {
  const AudioFile* file = instance ? instance->FindOrLogError(name) : nullptr;
  return file ? file->source.Get() : nullptr;
}

void AudioManager::PlayPresetSFX(AudioTypeEnum audioType) {
  const std::string_view name = NameOf(audioType);
  PlaySFX(fmt::format("ButtonSound_{}", name.empty() ? NameOf(Basic) : name));
}

void AudioManager::PlaySFX(const std::string& name) {
  if (!instance || instance->muteSFX) return;
  if (SoundSource* source = SourceOf(name)) source->PlayOnce(source->clip, source->volume);
}

void AudioManager::PlayMusic(const std::string& name) {
  if (SoundSource* source = SourceOf(name); source && !source->Playing()) source->Play();
}

void AudioManager::ChooseMusic(const std::string& name, const std::string& clip) {
  SoundSource* source = SourceOf(name);
  if (!source || (source->clip && source->clip->path == clip)) return;
  source->Stop();
  Guard("[AudioManager] " + clip, [&] { source->clip = SoundClip::Load(clip); });
}

void AudioManager::StopMusic(const std::string& name) {
  if (SoundSource* source = SourceOf(name)) source->StopAll();
}

void AudioManager::PauseMusic(const std::string& name) {
  if (SoundSource* source = SourceOf(name)) source->Pause();
}

void AudioManager::UnPauseMusic(const std::string& name) {
  if (SoundSource* source = SourceOf(name)) source->UnPause();
}

// The last call wins: a fade-in stops a fade-out of the same music, and vice versa.
void AudioManager::FadeIn(const std::string& name, float targetVolume, float duration) {
  SoundSource* source = SourceOf(name);
  if (!source) return;
  Fade &in = instance->fadeIn, &out = instance->fadeOut;
  if (out.name == name) out.routine.Stop();
  if (in.routine) {
    Log("Could not handle two fade ins at once: {} , {}! Played the music {}", name, in.name, name);
    StopMusic(in.name);
    return PlayMusic(name);
  }
  in = {name, instance->Run(RunFadeIn(source, targetVolume, duration))};
}

void AudioManager::FadeOut(const std::string& name, float duration) {
  const AudioFile* file = instance ? instance->FindOrLogError(name) : nullptr;
  if (!file) return;
  Fade &in = instance->fadeIn, &out = instance->fadeOut;
  if (in.name == name) in.routine.Stop();
  if (out.routine) {
    Log("Could not handle two fade outs at once : {} , {}! Stopped the music {}", name, out.name, name);
    return StopMusic(name);
  }
  out = {name, instance->Run(RunFadeOut(file->source, file->volume, duration))};
}

// A fade counts as running for another `duration` seconds after its end. In that time, another fade of the same kind
// starts or stops its music without fading.
Routine AudioManager::RunFadeIn(Ref<SoundSource> source, float targetVolume, float duration) {
  source->volume = duration > 0 ? 0 : targetVolume;
  source->Play();
  while (source->volume < targetVolume) {
    source->volume += Step(duration);
    co_await NextFrame();
  }
  co_await Seconds(duration);
}

Routine AudioManager::RunFadeOut(Ref<SoundSource> source, float volumeAfterwards, float duration) {
  const float start = source->volume;
  while (source->volume > 0) {
    source->volume = std::max(source->volume - start * Step(duration), 0.f);
    co_await NextFrame();
  }
  source->Stop();
  source->volume = volumeAfterwards;  // for the next time
  co_await Seconds(duration);
}

void AudioManager::LowerVolume(const std::string& name, float _duration) {
  if (!instance || instance->isLowered) return;
  AudioManager& self = *instance;
  const AudioFile* file = self.FindOrLogError(name);
  if (!file) return;
  self.tmpName = name;
  self.tmpVol = file->volume;
  self.timeToReset = float(Time::RealNow()) + _duration;
  self.isLowered = true;
  file->source->volume /= 3;
}

void AudioManager::SetVolume(float volume) {
  Sound::volume = volume;
  QvPrefs::SetFloat("SoundVolume", volume);
}

void AudioManager::ChangeAudioSettings(bool sfxMuted, bool musicMuted) {
  SetSFXVolume(sfxMuted ? 0 : 1);
  SetMusicVolume(musicMuted ? 0 : 1);
  MuteAllEffects(sfxMuted);
  MuteAllMusic(musicMuted);
  if (const AudioFile* menu = Find("Menu_Music")) menu->source->volume = menuVolume;  // a fade may have changed it
  OnAudioSettingsChanged();
}

// QvGameManager uses the same two values.
float AudioManager::SFXVolume() const { return QvPrefs::GetFloat("SfxVolume", 1); }
void AudioManager::SetSFXVolume(float volume) { QvPrefs::SetFloat("SfxVolume", volume); }
float AudioManager::MusicVolume() const { return QvPrefs::GetFloat("MusicVolume", 1); }
void AudioManager::SetMusicVolume(float volume) { QvPrefs::SetFloat("MusicVolume", volume); }
