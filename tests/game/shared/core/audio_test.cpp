#include <gtest/gtest.h>

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/OverrideMusicController.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/shared/core/audio/ButtonAudio.h"
#include "game/shared/save/QvPrefs.h"

namespace {

struct Audio : testing::Test {
  TestApp app;
  AudioManager* Make() { return CopyObject(Template::Load("audio_manager"))->Get<AudioManager>(); }
  static const SoundSource* Music(const char* name) {
    for (const AudioFile& file : AudioManager::instance->joinedAudioArray)
      if (file.audioName == name) return file.source.Get();
    return nullptr;
  }
  static const SoundSource* MenuMusic() { return Music("Menu_Music"); }
  static const SoundSource* DriveMusic() { return Music("Drive_Music"); }
  static int PlayingCount(const SoundSource* music) { return Sound::CountPlaying(music->clip->path); }
};

TEST_F(Audio, ButtonSoundsPlayUnlessEffectsAreOff) {
  ButtonAudio* button = (new SceneObject)->Add<ButtonAudio>();
  button->ButtonSound_Buy();  // without a manager nothing happens
  AudioManager* manager = Make();
  Make();
  app.Step();
  EXPECT_EQ(AudioManager::instance, manager);
  EXPECT_EQ(FindAll<AudioManager>().size(), 1u);

  button->ButtonSound_Buy();
  button->ButtonSound_Buy();
  AudioManager::PlayPresetSFX(AudioManager::AudioTypeEnum(99));  // unknown, so the basic sound is played
  EXPECT_EQ(Sound::CountPlaying("buttons/buy"), 2);
  EXPECT_EQ(Sound::CountPlaying("buttons/basic"), 1);
  AudioManager::StopMusic("ButtonSound_Basic");
  app.Step();
  EXPECT_EQ(Sound::CountPlaying("buttons/basic"), 0);
  app.Run(2);
  EXPECT_EQ(Sound::CountPlaying("buttons/buy"), 0);
  const std::pair<void (ButtonAudio::*)(), const char*> sounds[] = {
      {&ButtonAudio::ButtonSound_Basic, "basic"},
      {&ButtonAudio::ButtonSound_Cancel, "cancel"},
      {&ButtonAudio::ButtonSound_Forward, "forward"},
      {&ButtonAudio::ButtonSound_Backward, "backward"},
      {&ButtonAudio::ButtonSound_SelectCar, "select_car"}};
  for (const auto& [press, clip] : sounds) {
    (button->*press)();
    EXPECT_EQ(Sound::CountPlaying(fmt::format("buttons/{}", clip)), 1) << clip;
  }
  manager->ChangeAudioSettings(true, false);
  button->ButtonSound_Buy();
  EXPECT_EQ(Sound::CountPlaying("buttons/buy"), 0);
}

TEST_F(Audio, OnlyMusicPlaysWhenEffectsAreOff) {
  QvPrefs::SetFloat("SfxVolume", 0);
  Make();
  AudioManager::PlayMusic("Drive_Music");
  SoundSource* car = (new SceneObject)->Add<SoundSource>();
  car->clip = SoundClip::Load("buttons/buy");
  car->loop = true;
  car->Play();
  Toggle& effects = *CopyObject(Template::Load("ui/settings"))->Get<SettingsMenu>()->effects;
  app.Step();
  for (const bool off : {true, false, true}) {
    effects.Switch(!off);
    car->PlayOnce(SoundClip::Load("buttons/basic"));
    app.Step();
    EXPECT_EQ(Sound::CountPlaying("buttons/buy"), !off);
    EXPECT_EQ(Sound::CountPlaying("buttons/basic") > 0, !off);
    EXPECT_EQ(PlayingCount(DriveMusic()), 1);
  }
}

TEST_F(Audio, TheVolumeIsRemembered) {
  for (const float volume : {0.f, 1.f}) {
    Make();
    AudioManager::SetVolume(volume);
    Destroy(AudioManager::instance->object);
    app.Step();
    Sound::volume = 0.5f;
    Make();  // the next run
    EXPECT_EQ(Sound::volume, volume);
    Destroy(AudioManager::instance->object);
    app.Step();
  }
}

TEST_F(Audio, RacesCanChooseTheirMusic) {
  Make();
  for (const char* piece : {"music/evening", "music/highway", "music/evening"}) {
    AudioManager::ChooseMusic("Drive_Music", piece);
    AudioManager::PlayMusic("Drive_Music");
    app.Step();
    EXPECT_EQ(DriveMusic()->clip->path, piece);
    EXPECT_TRUE(DriveMusic()->Playing());
  }
}

TEST_F(Audio, MusicResumesWhereItWasPaused) {
  Make();
  MusicController* music = (new SceneObject)->Add<MusicController>();
  music->BackgroundMusicString = "Menu_Music";
  const SoundSource* source = MenuMusic();
  music->PlaySong();
  app.Run(3);
  music->StopSong();
  const float at = source->At();
  app.Run(1);
  EXPECT_FALSE(source->Playing());
  music->PlaySong();
  app.Run(1);
  EXPECT_TRUE(source->Playing());
  EXPECT_NEAR(source->At(), at + 1, 0.1f);

  Time::scale = 0;
  app.Run(1);
  EXPECT_NEAR(source->At(), at + 2, 0.1f) << "music also plays while the game is paused";
  Time::scale = 1;
  music->StopSong();
  AudioManager::StopMusic("Menu_Music");
  music->PlaySong();
  EXPECT_TRUE(source->Playing()) << "music that was stopped starts again";
  for (const char* piece : {"Menu_Music", "Drive_Music"}) {
    AudioManager::PlayMusic(piece);
    app.Run(Music(piece)->clip->Seconds() + 1);
    EXPECT_TRUE(Music(piece)->Playing()) << piece << " has to repeat at its end";
  }
}

TEST_F(Audio, MenuMusicPlaysOnlyInGarageAndMap) {
  Make();
  SceneObject* flow = new SceneObject;
  flow->SetActive(false);  // only provides the game state
  OverrideMusicController* music = (new SceneObject)->Add<OverrideMusicController>();
  music->gameplayManager = flow->Add<GameplayManager>();
  music->BackgroundMusicString = "Menu_Music";
  app.Step();
  float at = 0;
  for (const GameState state : {GameState::IN_GARAGE, GameState::GAME_LOADING, GameState::IN_PLAYING,
                                GameState::IN_MISSION_SCREEN, GameState::IN_GARAGE}) {
    music->gameplayManager->gameState = state;
    Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::GameStateChanged);
    app.Run(0.5f);
    const bool inMenus = state == GameState::IN_GARAGE || state == GameState::IN_MISSION_SCREEN;
    EXPECT_EQ(MenuMusic()->Playing(), inMenus) << NameOf(state);
    if (inMenus) EXPECT_NEAR(MenuMusic()->At(), at += 0.5f, 0.1f) << "the music continues where it was";
  }
}

