#pragma once
#include <sched.h>
#include <sys/mount.h>

#include <filesystem>
#include <fstream>
#include <string>

// Mounts a small disk over the temporary folder, for this process only; `size` is in MiB. Create it before the game
// creates its data folder or a thread. Only some accounts are allowed to do this; for others, There() returns false.
class SmallDisk {
 public:
  explicit SmallDisk(int size) {
    const std::string folder = std::filesystem::temp_directory_path(), options = "size=" + std::to_string(size) + "m";
    there = (::unshare(CLONE_NEWNS) == 0 || ::unshare(CLONE_NEWUSER | CLONE_NEWNS) == 0) &&
            ::mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
            ::mount("tmpfs", folder.c_str(), "tmpfs", 0, options.c_str()) == 0;
  }
  bool There() const { return there; }
  void Fill() const {
    std::ofstream file(FillerFile());
    const std::string page(4096, 'x');
    while (file.write(page.data(), std::streamsize(page.size())).flush()) {
    }
  }
  void MakeRoom() const { std::filesystem::remove(FillerFile()); }

 private:
  static std::filesystem::path FillerFile() { return std::filesystem::temp_directory_path() / "filling"; }
  bool there = false;
};
