#pragma once
#include <filesystem>

#include "game/Game.h"

namespace StandardModules::Utils::QvFiles {

// What a player has in the card game has no copy in the cloud. When he signs out it is put aside for his account, so
// that the next player begins anew, and he finds it again when he is back.
class RecordsAside {
 public:
  static std::filesystem::path Folder();  // with a folder for each player who has left
  // Nothing may be stored afterwards in this run, see FileSave::isReadOnlyMode.
  static void Put(const std::string& account);
  // Before anything is loaded. What a guest has won meanwhile is put aside, too: there is no other copy.
  static void TakeUp(const std::string& account);
};

}  // namespace StandardModules::Utils::QvFiles

using StandardModules::Utils::QvFiles::RecordsAside;