TEST_F(Audio, MusicFadesAndFollowsItsSetting) {
  QvPrefs::SetFloat("MusicVolume", 0.5f);
  Make();
  AudioManager::PlayMusic("Menu_Music");
  EXPECT_EQ(PlayingCount(MenuMusic()), 0) << "anything below 1 is off";
  AudioManager::instance->ChangeAudioSettings(false, false);

  AudioManager::FadeIn("Menu_Music", 0.8f, 2);
  const SoundSource* source = MenuMusic();
  app.Run(0.8f);
  EXPECT_NEAR(source->volume, 0.4f, 0.05f);
  app.Run(1.2f);
  EXPECT_NEAR(source->volume, 0.8f, 0.05f);
  // A second fade-in stops the music of the first one, and plays without fading
  AudioManager::FadeIn("Drive_Music", 0.8f, 2);
  EXPECT_EQ(PlayingCount(MenuMusic()), 0);
  EXPECT_EQ(PlayingCount(DriveMusic()), 1);
  AudioManager::FadeOut("Drive_Music", 1);
  app.Run(1.2f);
  EXPECT_EQ(PlayingCount(DriveMusic()), 0);
  AudioManager::PlayMusic("Drive_Music");
  EXPECT_GT(DriveMusic()->volume, 0) << "as loud as before";
  AudioManager::FadeOut("Menu_Music", 0);
  AudioManager::FadeIn("Menu_Music", 0.2f, 0);
  app.Step();
  AudioManager::instance->ChangeAudioSettings(false, true);
  EXPECT_EQ(MenuMusic()->volume, 0.8f) << "earlier fades must not change the volume";
  EXPECT_EQ(PlayingCount(DriveMusic()), 0);
  AudioManager::instance->ChangeAudioSettings(false, false);
  EXPECT_EQ(PlayingCount(DriveMusic()), 1) << "on again at once";
}

TEST_F(Audio, TheLastFadeOfAPieceCounts) {
  Make();
  const SoundSource* source = MenuMusic();
  AudioManager::FadeIn("Menu_Music", 0.8f, 1);
  app.Run(0.2f);
  AudioManager::FadeOut("Menu_Music", 1);
  app.Run(1.2f);
  EXPECT_FALSE(source->Playing());
  AudioManager::PlayMusic("Menu_Music");
  EXPECT_EQ(source->volume, 0.8f) << "an interrupted fade must not change the volume";
  app.Run(1);
  AudioManager::FadeOut("Menu_Music", 1);
  app.Run(0.5f);
  AudioManager::FadeIn("Menu_Music", 0.8f, 1);
  app.Run(2);
  EXPECT_TRUE(source->Playing());
  EXPECT_NEAR(source->volume, 0.8f, 0.05f);
}

}  // namespace
