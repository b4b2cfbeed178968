#include "game/cards/menus/settings/PlayerProfileForm.h"

#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/lineup/NameGenerator.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/record/player/NicknameController.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/NameFilter.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(PlayerProfileForm)

namespace {

constexpr const char* ownCoinsNoticeShown = "cardOwnPurseTold";

std::string InWhite(const std::string& words) { return "<color=\"white\">" + words + "</color>"; }

std::string NeedsInternet() {
  return SayTagged("NameRequiresInternet", "<color=\"red\">Setting name requires Internet!</color>");
}

bool HasInternet() {
  using StandardModules::DeviceInfo::NetworkInfo;
  return NetworkInfo::Available() && NetworkInfo::Instance()->InternetReachable();
}

// Restores the main volume if the player has muted everything in the garage. This form has no other button for that.
void Unmute() { AudioManager::SetVolume(1); }

}  // namespace

void PlayerProfileForm::OnEnable() {
  QvWindow::OnEnable();
  SetupToggles();
  NoAuthEnable();
  CheckLanguageButton();
  LocalizeEnterNameField();
}

// --- What is shown

// Shows the settings, or only the question for a name if the player has none yet.
void PlayerProfileForm::NoAuthEnable() {
  // The step of GuideThird (tools/cards/data/guides.py): 0 until the player has won a match, then
  // TutorialProgress::finished. 1 and 2 only occur in save data of older versions.
  const int thirdGuide = PlayerPrefsHandler::Instance()->TutorialThreeComplete();
  const UserData* player = UserData::Instance.Get();
  const bool named = player && player->FirebaseIDExists();
  const bool isNameFree = !named || thirdGuide <= 2;
  if (player) ShowNameChange(isNameFree);

  firstUse = !named && thirdGuide != 1;
  for (const auto& part :
       {audioSettings, gameLinks, regionSelectContainer, closeButton, currentNameTitleText, currentNameBackground})
    ShowPart(part, !firstUse);
  ShowParts(firstUseParts, firstUse);
  AskForName();
  // Otherwise the next name would seem to be refused, too.
  if (setUsernameInputField) Subscribe(setUsernameInputField->onChanged, &PlayerProfileForm::AskForName);
  if (popupControl) popupControl->SetManualClose(firstUse);
  if (!AudioManager::instance) ShowPart(audioSettings, false);
  if (firstUse && player) SuggestName();
}

// While the name is free, the back key doesn't close the form.
void PlayerProfileForm::ShowNameChange(bool isFree) {
  const UserData& player = *UserData::Instance;
  SetText(usernameText,
          StandardUI::Scripts::Utils::TextStyles::ApplyUsernameStyle(player.Nickname(), player.IsBattlePassUnlocked()));
  SetText(popUpTitle, isFree ? Say("Name Selection") : Say("Settings"));
  ShowPart(confirmButton, isFree);
  ShowPart(premiumConfirmButton, !isFree);
  SetText(premiumButtonText, Say("Confirm: ") + std::to_string(NameChangePrice) + " <sprite=0>");
  if (isFree) OnFinishOpen.Add(this, &PlayerProfileForm::PreventClosing);
  EnableConfirm();
}

void PlayerProfileForm::AskForName() {
  SetNameInstructionText(InWhite(firstUse ? Say("Enter Your Username") : Say("Type A New Name:")));
}

// Fills in the name from the driving game, or a new one, so that one tap is enough.
void PlayerProfileForm::SuggestName() {
  if (!setUsernameInputField) return;
  const std::string name = nameInOtherGame.empty() ? NameGenerator::GenerateName(MaxNameLength, true) : nameInOtherGame;
  // Plain text has one byte per letter, so shortening it can't cut a letter in half.
  const bool isPlainText = UserData::SanitizeNickname(name) == name;
  setUsernameInputField->SetWords(isPlainText ? name.substr(0, size_t(MaxNameLength)) : name);
  OnFinishOpen.Add(setUsernameInputField.Get(), &TextField::EditAll);
}

void PlayerProfileForm::PreventClosing() { OverrideCanNativeClose(false); }

void PlayerProfileForm::CheckLanguageButton() {
  const bool translated = LocalizationManager::IsActive();
  ShowPart(languageButton, translated);
  if (translated && languageName)
    languageName->label = LocalizationManager::Instance()->CurrentLanguage().langaugeDisplayName;
}

