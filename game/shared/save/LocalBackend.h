#pragma once
#include <filesystem>

#include "game/shared/save/SaveBackend.h"

namespace StandardModules::SaveSystem::Backends {

// Stores each save file on the device, compressed and encrypted: 16 random bytes, followed by the gzipped and
// AES-encrypted text. The previous version is kept next to it as NAME.old. All changed files are written together, all
// or none. That happens on another thread, because it would take too long for a frame.
class LocalBackend : public SaveBackend, public Object {
 public:
  void Load() override;
  void Save() override;
  void Delete(SaveFile& file) override;
  void Finish() override;

  enum class Trouble {
    Restored,  // from the previous version
    Missing,
    Damaged,  // and the previous version can't be read, either
    Closed    // can't be opened now, but may be intact
  };
  using Troubles = OrderedMap<std::string, Trouble>;
  Troubles troubles;  // what went wrong when loading, by file
  static bool IsUnread(Trouble trouble) { return trouble == Trouble::Damaged || trouble == Trouble::Closed; }

  bool MetaIsMissing() const;  // "meta" says when the other files were last saved

  // These files may start empty if both versions are damaged, because players lose nothing.
  static constexpr const char *adCounters = "AdsTrackingInfov3", *botScores = "RushRivals";

  static std::string Encode(std::string_view text);
  static std::optional<std::string> Decode(std::string_view bytes);
  static bool IsFileName(std::string_view name);  // letters, digits, _ and - only; names can come from the cloud

 private:
  void LoadFile(const std::string& name);
  void WriteFinished(const std::vector<std::string>& names, bool stored);
};

}  // namespace StandardModules::SaveSystem::Backends
