#pragma once
#include "game/shared/core/audio/AudioManager.h"

// Lets content play the sounds of buttons: "click": ["ButtonAudio.ButtonSound_Buy()", "Shop.Buy()"].
class ButtonAudio : public Component {
 public:
  void ButtonSound_Basic() { AudioManager::PlayPresetSFX(AudioManager::Basic); }
  void ButtonSound_Cancel() { AudioManager::PlayPresetSFX(AudioManager::Cancel); }
  void ButtonSound_Buy() { AudioManager::PlayPresetSFX(AudioManager::Buy); }
  void ButtonSound_Forward() { AudioManager::PlayPresetSFX(AudioManager::Forward); }
  void ButtonSound_Backward() { AudioManager::PlayPresetSFX(AudioManager::Backward); }
  void ButtonSound_ReceiveCurrency() { AudioManager::PlayPresetSFX(AudioManager::ReceiveCurrency); }
  void ButtonSound_ReceiveChest() { AudioManager::PlayPresetSFX(AudioManager::ReceiveChest); }
  void ButtonSound_PickUp() { AudioManager::PlayPresetSFX(AudioManager::PickUp); }
  void ButtonSound_SelectCar() { AudioManager::PlayPresetSFX(AudioManager::SelectCar); }
  void ButtonSound_SelectSkin() { AudioManager::PlayPresetSFX(AudioManager::SelectSkin); }
  void ButtonSound_SelectMission() { AudioManager::PlayPresetSFX(AudioManager::SelectMission); }
  MEMBERS(ButtonAudio, Component, ButtonSound_Basic, ButtonSound_Cancel, ButtonSound_Buy, ButtonSound_Forward,
          ButtonSound_Backward, ButtonSound_ReceiveCurrency, ButtonSound_ReceiveChest, ButtonSound_PickUp,
          ButtonSound_SelectCar, ButtonSound_SelectSkin, ButtonSound_SelectMission)
};

// Plays any sound of the AudioManager from a button or an animation clip.
class CallCustomAudio : public Component {
 public:
  void CallAudioByString(std::string audioString) { AudioManager::PlaySFX(audioString); }
  MEMBERS(CallCustomAudio, Component, CallAudioByString)
};
