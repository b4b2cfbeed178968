#include "game/driving/progression/crates/ModsButton.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/crates/BonusPartsPopup.h"

REGISTER(ModsButton)

void ModsButton::OnEnable() {
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) {
    Subscribe(player->OnBonusPartApplied, &ModsButton::ShowCount);
    Subscribe(player->OnCarBonusPartObtained, &ModsButton::ShowCount);
  }
  ShowCount();
}

void ModsButton::ShowCount() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  int parts = 0;
  if (player && player->CurrentCarId() != -1)
    for (const auto& stack : player->GetUnusedBonusPartsForCarAndPartName(player->CurrentCarId(), partName))
      parts += stack.second;
  ShowPart(countMark, parts > 0);
  SetText(count, std::to_string(parts));
}

void ModsButton::OnClick() {
  if (BonusPartsPopup* popup = Find<BonusPartsPopup>(Inactive::Include)) popup->OpenBonusPartsPopup(partName);
}
