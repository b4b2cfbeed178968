#include "game/driving/screens/map/EntryPanel.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/text/Say.h"

REGISTER(EntryPanel)

void EntryPanel::SetEntry(const SharedMission& mission) {
  missionData = mission;
  hasFreeEntryFee = mission && mission->conditions.count(ConditionType::RefreshTime);
  UpdatePanel();
}

void EntryPanel::UpdatePanel() {
  const PlayerInfo* player = PlayerInfo::IfAvailable();
  const bool free = missionData && hasFreeEntryFee && player && !player->IsMissionFreeAttemptOnCooldown();
  const bool mustPay = missionData && !free;
  const auto showCost = [&](const Ref<SceneObject>& part, const Ref<Text>& amount, ResourceType kind) {
    const bool shown = mustPay && missionData->cost.rType == kind;
    ShowPart(part, shown);
    if (shown && amount) amount->SetWords(std::to_string(missionData->cost.value));
  };
  ShowPart(freeEntryObj, free);
  showCost(coinEntryObj, coinAmount, ResourceType::Coin);
  showCost(diamondEntryObj, diamondAmount, ResourceType::Diamond);
  showCost(gasEntryObj, gasAmount, ResourceType::Gas);
  if (entryText && missionData)
    entryText->SetWords(missionData->cost.rType == ResourceType::Gas ? SayTagged("txtGasUsage", "GAS USAGE")
                                                                     : SayTagged("txtEntryFee", "ENTRY FEE"));
  const int attempts = player ? player->EventAttempts() : 0;
  const bool showAttempts = mustPay && missionData->cost.rType == ResourceType::EventAttempt &&
                            (attempts > 0 || showEventAdmissionsEntryIfNoneLeft);
  ShowPart(eventAdmissionEntryObj, showAttempts);
  if (!showAttempts || !eventAdmissionEntryText) return;
  eventAdmissionEntryText->SetWords(Say("{0} LEFT", attempts));
  eventAdmissionEntryText->colour = attempts ? Colour{1, 1, 1, 1} : noEventAdmissionsTextColor;
}

void EntryPanel::OnUpdate() {
  if (hasFreeEntryFee && Time::frame % 10 == 0) UpdatePanel();  // the free attempt may come back at midnight
}
