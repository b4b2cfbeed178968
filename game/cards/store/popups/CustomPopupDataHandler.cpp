#include "game/cards/store/popups/CustomPopupDataHandler.h"

#include "game/cards/record/player/Session.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

bool IsDueNow(const CustomPopupInfo& popup) {
  const UserData& user = *UserData::Instance;
  const int trophies = user.TotalTrophies();
  const Session* session = user.Session();
  if (!popup.enabled || !popup.IsActive()) return false;
  if (trophies < popup.minTrophies || trophies > popup.maxTrophies) return false;
  if (popup.maxTimesShown >= 0 && QvPrefs::GetInt(popup.GetPlayerPrefKey()) >= popup.maxTimesShown) return false;
  if (popup.oncePerSession && session && session->SurfacedCustomPopup) return false;
  if (popup.skipAndroid) return false;
  if (popup.activeEventType >= 1 && !user.HasStartedEvent(EventID(popup.activeEventType))) return false;
  if (user.userDataInfo.userSpecialEventsHistory.contains(popup.unlessEntered)) return false;
  return popup.activeEventUniqueID.empty() || user.HasStartedEvent(popup.activeEventUniqueID);
}

}  // namespace

bool CustomPopupInfo::IsActive() const {
  const int64_t now = GameClock::UtcNowTicks();
  return !timeRestricted || (startTime <= now && now <= endTime);
}

CustomPopupDataHandler& CustomPopupDataHandler::Instance() {
  static CustomPopupDataHandler handler = [] {
    CustomPopupDataHandler loaded;
    AssetManager* assets = AssetManager::IfAvailable();
    const auto text = assets ? assets->LoadCustomPopupData() : std::nullopt;
    CustomPopupInfos infos;
    if (!text || text->empty())
      Log("Empty content in CustomPopupData Json.");
    else if (Guard("[CustomPopupData]", [&] { FromText(*text, "CustomPopupData", infos); }))
      loaded.popupCatalog = std::move(infos);
    return loaded;
  }();
  return handler;
}

CustomPopupInfo CustomPopupDataHandler::GetPopupToShow() const {
  if (!popupCatalog || !UserData::FinishedLoading()) return {};
  const auto found = std::ranges::find_if(popupCatalog->customPopupInfos, IsDueNow);
  return found == popupCatalog->customPopupInfos.end() ? CustomPopupInfo() : *found;
}
