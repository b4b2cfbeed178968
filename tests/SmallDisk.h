#pragma once
#include <sched.h>
#include <sys/mount.h>

#include <filesystem>
#include <fstream>
#include <string>

// A disk of that many MiB in the place of the temporary folder, for this process alone. It has to be there before the
// game has made its data folder or a thread. Only some accounts may do that; for others it is not `There`.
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
    std::ofstream file(Filling());
    const std::string page(4096, 'x');
    while (file.write(page.data(), std::streamsize(page.size())).flush()) {
    }
  }
  void MakeRoom() const { std::filesystem::remove(Filling()); }

 private:
  static std::filesystem::path Filling() { return std::filesystem::temp_directory_path() / "filling"; }
  bool there = false;
};
