// Copies the fonts of the theme and their licences from the packages that tools/setup.sh installs.
#include "tools/Table.h"

namespace fs = std::filesystem;

namespace {

// The package and folder can differ: folder is looked up below the system's truetype directory,
// package below /usr/share/doc.
struct Font {
  std::string package, folder, file;
};
FIELDS(Font, package, folder, file)

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  const fs::path folder = out / "fonts";
  fs::create_directories(folder);
  const auto copy = [](const fs::path& from, const fs::path& to) {
    if (!fs::exists(from))
      throw std::runtime_error(from.string() + " is missing: run tools/setup.sh, or correct fonts.json");
    // Without overwrite_existing, a second run into the same output would throw.
    fs::copy_file(from, to, fs::copy_options::overwrite_existing);
  };
  for (const Font& font : ReadTable<std::vector<Font>>(content / "theme/fonts.json")) {
    copy(fs::path("/usr/share/fonts/truetype") / font.folder / font.file, folder / font.file);
    copy(fs::path("/usr/share/doc") / font.package / "copyright", folder / (font.package + ".txt"));
  }
}