void PlayerProfileForm::LocalizeEnterNameField() {
  if (setUsernameInputField && LocalizationManager::IsActive())
    setUsernameInputField->hint = SayTagged("txtEnterName", "Enter name");
}

void PlayerProfileForm::SetConfirm(bool interactable) {
  for (const Ref<Pressable>& button :
       {confirmButton, cloudConfirmButton, cloudPremiumConfirmButton, premiumConfirmButton, skipAccountButton})
    if (button) button->interactable = interactable;
}

void PlayerProfileForm::DebugAuthEnable() {
  using enum DebugView;
  const std::map<DebugView, const Parts*> layouts = {
      {EditorFirst, &editorFirstObj},   {EditorAuth, &editorAuthObj},   {EditorNoAuth, &editorNoAuthObj},
      {AndroidFirst, &androidFirstObj}, {AndroidAuth, &androidAuthObj}, {AndroidNoAuth, &androidNoAuthObj},
      {IOSFirst, &iosFirstObj},         {IOSAuth, &iosAuthObj},         {IOSNoAuth, &iosNoAuthObj},
      {NameSelect, &nameSelectObj}};
  for (const auto& [view, layout] : layouts) ShowParts(*layout, false);
  for (const auto& [view, layout] : layouts)
    if (view == debugView) ShowParts(*layout, true);
}

// --- Switches

void PlayerProfileForm::SetupToggles() {
  const auto setUp = [&](const Ref<Toggle>& toggle, const Ref<SceneObject>& mark, bool on, auto handler) {
    ShowPart(mark, on);
    if (!toggle) return;
    toggle->SetOn(on);
    Subscribe(toggle->onChanged, handler);
  };
  const AudioManager* audio = AudioManager::instance.Get();
  setUp(musicToggle, musicToggleOn, audio && !audio->MuteMusic(), &PlayerProfileForm::MusicToggled);
  setUp(sfxToggle, sfxToggleOn, audio && !audio->MuteSFX(), &PlayerProfileForm::SFXToggled);
  setUp(powerToggle, powerToggleOn, UserData::PowerSaveEnabled(), &PlayerProfileForm::PowerSaveToggled);
}

void PlayerProfileForm::MusicToggled(bool) {
  AudioManager* audio = AudioManager::instance.Get();
  if (audio) audio->ChangeAudioSettings(audio->MuteSFX(), !audio->MuteMusic());
  const bool isOn = audio && !audio->MuteMusic();
  if (isOn) Unmute();
  ShowPart(musicToggleOn, isOn);
}

void PlayerProfileForm::SFXToggled(bool) {
  AudioManager* audio = AudioManager::instance.Get();
  if (audio) audio->ChangeAudioSettings(!audio->MuteSFX(), audio->MuteMusic());
  const bool isOn = audio && !audio->MuteSFX();
  if (isOn) Unmute();
  ShowPart(sfxToggleOn, isOn);
}

void PlayerProfileForm::PowerSaveToggled(bool usePowerSave) {
  if (UserData::Instance) UserData::Instance->userDataInfo.manuallySetPowersave = true;
  UserData::SetPowerSaveEnabled(usePowerSave);
  ShowPart(powerToggleOn, usePowerSave);
}

// --- The name

void PlayerProfileForm::ContinueProfileCreation(bool chargePrice) {
  if (!setUsernameInputField || !UserData::Instance) return;
  const std::string typed = setUsernameInputField->Words();
  const std::string name =
      StandardUI::Scripts::Utils::TextStyles::ApplyUsernameStyle(UserData::SanitizeNickname(typed), false);
  setUsernameInputField->SetWords(name);
  const std::string issue = NameIssue(name, chargePrice);
  const bool lettersRemoved = name != Trimmed(typed);
  if (lettersRemoved && (issue.empty() || name.empty()))  // let the player check what is left
    return SetNameInstructionText(
        SayTagged("NameLetters", "<color=\"red\">Please use only the letters A to Z!</color>"));
  if (!issue.empty()) {
    SetNameInstructionText(issue);
    if (issue == NeedsInternet()) AllowClosing(issue);
    return;
  }
  DisableConfirm();
  UserData::Instance->UsernameTaken(name, [form = Ref(this), name, chargePrice](bool exists, int error) {
    if (form) return form->OnNameChecked(name, chargePrice, exists, error);
    SocialController::ClaimOwnName();  // the form is closed: take back the old name, which the check gave up online
  });
}

