#include "game/cardgame/menus/settings/RegionSelectController.h"

#include "game/cardgame/record/player/UserData.h"
#include "game/online/social/CloudRegion.h"
#include "game/online/social/QvPhotonConnectionManager.h"
#include "game/online/social/QvPhotonManager.h"
#include "services/Settings.h"

REGISTER(RegionSectionScript)
REGISTER(RegionSelectController)

void RegionSectionScript::OnCreate() {
  if (selectButton) selectButton->onClick.Add(this, &RegionSectionScript::UpdateRegionSelection);
}
void RegionSectionScript::UpdateRegionSelection() {
  if (Controller) Controller->UpdateSections(regionCode);
}
void RegionSectionScript::SetMarked(bool marked) {
  ShowPart(selectButton, !marked);
  ShowPart(selectedButton, marked);
}

void RegionSelectController::InitSections() {
  if (!RegionSectionPrefab || !RegionSelectContent) return;
  if (regionCodes.empty())
    for (const auto& [code, address] : Settings::Get<OrderedMap<std::string, std::string>>("rooms.regions"))
      regionCodes.push_back(code);
  currentSelection = UserData::Instance ? UserData::Instance->userDataInfo.regionPref : "";
  ShowRows(activeScripts, regionCodes, RegionSectionPrefab.Get(), RegionSelectContent.Get(),
           [&](RegionSectionScript& row, const std::string& code) {
             row.Controller = this;
             row.regionCode = code;
             row.SetMarked(code == currentSelection);
             Write(row.regionName, CloudRegion::GetNameForRegionCode(code));
           });
}

void RegionSelectController::UpdateSections(const std::string& selectionCode) {
  for (const Ref<RegionSectionScript>& row : activeScripts)
    if (row) row->SetMarked(row->regionCode == selectionCode);
  currentSelection = selectionCode;
}

void RegionSelectController::ChangeRegion(const std::string& regionCode) {
  const UserData* player = UserData::Instance.Get();
  if (player && QvPhotonManager::Instance && regionCode != player->userDataInfo.regionPref)
    QvPhotonManager::Instance->ChangeRegion(regionCode);
}
