#pragma once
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

  // What was wrong when loading: files that gave way to the version before, that are gone, and that cannot be read.
  std::vector<std::string> restored, missing, unreadable;

  static std::string Encode(std::string_view text);
  static std::optional<std::string> Decode(std::string_view bytes);
  static bool IsFileName(std::string_view name);  // letters, digits, _ and - only: it may come from outside

 private:
  void LoadFile(const std::string& name);

  std::future<std::vector<std::string>> _writing;  // gives the files that could not be written
  int _saves = 0;
};

}  // namespace StandardModules::SaveSystem::Backends
