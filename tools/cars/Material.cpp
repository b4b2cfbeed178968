#include "tools/cars/Material.h"

#include "engine/base/File.h"
#include "engine/base/Json.h"

void SaveMaterial(const std::filesystem::path& out, const std::string& name, bool far, const char* defines,
                  const std::string& texture, const std::string& detail) {
  const int order = far ? 11 : 10;  // before the city, which cars hide
  const engine::Json text{
      {"shader", far ? "carfar" : "car"}, {"defines", defines},        {"order", order}, {"casts", false},
      {"texture", "cars/" + texture},     {"detail", "cars/" + detail}};
  engine::WriteFile(out / fmt::format("materials/{}.json", name), text.dump());
}
