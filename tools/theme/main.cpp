// Puts the fonts of the theme beside it, with their licences, from the packages that the set-up installs.
#include <filesystem>

#include "engine/base/Log.h"

using namespace engine;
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
};

}  // namespace

int main(int count, char** arguments) {
  if (count < 3) return 1;
  const fs::path out = fs::path(arguments[2]) / "fonts";
  fs::create_directories(out);
  for (const Source& font : fonts) {
    std::error_code fault;
    const auto copy = [&](const fs::path& from, const fs::path& to) {
      fs::copy_file(from, to, fs::copy_options::overwrite_existing, fault);
      if (fault) LogError("[theme] {} is missing: run tools/setup.sh", from.string());
      return !fault;
    };
    if (!copy(fs::path("/usr/share/fonts/truetype") / font.folder / font.file, out / font.file) ||
        !copy(fs::path("/usr/share/doc") / font.package / "copyright", out / (std::string(font.package) + ".txt")))
      return 1;
  }
}
