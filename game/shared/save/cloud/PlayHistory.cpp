#include "game/shared/save/cloud/PlayHistory.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "game/shared/save/SaveFileManager.h"

// A copy of the data folder elsewhere counts as another device, although it contains the same device id.
std::string& PlayHistory::ThisDevice() {
  static std::string id = ToHex(Md5(Device::Id() + Files::Read("/etc/machine-id").value_or("") +
                                    std::filesystem::absolute(Files::DataFolder()).string()));
  return id;
}

// Saves of earlier versions of the game have no history. They only contain when the game was saved, not where.
PlayHistory::PlayHistory(SaveFile& meta) : saves(meta.Get<decltype(saves)>(Key)) {
  if (meta.IsSet(Key)) return;
  const auto times = meta.Get<OrderedMap<std::string, int64_t>>(SaveFileManager::KeyLastSave);
  if (const int64_t saved = LookupOr(times, PlayersFile, 0)) saves["unknown"] = saved;
}

void PlayHistory::Played(int64_t when) {
  int64_t& last = saves[ThisDevice()];
  last = std::max(when, last + 1);  // the clock may have been set back
}

void PlayHistory::Add(const PlayHistory& other) {
  for (const auto& [device, when] : other.saves) saves[device] = std::max(saves[device], when);
}

bool PlayHistory::Includes(const PlayHistory& other) const {
  return std::all_of(other.saves.begin(), other.saves.end(),
                     [this](const auto& save) { return LookupOr(saves, save.first, 0) >= save.second; });
}
