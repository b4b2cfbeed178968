#include "game/driving/screens/SettingsMenu.h"

#include "engine/draw/View.h"
#include "engine/platform/Device.h"
#include "engine/platform/OpenAddress.h"
#include "engine/platform/SystemDialog.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/legacy/Serializer.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/vehicles/kit/VKX_Settings.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/audio/ButtonAudio.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/Settings.h"

REGISTER(SettingsMenu)
REGISTER(PrivacyPolicy)

namespace {

// The save data contains these numbers.
static_assert(int(MobileController::TouchScreen) == 0 && int(MobileController::Gyro) == 1 &&
              int(MobileController::SteeringWheel) == 2 && int(MobileController::Joystick) == 3);

void ChooseControls(MobileController scheme) {
  VKX_Settings::Instance().mobileController = scheme;
  if (PlayerData* player = PlayerInfo::DataIfLoaded()) player->controlSetting = int(scheme);
}

}  // namespace

void SettingsMenu::Open() {
  if (const SceneObject* screen = Template::Load("ui/settings")) CopyObject(screen);
}

void SettingsMenu::ApplyStored() {
  PlayerData* player = PlayerInfo::DataIfLoaded();
  if (!player) return;
  VKX_Settings::Instance().mobileController = MobileController(int(player->controlSetting));
}

void SettingsMenu::OnStart() {
  ApplyStored();
  versionText->SetWords(Device::version);
  ShowSound();
  ShowAccount();
  ShowRegion();
  if (vipSubscription) vipSubscription->SetActive(ThisRun().isVipPremium);
  ShowPart(communityButton, !Settings::Text("support.community").empty());
  LocalizationManager::OnLanguageChangedEvent.Add(this, &SettingsMenu::ShowSound);

  const AudioManager* audio = AudioManager::instance.Get();
  music->SetOn(audio && !audio->MuteMusic());
  effects->SetOn(audio && !audio->MuteSFX());
  for (const Ref<Toggle>& toggle : {music, effects})
    toggle->onChanged.Add(this, [this](bool) {
      if (AudioManager::instance) AudioManager::instance->ChangeAudioSettings(!effects->On(), !music->On());
    });

  for (int quality = 0; quality < int(graphicQualityToggles.size()); ++quality) {
    Toggle& toggle = *graphicQualityToggles[quality];
    toggle.SetOn(quality == View::Quality());
    toggle.onChanged.Add(this, [quality](bool on) {
      if (!on) return;
      if (PlayerData* player = PlayerInfo::DataIfLoaded()) player->SetGraphicSetting(quality);
      View::SetQuality(quality);
      if (CanvasManager::Available()) CanvasManager::Instance()->UpdateQualitySetting();
    });
  }

  const MobileController scheme = VKX_Settings::Instance().mobileController;
  touchControlsToggle->SetOn(scheme == MobileController::TouchScreen);
  wheelControlsToggle->SetOn(scheme == MobileController::SteeringWheel);
  touchControlsToggle->onChanged.Add(this, [](bool on) {
    if (on) ChooseControls(MobileController::TouchScreen);
  });
  wheelControlsToggle->onChanged.Add(this, [](bool on) {
    if (on) ChooseControls(MobileController::SteeringWheel);
  });
}

void SettingsMenu::ShowSound() {
  const bool on = Sound::volume == 1;
  muteText->label = SayTagged(on ? "txtMute" : "txtUnmute", on ? "MUTE" : "UNMUTE");
}

void SettingsMenu::ShowRegion() {
  const bool shown = Remote().OnlineDisabled < 0;  // 0: the region is fixed; above 0: there is no online play
  if (networkRegionPanel) networkRegionPanel->SetActive(shown);
  ShowParts(linesBetween, !shown);
  if (!shown) return;
  const std::string current = VKX_PhotonManager::CloudRegion();
  for (const auto& [toggle, region] :
       {std::pair{usRegionToggle, "us"}, std::pair{euRegionToggle, "eu"}, std::pair{auRegionToggle, "au"}}) {
    if (!toggle) continue;
    toggle->SetOn(current == region);
    toggle->onChanged.Add(this, [region](bool on) {
      if (on) VKX_PhotonManager::ConnectToRegion(region);
    });
  }
}

void SettingsMenu::ToggleSound() {
  AudioManager::SetVolume(Sound::volume == 1 ? 0 : 1);
  ShowSound();
}

void SettingsMenu::ContactUs() {
  Serializer::AddToSupportMail();
  SystemDialog::Show(
      Say("We appreciate your feedback"),
      Say("Your feedback is very important to us!\n\nTap 'Write Email' to launch the Mail app to send us feedback"),
      {Say("Cancel"), {}},
      {Say("Write Email"), [] {
         QvGameManager::Instance()->OpenContactEmail("Rovanta Feedback/Suggestion", Settings::Text("support.address"));
       }});
}
void SettingsMenu::Privacy() { QvGameManager::Instance()->OpenPrivacy(); }
void PrivacyPolicy::OpenPrivcacyPolicy() { QvGameManager::Instance()->OpenPrivacy(); }
void SettingsMenu::TermsOfUse() { QvGameManager::Instance()->ShowTermsOfUse(); }

void SettingsMenu::VipSubscription() { CanvasManager::Instance()->ShowVIPPopup(); }

void SettingsMenu::RestorePurchases() {
  if (!Purchaser::instance) return;
  Purchaser::instance->RestorePurchases([](bool restored) {
    SystemDialog::Show(SayTagged("txtRestorePurchases", "RESTORE PURCHASES"),
                       restored
                           ? SayTagged("txtPurchasesRestored", "Purchases restored.")
                           : SayTagged("txtPurchaseRestoreFail", "Purchases cannot be restored. \n Try again later."),
                       {SayTagged("txtOk", "Ok"), {}});
  });
}

void SettingsMenu::SetUsername() {
  CanvasManager::Instance()->ShowCustomName();
  Close();
}

void SettingsMenu::OnAndroidBackButtonPressed() {
  if (ButtonAudio* sounds = Get<ButtonAudio>()) sounds->ButtonSound_Backward();
  Close();
}

void SettingsMenu::RateUs() {
  SystemDialog::Show(Say("Rate Us"), Say("Continue to Appstore?\n\nTap 'Rate US' to launch the Appstore"),
                     {Say("Cancel"), {}},
                     {Say("Rate Us"), [] { OpenAddress(QvGameManager::Instance()->GetGameRatingLink()); }});
}

void SettingsMenu::Discord() {
  SystemDialog::Show(Say("Discord"), Say("Continue to Discord?\n\nTap 'Discord' to launch the Browser app and view."),
                     {Say("Cancel"), {}}, {Say("Discord"), [] { OpenAddress(Settings::Text("support.community")); }});
}
