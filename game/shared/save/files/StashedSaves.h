#pragma once
#include <filesystem>

#include "game/Game.h"

namespace StandardModules::Utils::QvFiles {

// Keeps the card game's save data of players who have signed out, because the cloud has no copy of it. The next player
// starts from scratch, unless a guest had played here before. The data is restored when its owner signs in again.
class StashedSaves {
 public:
  static std::filesystem::path Folder();  // contains a folder for each of these players
  static bool Any();                      // whether there are such players
  // Moves the current data there. Nothing may be saved in this run after that, see FileSave::isReadOnlyMode.
  static void Put(const std::string& account);
  // Restores an account's data, before anything is loaded. Data of a guest who has played since then is kept, too,
  // because there is no other copy. The guest gets it back when that account signs out.
  static void Restore(const std::string& account);
};

}  // namespace StandardModules::Utils::QvFiles

using StandardModules::Utils::QvFiles::StashedSaves;
