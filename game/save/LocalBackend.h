#pragma once
#include <filesystem>
#include <future>

#include "game/save/SaveBackend.h"

namespace StandardModules::SaveSystem::Backends {

// Keeps every save file as one file on the device, compressed and enciphered: 16 random bytes, then AES over gzip over
// the document's text. The version before the last stays beside it as NAME.old. Enciphering and writing take longer
// than a frame may, so they have a thread of their own.
class LocalBackend : public SaveBackend, public Object {
 public:
  void Load() override;
  void Save() override;
  void Delete(SaveFile& file) override;
  void Finish() override;

  enum class Trouble {
    Restored,  // it gave way to the version before
    Missing,
    Damaged,  // and so is the version before
    Closed    // it is there and may be whole, but cannot be opened now
  };
  OrderedMap<std::string, Trouble> troubles;  // what was wrong when loading, by file
  static bool IsUnread(Trouble trouble) { return trouble == Trouble::Damaged || trouble == Trouble::Closed; }

  static std::string Encode(std::string_view text);
  static std::optional<std::string> Decode(std::string_view bytes);
  static bool IsFileName(std::string_view name);  // letters, digits, _ and - only: it may come from outside

 private:
  enum class Content { None, Whole, Damaged, Closed };
  static Content Read(const std::string& name, const std::filesystem::path& from);
  void LoadFile(const std::string& name);

  std::future<std::vector<std::string>> _writing;  // gives the files that could not be written
  int _saves = 0;
};

}  // namespace StandardModules::SaveSystem::Backends
