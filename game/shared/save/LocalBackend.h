#pragma once
#include <filesystem>

#include "game/shared/save/SaveBackend.h"

namespace StandardModules::SaveSystem::Backends {

// Keeps every save file as one file on the device, compressed and enciphered: 16 random bytes, then AES over gzip over
// the document's text. The previous version stays beside it as NAME.old. All files that changed are stored as one step,
// on a thread of its own, since writing takes longer than a frame may.
class LocalBackend : public SaveBackend, public Object {
 public:
  void Load() override;
  void Save() override;
  void Delete(SaveFile& file) override;
  void Finish() override;

  enum class Trouble {
    Restored,  // from the previous version
    Missing,
    Damaged,  // and there is no previous version that can be read
    Closed    // the file exists and may be whole, but cannot be opened now
  };
  using Troubles = OrderedMap<std::string, Trouble>;
  Troubles troubles;  // what was wrong when loading, by file
  static bool IsUnread(Trouble trouble) { return trouble == Trouble::Damaged || trouble == Trouble::Closed; }

  bool MetaIsMissing() const;  // then nobody knows when the files here were last saved

  static std::string Encode(std::string_view text);
  static std::optional<std::string> Decode(std::string_view bytes);
  static bool IsFileName(std::string_view name);  // letters, digits, _ and - only: it may come from outside

 private:
  void LoadFile(const std::string& name);
  void Saved(const std::vector<std::string>& names, bool stored);
};

}  // namespace StandardModules::SaveSystem::Backends
