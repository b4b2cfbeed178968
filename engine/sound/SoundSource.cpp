#include "engine/sound/SoundSource.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Shared.h"
#include "engine/base/Log.h"
#include "engine/base/Task.h"
#include "engine/draw/Camera.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(SoundSource)

namespace {

ALCdevice* device = nullptr;
ALCcontext* context = nullptr;

struct OneShot {  // a sound started by PlayOnce()
  Ref<SoundSource> source;
  std::shared_ptr<SoundClip> clip;
  float volumeScale;
  uint32_t voice;
  float remaining;  // seconds
};
std::vector<OneShot> oneShots;

// Long recordings are loaded on another thread, and start to play once that is done.
struct LongRecording {
  float seconds = 0;
  uint32_t buffer = 0;  // on the device
};
using LongTask = Task<LongRecording>;
std::map<const SoundClip*, LongTask> loading;
std::map<const SoundClip*, uint32_t> unusedBuffers;  // loaded, but not played yet
constexpr size_t longFileSize = 150'000;             // bytes; larger files count as long recordings

std::string FileOf(std::string_view path) { return Resources::FileOf(path, "sound"); }

bool IsLong(const std::string& file) {
  std::error_code absent;
  const uintmax_t size = std::filesystem::file_size(Content::Folder() / file, absent);
  return !absent && size > longFileSize;
}

uint32_t PutOnDevice(const Recording& r) {
  uint32_t buffer = 0;
  alGenBuffers(1, &buffer);
  alBufferData(buffer, r.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, r.samples.data(),
               ALsizei(r.samples.size() * 2), r.rate);
  return buffer;
}
void DeleteBuffer(uint32_t buffer) {
  if (buffer && device) alDeleteBuffers(1, &buffer);
}

}  // namespace

std::shared_ptr<SoundClip> SoundClip::Load(std::string_view path) {
  static SharedAssets<SoundClip> loaded;
  return loaded.Get(path, [](std::string_view file) {
    auto clip = std::make_shared<SoundClip>();
    clip->path = file;
    const std::string name = FileOf(file);
    if (App::deterministic || !IsLong(name)) {
      clip->recording = Recording::Parse(Content::ReadOrThrow(name));
      return clip;
    }
    loading[clip.get()] = LongTask::Run([name] {
      const Recording read = Recording::Parse(Content::ReadOrThrow(name));
      return LongRecording{read.Seconds(), device ? PutOnDevice(read) : 0};
    });
    return clip;
  });
}

uint32_t SoundClip::Buffer(float highPass, float resonance) const {
  uint32_t& buffer = buffers[{highPass, resonance}];
  if (buffer || !device) return buffer;
  if (highPass <= 0 && unusedBuffers.contains(this)) return buffer = unusedBuffers.extract(this).mapped();
  // Long recordings aren't kept in memory, so read it again.
  const Recording reloaded = longSeconds > 0 ? Recording::Parse(Content::ReadOrThrow(FileOf(path))) : Recording();
  const Recording& fullRecording = longSeconds > 0 ? reloaded : recording;
  return buffer = PutOnDevice(highPass > 0 ? fullRecording.HighPassed(highPass, resonance) : fullRecording);
}
SoundClip::~SoundClip() {
  if (const auto pending = loading.extract(this); pending && device)
    pending.mapped().Then([](const LongTask& result) { DeleteBuffer(result.Succeeded() ? result.Value().buffer : 0); });
  if (const auto unused = unusedBuffers.extract(this)) DeleteBuffer(unused.mapped());
  for (const auto& [filter, buffer] : buffers) DeleteBuffer(buffer);
}

// Updates the sound device from the sources, once per frame. The z axis of the device points backwards.
struct SoundDevice {
  // Takes over a long recording once it has loaded. Returns whether the clip can be played.
  static bool Ready(SoundClip& clip) {
    const auto found = loading.find(&clip);
    if (found == loading.end()) return true;
    if (!found->second.Done()) return false;
    const LongTask result = loading.extract(found).mapped();
    if (result.Succeeded()) {
      clip.longSeconds = result.Value().seconds;
      if (result.Value().buffer) unusedBuffers[&clip] = result.Value().buffer;
    } else
      LogError("[Sound] {}: {}", clip.path, result.Error());
    return true;
  }

