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

// The service takes a while to let go; only then can it be asked for the next region.
void RegionSelectController::ChangeRegion(const std::string& regionCode) {
  UserData* player = UserData::Instance.Get();
  if (!player || regionCode == player->userDataInfo.regionPref) return;
  player->userDataInfo.regionPref = regionCode;
  player->SaveUserData(true);

  QvPhotonManager* online = QvPhotonManager::Instance.Get();
  if (!online || !online->Rooms().Ready()) return;
  online->Rooms().Disconnect();
  online->Run([online]() -> Routine {
    constexpr float patience = 10;  // seconds
    co_await Until([online] { return online->Rooms().Now() == services::rooms::RoomClient::State::Offline; }, patience);
    online->PhotonConnectionManager().ConnectToPhotonServer();
  });
}