std::string PlayerProfileForm::NameIssue(const std::string& name, bool chargePrice) const {
  if (name.empty()) return SayTagged("NameEnterValid", "<color=\"red\">Please enter a valid Username!</color>");
  if (!NameFilter::IsAcceptable(name) || name.find_first_of("$#.[]") != std::string::npos)
    return SayTagged("NameInvalidWords", "<color=\"red\">Username contains invalid words!</color>");
  if (int(name.size()) > MaxNameLength)
    return SayTagged("NameMaxLength", "<color=\"red\">Name must be less than {0} characters!</color>", MaxNameLength);
  if (chargePrice && UserData::Instance && name == UserData::Instance->Nickname())
    return SayTagged("NameIsYours", "<color=\"red\">That's already your name!</color>");
  if (!HasInternet()) return NeedsInternet();
  if (chargePrice && (!UserData::Instance || UserData::Instance->PremiumCurrency() < NameChangePrice))
    return SayTagged("NameNotEnoughGems", "<color=\"red\">Not enough gems to change name!</color>");
  return {};
}

// Without a connection, the player may close the form and keep the current name. They are asked again next time.
void PlayerProfileForm::AllowClosing(const std::string& issue) {
  if (!firstUse) return;
  ShowPart(closeButton, true);
  OnFinishOpen.Remove(this, &PlayerProfileForm::PreventClosing);
  OverrideCanNativeClose(true);
  SetNameInstructionText(
      issue + "\n" +
      InWhite(SayTagged("txtNameKept",
                        "No internet, so you'll keep your guest name for now. You can choose a new one next time.")));
}

void PlayerProfileForm::OnNameChecked(const std::string& name, bool chargePrice, bool exists, int error) {
  using Answer = NicknameController::UsernameFetchError;
  EnableConfirm();
  if (IsOneOf(Answer(error), {Answer::ErrorNotInit, Answer::ErrorExceptionWhileChecking})) {
    const std::string issue = SayTagged("NameServerFail", "<color=\"red\">Cannot connect to server!</color>");
    SetNameInstructionText(issue);
    return AllowClosing(issue);
  }
  if (Answer(error) == Answer::ErrorUsernameNullOrEmpty) return SetNameInstructionText(NameIssue("", false));
  if (exists)
    return SetNameInstructionText(SayTagged("NamePickUnique", "<color=\"red\">Please Pick A Unique Username!</color>"));

  UserData* player = UserData::Instance.Get();
  if (!player) return;
  if (chargePrice) {
    if (!player->Pay(UserData::Currency::Gems, NameChangePrice)) return SetNameInstructionText(NameIssue(name, true));
    player->userDataInfo.paidForNameChange = true;
  }
  ApplyName(name);
}

void PlayerProfileForm::ApplyName(const std::string& name) {
  UserData& player = *UserData::Instance;
  player.userDataInfo.firebaseUniqueId = name;
  player.SetNickname(name);
  if (const StandardUIController* menus = StandardUIController::IfAvailable())
    SetText(menus->menuUsername,
            StandardUI::Scripts::Utils::TextStyles::ApplyUsernameStyle(name, player.IsBattlePassUnlocked()));
  CloseWindow();
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::UsernameSet);
  player.SaveUserData(true);
}

// Tells new players once that this game has its own coins, since they may have thousands in the driving game.
void PlayerProfileForm::FinishClose() {
  const bool showNotice = firstUse && QvPrefs::GetInt(ownCoinsNoticeShown) == 0;
  QvWindow::FinishClose();
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (!showNotice || !menus || !menus->toasterManager) return;
  QvPrefs::SetInt(ownCoinsNoticeShown, 1);
  ToastInMenu(SayTagged("txtOwnPurse", "Welcome, {0}! Feast Lane has its own coins.",
                        UserData::FinishedLoading() ? UserData::Instance->Nickname() : ""));
}

// --- The account

void PlayerProfileForm::SignOut() { UserData::SetAutoLogin(false); }
void PlayerProfileForm::StopAutoSignIn() { UserData::SetAutoLogin(false); }