  static uint32_t AcquireVoice(const SoundClip& clip, const SoundSource& s) {
    ALuint voice = 0;
    alGetError();
    alGenSources(1, &voice);
    if (alGetError() != AL_NO_ERROR) {  // all are in use: silence the least important source, unless that is this one
      SoundSource* victim = nullptr;
      for (SoundSource* other : FindAll<SoundSource>())
        if (other->voice && other->priority > (victim ? victim->priority : s.priority)) victim = other;
      if (!victim) return 0;
      Free(victim->voice);
      alGenSources(1, &voice);
    }
    // Relative to the recording's own pitch, and rounded to hundreds, since each value needs its own buffer. Below 50
    // Hz nothing is filtered.
    const float cutoff = std::round(s.highPass / std::max(s.pitch, 0.1f) / 100) * 100;
    alSourcei(voice, AL_BUFFER, ALint(clip.Buffer(cutoff, s.resonance)));
    return voice;
  }

  static void UpdateVoice(uint32_t voice, const SoundSource& s, float volumeScale) {
    const vec3 p = s.transform->WorldPosition();
    const Camera* listener = Camera::Main();
    const bool curved = !s.everywhere && listener && !s.falloff.Keys().empty();
    const float attenuation = curved ? s.FalloffAt(glm::distance(p, listener->transform->WorldPosition())) : 1;
    alSourcef(voice, AL_GAIN, s.Silent() ? 0 : Clamp01(s.volume) * std::max(volumeScale, 0.f) * attenuation);
    alSourcef(voice, AL_ROLLOFF_FACTOR, curved ? 0 : 1);  // without a curve, the device computes the attenuation
    const float slowMotion = s.whilePaused ? 1 : std::min(Time::scale, 1.f);
    alSourcef(voice, AL_PITCH, std::max(s.pitch * slowMotion, 0.01f));
    alSourcei(voice, AL_SOURCE_RELATIVE, s.everywhere);
    if (s.everywhere)
      alSource3f(voice, AL_POSITION, 0, 0, 0);
    else
      alSource3f(voice, AL_POSITION, p.x, p.y, -p.z);
    alSourcef(voice, AL_REFERENCE_DISTANCE, s.near);
    alSourcef(voice, AL_MAX_DISTANCE, s.far);
  }

  static void UpdateListener() {
    alListenerf(AL_GAIN, Sound::volume);
    const Camera* camera = Camera::Main();
    if (!camera) return;
    const vec3 p = camera->transform->WorldPosition(), f = camera->transform->Forward(), u = camera->transform->Up();
    const float facing[] = {f.x, f.y, -f.z, u.x, u.y, -u.z};
    alListener3f(AL_POSITION, p.x, p.y, -p.z);
    alListenerfv(AL_ORIENTATION, facing);
  }

  static void Free(uint32_t& voice) {
    if (voice && device) {
      alSourceStop(voice);
      alDeleteSources(1, &voice);
    }
    voice = 0;
  }

  // How many seconds of a clip play in this frame.
  static float Progress(const SoundSource& s) { return (s.whilePaused ? Time::unscaledDelta : Time::delta) * s.pitch; }

