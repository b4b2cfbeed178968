#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/OpenAddress.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/NetworkInfo.h"
#include "game/shared/save/SaveFileManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/NativeDialog.h"
#include "services/Settings.h"
#include "services/rooms/RoomClient.h"

// Problems that stop the game, at the start or later, and the dialogs that explain them: no connection, a full disk, an
// outdated version, damaged data, a second device.
namespace {

// Even a full disk has room for an empty file.
bool IsWriteProtected(const std::filesystem::path& folder) {
  const auto file = folder / "SpaceCheck";
  const bool written = Files::Write(file, "");
  Files::Delete(file);
  return !written;
}

}  // namespace

// Returns whether there are connection issues. Tells the player about them unless the game can be played offline.
bool QvGameManager::CheckForConnectionIssues() {
  const bool reachable = NetworkInfo::Instance()->InternetReachable();
  if (!IsOfflineMode && remoteConfig == RemoteConfigStatus::Success && reachable) return false;
  // Each decimal digit stands for one cause. The header of NetworkInfo shows which ones are taken.
  int code = NetworkInfo::Instance()->GetErrorCode();
  if (timeElapsedConnCheck > connectionTimeout) code += 1;
  if (remoteConfig == RemoteConfigStatus::Pending) code += 10;
  if (remoteConfig == RemoteConfigStatus::Failed) code += 100;
  if (!servicesReady) code += 10'000'000;
  if (!allowOfflineMode) DisplayWifiErrorMessage(code);
  return true;
}

void QvGameManager::DisplayWifiErrorMessage(int errorCode) {
  if (std::exchange(connectionPopupShowing, true)) return;
  ShowNativeDialog({"txtConnectionError", "Connection Error"},
                   {"txtConnectionErrorCode", "Please try again! \nError Code: {0}"}, {"txtOK", "QUIT"},
                   {this,
                    [this] {
                      connectionPopupShowing = false;
                      QuitGame();
                    }},
                   std::to_string(errorCode));
}

void QvGameManager::StartConnectionPings() {
  Log("Starting connection pings.");
  if (CloudSaveSourceOfTruth) NetworkInfo::Instance()->StartRoutine();
}
void QvGameManager::StopConnectionPings() {
  Log("Stopping connection pings.");
  NetworkInfo::Instance()->StopRoutine();
}

bool QvGameManager::ConnectionCheck() {
  if (ForceConnCheckSuccess || NetworkInfo::Instance()->InternetReachable()) return true;
  LogError("[Pings] Connection Failed! - Do nothing");
  return false;
}

// The system may report free space that the game isn't allowed to use, so this writes a test file.
bool QvGameManager::IsFreeSpaceEnough() {
  if (minimumSpace <= 0) return true;
  const int64_t freeBytes = Files::FreeBytes();
  if (freeBytes >= 0 && freeBytes < minimumSpace) return false;
  constexpr int64_t maxTestSize = 16 << 20;  // bytes
  const auto file = Files::DataFolder() / "SpaceCheck";
  const bool enough = Files::Write(file, std::string(size_t(std::min(minimumSpace, maxTestSize)), '\0'));
  Files::Delete(file);
  return enough;
}

void QvGameManager::ShowNotEnoughSpace(Action<> onOkay) {
  const DeviceProfile& device = Device::Profile();
  constexpr int64_t mebibyte = 1 << 20;
  StandardModule::PlayerStat::Report("not_enough_storage",
                                     {.type = fmt::format("{}_{}", Files::FreeMiB(), Files::TotalBytes() / mebibyte),
                                      .type_2 = fmt::format("{}_{}", device.model, device.memoryMiB),
                                      .game_mode = std::to_string((minimumSpace + mebibyte - 1) / mebibyte),
                                      .currentLevel = IsOfflineMode,
                                      .moves = IsOfflineMode ? 0 : int(NetworkInfo::GetNetworkType())});
  if (IsWriteProtected(Files::DataFolder()))
    return ShowNativeDialog({"txtNoAccessTitle", "No access"},
                            {"txtNoAccessDesc", "The game isn't allowed to save data in its folder:\n{0}"},
                            {"txtOK", "OK"}, std::move(onOkay), Files::DataFolder().string());
  ShowNativeDialog({"txtNotEnoughSpaceTitle", "Not enough space"},
                   {"txtNotEnoughSpaceDesc", "There is not enough space for storing your game data."}, {"txtOK", "OK"},
                   std::move(onOkay));
}

// Saving may work at the second attempt, unless the disk is full. If it fails again, the player is told, but only once
// per run. The game is paused while they free up space, so that they don't lose a race. Then everything is saved again.
void QvGameManager::OnNotStored(int failuresInARow) {
  if (failuresInARow == 1 && !WriteQueue::DiskIsFull()) return SaveFileManager::SaveNow();
  if (std::exchange(diskFullReported, true)) return;
  if (!services::rooms::RoomClient::AnyInRoom()) diskFullHold.Hold();  // other players can't wait
  ShowNotEnoughSpace({this, [this] {
                        diskFullHold.Release();
                        SaveFileManager::SaveNow();
                      }});
}

void QvGameManager::CheckForForceUpdateLatestGameVersion() {
  if (std::exchange(askedToUpdate, true)) return;
  updateDialogHold.Hold();
  ShowNativeDialog({"txtUpdateRequired", "Update required"},
                   {"txtUpdateMessage", "Please visit the store!\nUpdate help: {0}"}, {"txtUpdate", "Update"},
                   {this,
                    [this] {
                      updateDialogHold.Release();
                      askedToUpdate = false;
                      OpenAddress(GetUpdateGameLink());
                      RecheckStage();  // asks again if the player returns without the update
                    }},
                   Settings::Text("support.updateHelp"));
}

void QvGameManager::ShowDataError() {
  ShowNativeDialog({"Data Error", "Data Error"},
                   {"", "An issue occurred loading your data. Please send us an email so we can get this fixed ASAP!"},
                   {"Email Support", "Email Support"},
                   {this, [this] {
                      OpenContactEmail(Device::productName + " Save Error", Settings::Text("support.address"));
                      RecheckStage();  // shows the dialog again, because the game can't continue without the data
                    }});
}

void QvGameManager::OnSaveSessionConflict() {
  SystemDialog::Show("Playing on Another Device",
                     "Your progress was opened on another device. Restart the game to continue with your latest "
                     "progress.",
                     {.text = "Close Game", .action = [] { App::Quit(); }, .costs = true});
}
