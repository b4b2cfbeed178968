#pragma once
#include <filesystem>

#include "game/Game.h"

// Exports the player's stored data into a single file, which can be mailed to support.
class SaveGrabber {
 public:
  enum class SaveStatus { SUCCESS, ERR_NO_SPACE, ERR_OTHER };
  struct Export {
    SaveStatus status = SaveStatus::SUCCESS;
    std::string text;  // the path of the file, or what went wrong
  };
  static void RegisterSavePath(const std::filesystem::path& path);  // adds a file to the export
  static Export GenerateTempExport();                               // replaces the previous one
  static std::string TokenizePath(std::string path);  // the path, with tokens for what differs between devices
};
