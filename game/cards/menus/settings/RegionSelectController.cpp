#include "game/cards/menus/settings/RegionSelectController.h"

#include "game/cards/online/CloudRegion.h"
#include "game/cards/online/QvPhotonConnectionManager.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "services/Settings.h"
#include "services/rooms/RoomClient.h"

REGISTER(RegionSectionScript)
REGISTER(RegionSelectController)

namespace {

// The region that the player has chosen, otherwise the one that the game has connected to by itself.
std::string RegionInUse() {
  const std::string chosen = UserData::Instance ? UserData::Instance->userDataInfo.regionPref : "";
  if (!chosen.empty() || !QvPhotonManager::Instance) return chosen;
  return QvPhotonManager::Instance->Rooms().Region();
}

}  // namespace

void RegionSectionScript::OnCreate() {
  if (selectButton) selectButton->onClick.Add(this, &RegionSectionScript::UpdateRegionSelection);
}
void RegionSectionScript::UpdateRegionSelection() {
  if (!Controller) return;
  const bool byKey = Control::Focused() == selectButton.Get();
  Controller->UpdateSections(regionCode);  // hides the button, which would lose the focus
  if (byKey) Control::SetFocus(Controller->useButton.Get());
}
void RegionSectionScript::Show(bool selected, bool inUse) {
  ShowPart(inUseMark, inUse);
  ShowPart(selectButton, !selected);
  ShowPart(selectedButton, selected);
}

void RegionSelectController::InitSections() {
  if (!RegionSectionPrefab || !RegionSelectContent) return;
  if (regionCodes.empty())
    for (const auto& [code, address] : Settings::Get<OrderedMap<std::string, std::string>>("rooms.regions"))
      regionCodes.push_back(code);
  ShowRows(activeScripts, regionCodes, RegionSectionPrefab.Get(), RegionSelectContent.Get(),
           [&](RegionSectionScript& row, const std::string& code) {
             row.Controller = this;
             row.regionCode = code;
             SetText(row.regionName, CloudRegion::GetNameForRegionCode(code));
           });
  UpdateSections(UserData::Instance ? UserData::Instance->userDataInfo.regionPref : "");
}

void RegionSelectController::UpdateSections(const std::string& selectionCode) {
  const std::string inUse = RegionInUse();
  for (const Ref<RegionSectionScript>& row : activeScripts)
    if (row) row->Show(row->regionCode == selectionCode, row->regionCode == inUse);
  currentSelection = selectionCode;
  if (useButton) useButton->interactable = !selectionCode.empty() && selectionCode != inUse;
}

void RegionSelectController::ConfirmSelection() {
  ChangeRegion(currentSelection);
  UpdateSections(currentSelection);
  ToastInMenu(SayTagged("txtSwitchingRegions", "Switching regions..."));
}

void RegionSelectController::ChangeRegion(const std::string& regionCode) {
  const UserData* player = UserData::Instance.Get();
  if (player && QvPhotonManager::Instance && regionCode != player->userDataInfo.regionPref)
    QvPhotonManager::Instance->ChangeRegion(regionCode);
}
