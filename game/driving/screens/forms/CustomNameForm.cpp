#include "game/driving/screens/forms/CustomNameForm.h"

#include "engine/base/Format.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/NameFilter.h"
#include "game/shared/core/text/Say.h"

REGISTER(CustomNameForm)

void CustomNameForm::OnCreate() {
  // Otherwise the next name would seem to be refused, too.
  usernameText->onChanged.Add(this, [this](const std::string&) { SetText(nameInstructionsPrompt, ""); });
}

void CustomNameForm::OnEnable() {
  QvDialogMono::OnEnable();
  SetText(nameInstructionsPrompt, "");
  if (const PlayerInfo* player = PlayerInfo::IfAvailable()) usernameText->SetWords(player->Nickname());
  usernameText->EditAll();
}

void CustomNameForm::OnAndroidBackButtonPressed() {
  QvDialogMono::OnAndroidBackButtonPressed();
  CanvasManager::Instance()->ShowSettingsPopup();  // the form was opened from there
}

void CustomNameForm::SetUsername() {
  const std::string name(Trimmed(usernameText->Words()));
  if (name.empty()) return;
  if (!NameFilter::IsAcceptable(name)) {
    SetText(nameInstructionsPrompt, "<color=red>" + Say("Please Pick Another Username!") + "</color>");
    return usernameText->EditAll();
  }
  SetText(nameInstructionsPrompt, "");
  if (PlayerInfo::Available()) PlayerInfo::Instance()->userData->nickname = name;
  OnAndroidBackButtonPressed();  // returns to the settings
}