  static void Step(SoundSource& s) {
    if (!s.playing) return;
    if (!s.clip) return s.Stop();
    if (!Ready(*s.clip)) return;
    const bool isPaused = s.paused || (Time::scale == 0 && !s.whilePaused);
    const float length = s.clip->Seconds(), previousTime = s.playbackTime;
    if (!isPaused) s.playbackTime += Progress(s);
    if (s.playbackTime >= length) {
      if (!s.loop) return s.Stop();
      s.playbackTime = std::fmod(s.playbackTime, std::max(length, 0.01f));
    }
    if (!device) return;
    const bool isNew = !s.voice;
    if (isNew) {
      s.voice = AcquireVoice(*s.clip, s);
      if (!s.voice) return;
      s.voiceClip = s.clip;
      alSourcei(s.voice, AL_LOOPING, s.loop);
      alSourcef(s.voice, AL_SEC_OFFSET, previousTime);  // another source may have taken its voice for a while
    }
    UpdateVoice(s.voice, s, 1);
    if (isNew) alSourcePlay(s.voice);
    ALint state = 0;
    alGetSourcei(s.voice, AL_SOURCE_STATE, &state);
    if (isPaused && state == AL_PLAYING) alSourcePause(s.voice);
    if (!isPaused && state == AL_PAUSED) alSourcePlay(s.voice);
  }

  static void Frame() {
    if (device) UpdateListener();
    static std::vector<SoundSource*> sources;
    FindAll(sources);
    for (SoundSource* source : sources) Step(*source);
    std::erase_if(oneShots, [](OneShot& o) {
      if (o.source) o.remaining -= Progress(*o.source);
      if (o.source && o.remaining > 0) {
        if (o.voice) UpdateVoice(o.voice, *o.source, o.volumeScale);
        return false;
      }
      Free(o.voice);
      return true;
    });
  }
};

namespace {
const AtFrame updateSound(FramePhase::End, SoundDevice::Frame);

// While the app is paused, no frame can pause the sources, so this pauses the device.
void PauseDevice(bool paused) {
  if (device) (paused ? alcDevicePauseSOFT : alcDeviceResumeSOFT)(device);
}
}  // namespace

bool Sound::Open() {
  device = alcOpenDevice(nullptr);
  context = device ? alcCreateContext(device, nullptr) : nullptr;
  if (!context) {
    Log("[Sound] no device: the game is silent");
    Close();
    return false;
  }
  alcMakeContextCurrent(context);
  alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
  alDopplerFactor(0);
  App::pausing.Add(&PauseDevice);
  return true;
}

void Sound::Close() {
  for (OneShot& o : oneShots) SoundDevice::Free(o.voice);
  oneShots.clear();
  alcMakeContextCurrent(nullptr);
  if (context) alcDestroyContext(context);
  if (device) alcCloseDevice(device);
  context = nullptr;
  device = nullptr;
}

float SoundSource::FalloffAt(float distance) const {
  return Clamp01(falloff.At(Clamp01((distance - near) / std::max(far - near, 0.01f))));
}

void SoundSource::Play() {
  Stop();
  playing = clip != nullptr;
  paused = false;
}

void SoundSource::Stop() {
  SoundDevice::Free(voice);
  voiceClip.reset();
  playing = false;
  playbackTime = 0;
}

void SoundSource::StopAll() {
  Stop();
  for (OneShot& o : oneShots)
    if (o.source == this) o.remaining = 0;  // ends in this frame
}

void SoundSource::PlayOnce(const std::shared_ptr<SoundClip>& other, float volumeScale) {
  if (!other || !Active()) return;
  while (!SoundDevice::Ready(*other)) std::this_thread::yield();
  const uint32_t newVoice = device ? SoundDevice::AcquireVoice(*other, *this) : 0;
  if (newVoice) {
    SoundDevice::UpdateVoice(newVoice, *this, volumeScale);
    alSourcePlay(newVoice);
  }
  // Includes some time to spare, and the length of this frame, which Frame() is about to subtract.
  const float remaining = other->Seconds() + 0.1f + SoundDevice::Progress(*this);
  oneShots.push_back({this, other, volumeScale, newVoice, remaining});
}

int Sound::CountPlaying(std::string_view clip) {
  const auto sources = FindAll<SoundSource>();
  return int(
      std::count_if(sources.begin(), sources.end(),
                    [&](const SoundSource* s) { return s->Playing() && !s->Silent() && s->clip->path == clip; }) +
      std::count_if(oneShots.begin(), oneShots.end(),
                    [&](const OneShot& o) { return o.source && !o.source->Silent() && o.clip->path == clip; }));
}

}  // namespace engine
