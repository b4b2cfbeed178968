#include "game/cards/online/CloudRegion.h"

#include "game/shared/core/text/Say.h"
#include "services/Settings.h"

namespace {

struct NamedRegion {
  const char *code, *tag, *english;
};
constexpr NamedRegion namedRegions[] = {
    {"asia", "txtAsia", "Asia"},
    {"au", "txtAu", "Australia"},
    {"cae", "txtCanada", "Canada"},
    {"eu", "txtEU", "Europe"},
    {"in", "txtIndia", "India"},
    {"jp", "txtJapan", "Japan"},
    {"kr", "txtSouthKorea", "South Korea"},
    {"ru", "txtRuWest", "Russia West"},
    {"rue", "txtRuEast", "Russia East"},
    {"sa", "txtSouthAmerica", "South America"},
    {"tr", "txtTurkey", "Turkey"},
    {"us", "txtUS", "United States"},
    {"usw", "txtUSWest", "US West"},
    {"za", "txtSouthAfrica", "South Africa"},
};

}  // namespace

std::string CloudRegion::GetNameForRegionCode(const std::string& code) {
  const std::string plain = GetPunRegionName(code);
  for (const NamedRegion& region : namedRegions)
    if (plain == region.code) return SayTagged(region.tag, region.english);
  return SayTagged("txtAutomatic", "Automatic");
}

bool CloudRegion::Exists(const std::string& code) {
  return !code.empty() && !services::Settings::Text("rooms.regions." + code).empty();
}

std::string CloudRegion::GetPunRegionName(const std::string& region) { return region.substr(0, region.find('/')); }
