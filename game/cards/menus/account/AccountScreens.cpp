#include "game/cards/menus/account/AccountScreens.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(TwoSavesScreen)
REGISTER(AccountWarningScreen)
REGISTER(DeviceWarningScreen)
REGISTER(NameSelectPopup)
REGISTER(SignInScreen)
REGISTER(PreloadSignIn)

// --- Two saves

void TwoSavesScreen::HideTrophies() {
  ShowPart(localTrophyObj, false);
  ShowPart(remoteTrophyObj, false);
}
void TwoSavesScreen::SetLocalTrophy(const std::string& trophies) {
  ShowPart(localTrophyObj, true);
  SetText(localTrophies, trophies);
}
void TwoSavesScreen::SetRemoteTrophy(const std::string& trophies) {
  ShowPart(remoteTrophyObj, true);
  SetText(remoteTrophies, trophies);
}

// --- Cloud or device

void AccountWarningScreen::OnEnable() {
  QvWindow::OnEnable();
  CheckOptions();
}

void AccountWarningScreen::CheckOptions() {
  const UserData* player = UserData::Instance.Get();
  if (player && player->Arena() >= minArenaForAllOptions && !UIDMismatched)
    EnableAllOptions();
  else
    EnableSingleOption();
}

void AccountWarningScreen::EnableAllOptions() {
  ShowPart(overrideRemoteSaveButton, true);
  SetText(warningMessage, SayTagged(allOptionTag, allOptionMessage));
}
void AccountWarningScreen::EnableSingleOption() {
  ShowPart(overrideRemoteSaveButton, false);
  SetText(warningMessage, SayTagged(singleOptionTag, singleOptionMessage));
}

void AccountWarningScreen::CheckExistingUID(const std::string& newUID) {
  const std::string known = UserData::UserUID();
  UIDMismatched = !known.empty() && known != newUID;
  if (UIDMismatched) CheckOptions();
}

void AccountWarningScreen::OverrideSignIn() {
  CloseWindow();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  const std::string name = UserData::Instance ? UserData::Instance->Nickname() : "";
  const Action<> cancelled([self = Ref(this)] {
    if (self) self->CloseWindow();
    ToastInMenu(SayTagged("txtCancelSignIn", "Cancelled sign-in!"));
  });
  menus->ShowGenericPopup({.title = SayTagged("txtKeepLocal", "Keep Local Save"),
                           .message = SayTagged("txtKeepLocalMsg",
                                                "Keep {0} from your Local Save?\n(This will delete account "
                                                "from your Online Save)",
                                                name),
                           .ok = SayTagged("txtContinue", "Continue"),
                           .cancel = SayTagged("txtCancel", "Cancel"),
                           .onCancel = cancelled,
                           .alreadyLocalized = true});
}

// --- Signing in

void SignInScreen::OnCreate() {
  object->KeepAcrossScenes();
  ellipsesCount = defaultEllipses;
  SetText(workingMessage, GetWorkingMessage());
  ShowPart(debugContainer, false);
}

std::string SignInScreen::GetWorkingMessage() const {
  return SayTagged("txtSigningIn", "Signing In") + std::string(size_t(std::max(ellipsesCount, 0)), '.');
}

void SignInScreen::OnUpdate() {
  ellipsesTimer += Time::delta;
  if (ellipsesTimer < ellipsesDelay) return;
  ellipsesTimer = 0;
  ellipsesCount = ellipsesCount < maxEllipses ? ellipsesCount + 1 : defaultEllipses;
  SetText(workingMessage, GetWorkingMessage());
}

void SignInScreen::ShowFile(const Ref<Text>& line, const char* file, bool success) {
  SetText(line, std::string(file) + (success ? " Success" : " Faulted"));
}

// --- The first start

void PreloadSignIn::OnStart() {
  QvWindow::OnStart();
  if (!UserData::Instance) return CloseWindow();
  ShowPart(AndroidButton, true);
  ShowPart(IOSButton, false);
  ShowPart(EditorButton, false);
}

void PreloadSignIn::SignInAndroid() {
  if (!waitingForAuthResult) CloseWindow();
}
void PreloadSignIn::SignInIOS() {
  if (!waitingForAuthResult) CloseWindow();
}
void PreloadSignIn::SignInEditor() {
  if (!waitingForAuthResult) Log("[SignIn] Sign in Editor");
}
void PreloadSignIn::PlayAsGuest() {
  if (waitingForAuthResult) return;
  Log("[SignIn] Play as guest");
  CloseWindow();
}

void PreloadSignIn::WaitForAuthResult(bool state) {
  waitingForAuthResult = state;
  ShowPart(SigningInObj, state);
}

void PreloadSignIn::FinishClose() {
  QvPrefs::SetInt(SignInKey, 1);
  onSignInFlowFinishes();
  QvWindow::FinishClose();
}

bool PreloadSignIn::ShouldShowPreloadWarning() {
  if (QvPrefs::GetInt(UpgradeKey) != 0) return false;
  QvPrefs::SetInt(UpgradeKey, 1);
  return true;
}
