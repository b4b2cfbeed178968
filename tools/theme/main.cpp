// Copies the fonts of the theme and their licences from the packages that tools/setup.sh installs.
#include "tools/Tool.h"

namespace fs = std::filesystem;

namespace {

struct Source {
  const char *package, *folder, *file;
};
constexpr Source fonts[] = {
    {"fonts-open-sans", "open-sans", "OpenSans-ExtraBoldItalic.ttf"},
    {"fonts-open-sans", "open-sans", "OpenSans-Semibold.ttf"},
    {"fonts-open-sans", "open-sans", "OpenSans-Bold.ttf"},
    {"fonts-material-design-icons-iconfont", "material-design-icons-iconfont", "MaterialIcons-Regular.ttf"},
    {"fonts-lohit-deva", "lohit-devanagari", "Lohit-Devanagari.ttf"},
    {"fonts-symbola", "ancient-scripts", "Symbola_hint.ttf"},
};

}  // namespace

void MakeContent(const fs::path&, const fs::path& out) {
  const fs::path folder = out / "fonts";
  fs::create_directories(folder);
  const auto copy = [](const fs::path& from, const fs::path& to) {
    if (!fs::exists(from)) throw std::runtime_error(from.string() + " is missing: run tools/setup.sh");
    fs::copy_file(from, to, fs::copy_options::overwrite_existing);
  };
  for (const Source& font : fonts) {
    copy(fs::path("/usr/share/fonts/truetype") / font.folder / font.file, folder / font.file);
    copy(fs::path("/usr/share/doc") / font.package / "copyright", folder / (std::string(font.package) + ".txt"));
  }
}
