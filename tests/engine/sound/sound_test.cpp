#include <AL/al.h>
#include <gtest/gtest.h>

#include "engine/draw/Camera.h"
#include "engine/platform/Files.h"
#include "engine/scene/App.h"
#include "engine/sound/EngineSound.h"

using namespace engine;

namespace {

// The voice that the sound device has allocated last.
ALuint LastVoice() {
  ALuint last = 0;
  for (ALuint voice = 1; voice < 100; ++voice)
    if (alIsSource(voice)) last = voice;
  return last;
}

TEST(Sound, PlaysAtNormalSpeedWithoutASoundDevice) {
  TestApp app;
  SoundSource* source = (new SceneObject)->Add<SoundSource>();
  source->clip = SoundClip::Load("go");
  const float length = source->clip->recording.Seconds();
  source->Play();
  app.Run(length * 0.9f);
  EXPECT_TRUE(source->Playing());
  Time::scale = 0;
  app.Run(length);
  EXPECT_TRUE(source->Playing()) << "it pauses with the game";
  Time::scale = 1;
  app.Run(length * 0.2f);
  EXPECT_FALSE(source->Playing());
  source->loop = true;
  source->Play();
  app.Run(length * 3);
  EXPECT_TRUE(source->Playing());
  source->object->SetActive(false);
  EXPECT_FALSE(source->Playing());
  source->playOnStart = true;
  source->object->SetActive(true);
  EXPECT_TRUE(source->Playing()) << "it plays on every activation";
}

TEST(Sound, ReplacingAPlayingClipFreesItsBuffer) {
  ::setenv("ALSOFT_DRIVERS", "null", 1);
  TestApp app;
  ASSERT_TRUE(Sound::Open());
  SoundSource* source = (new SceneObject)->Add<SoundSource>();
  source->clip = SoundClip::Load("go");
  source->Play();
  app.Step();
  const uint32_t first = source->clip->Buffer(0, 1);
  ASSERT_TRUE(alIsBuffer(first));
  source->clip = SoundClip::Load("coins");
  source->Play();
  EXPECT_FALSE(alIsBuffer(first));
  Sound::Close();
}

TEST(Sound, InterruptedSoundsResumeAtTheRightPosition) {
  ::setenv("ALSOFT_DRIVERS", "null", 1);
  TestApp app;
  const auto settings = Files::DataFolder() / "alsoft.conf";
  ASSERT_TRUE(Files::Write(settings, "[general]\nsources = 16\n"));  // the library's minimum
  ::setenv("ALSOFT_CONF", settings.c_str(), 1);
  ASSERT_TRUE(Sound::Open());
  ALuint voices[16];
  alGenSources(16, voices);
  alDeleteSources(1, &voices[15]);  // the only one that is free
  const auto clip = std::make_shared<SoundClip>();
  clip->recording = {1, 8000, std::vector<int16_t>(80000)};  // ten seconds
  const auto play = [&](int priority) {
    SoundSource* source = (new SceneObject)->Add<SoundSource>();
    source->clip = clip;
    source->priority = priority;
    source->Play();
    return source;
  };
  const auto voicePosition = [] {
    float seconds = -1;
    alGetSourcef(LastVoice(), AL_SEC_OFFSET, &seconds);
    return seconds;
  };
  SoundSource* patient = play(200);
  app.Run(1);
  SoundSource* urgent = play(0);
  app.Run(4);
  EXPECT_NEAR(voicePosition(), 0, 0.5f) << "the sound with the higher priority has the only voice";
  urgent->Stop();
  app.Step();
  EXPECT_NEAR(patient->At(), 5, 0.1f);
  EXPECT_NEAR(voicePosition(), patient->At(), 0.5f);
  Sound::Close();
}

TEST(Sound, VolumeDependsOnDistanceAndMuting) {
  ::setenv("ALSOFT_DRIVERS", "null", 1);
  TestApp app;
  ASSERT_TRUE(Sound::Open());
  (new SceneObject("Ears"))->Add<Camera>();
  SoundSource* source = (new SceneObject)->Add<SoundSource>();
  source->clip = std::make_shared<SoundClip>();
  source->clip->recording = {1, 8000, std::vector<int16_t>(80000)};  // ten seconds
  source->near = 10;
  source->far = 110;
  source->falloff = Curve({{0, 1, 0, -1}, {1, 0, -1, 0}});
  source->volume = 0.8f;
  source->Play();
  const auto measure = [&](ALenum what) {
    app.Step();
    float value = -1;
    alGetSourcef(LastVoice(), what, &value);
    return value;
  };
  const auto loudness = [&] { return measure(AL_GAIN); };
  for (const auto& [metres, left] : {std::pair(5.f, 0.8f), {60.f, 0.4f}, {200.f, 0.f}}) {
    source->transform->SetPosition({metres, 0, 0});
    EXPECT_NEAR(loudness(), left, 0.01f) << metres;
  }
  source->everywhere = true;
  EXPECT_NEAR(loudness(), 0.8f, 0.01f);
  Sound::worldMuted = true;
  EXPECT_EQ(loudness(), 0);
  source->group = SoundGroup::Own;
  EXPECT_NEAR(loudness(), 0.8f, 0.01f);
  Time::scale = 0.5f;
  EXPECT_NEAR(measure(AL_PITCH), 0.5f, 0.01f) << "slow motion lowers the pitch";
  source->whilePaused = true;
  EXPECT_EQ(measure(AL_PITCH), 1) << "slow motion doesn't affect sounds that play during pauses";
  source->PlayOnce(source->clip, 0.5f);
  EXPECT_NEAR(loudness(), 0.4f, 0.01f);
  Sound::Close();
}

TEST(Sound, IsHeardFromItsDirection) {
  ::setenv("ALSOFT_DRIVERS", "null", 1);
  TestApp app;
  ASSERT_TRUE(Sound::Open());
  Transform& ears = *(new SceneObject("Ears"))->Add<Camera>()->transform;
  SoundSource* source = (new SceneObject)->Add<SoundSource>();
  source->clip = SoundClip::Load("go");
  source->loop = true;
  source->transform->SetPosition({10, 0, 0});
  source->Play();
  const auto side = [&](float heading) {  // 1 = directly to the right of the listener
    ears.SetAngles({0, heading, 0});
    app.Step();
    float at[3], facing[6];
    alGetSourcefv(LastVoice(), AL_POSITION, at);
    alGetListenerfv(AL_ORIENTATION, facing);
    const vec3 right = glm::cross(vec3(facing[0], facing[1], facing[2]), vec3(facing[3], facing[4], facing[5]));
    return glm::dot(right, vec3(at[0], at[1], at[2])) / 10;  // the coordinates of the sound library are right-handed
  };
  for (const auto& [heading, heard] : {std::pair(0.f, 1.f), {90.f, 0.f}, {180.f, -1.f}})
    EXPECT_NEAR(side(heading), heard, 0.01f) << heading;
  Sound::volume = 0.5f;
  app.Step();
  float masterGain = 1;
  alGetListenerf(AL_GAIN, &masterGain);
  EXPECT_EQ(masterGain, 0.5f);
  Sound::Close();
}

TEST(Sound, HighPassFiltersRemoveLowTones) {
  // The amplitude that is left of a tone of amplitude 8000 after a high-pass filter. The filter doubles tones at its
  // cutoff frequency, 2000 Hz.
  const auto loudness = [](float hertz) {
    Recording tone{1, 44100, std::vector<int16_t>(44100)};
    for (size_t i = 0; i < tone.samples.size(); ++i)
      tone.samples[i] = int16_t(8000 * std::sin(2 * pi * hertz * float(i) / 44100));
    const Recording passed = tone.HighPassed(2000, 2);
    return *std::max_element(passed.samples.begin() + 22050, passed.samples.end());
  };
  EXPECT_LT(loudness(200), 100);
  EXPECT_NEAR(loudness(2000), 16000, 500);
  EXPECT_NEAR(loudness(10000), 8000, 500);
}

TEST(Sound, RejectsDamagedRecordings) {
  const std::string good = Recording{1, 44100, {1, 2, 3}}.Flac();
  EXPECT_EQ(Recording::Parse(good).samples, (std::vector<int16_t>{1, 2, 3}));
  for (const std::string& bad :
       {std::string(), good.substr(0, 20), good.substr(0, good.size() - 1), std::string(60, 'x')})
    EXPECT_THROW(Recording::Parse(bad), std::runtime_error) << bad.size();
}

TEST(EngineSound, BlendsRecordedLoopsAtEveryEngineSpeed) {
  TestApp app;
  EngineSound* engine = (new SceneObject)->Add<EngineSound>();
  engine->throttle = 1;
  for (const float rpm : {500.f, 1000.f, 1600.f, 2400.f, 3300.f, 6500.f, 9000.f}) {
    engine->rpm = rpm;
    app.Run(1);
    float power = 0;
    for (const SoundSource* source : engine->object->AllInChildren<SoundSource>()) {
      power += source->volume * source->volume;
      // The engine speed at which this loop was recorded. EngineSound.cpp plays anything below 700 rpm as 700.
      const float recordedRpm = std::max(rpm, 700.f) / source->pitch;
      EXPECT_TRUE(source->volume < 0.01f || source->clip->path.ends_with(fmt::format("_{:.0f}", recordedRpm))) << rpm;
    }
    EXPECT_NEAR(power, 1, 0.05f) << rpm;
  }
  engine->running = false;
  app.Step();
  for (const SoundSource* source : engine->object->AllInChildren<SoundSource>()) EXPECT_EQ(source->volume, 0);
}

}  // namespace
