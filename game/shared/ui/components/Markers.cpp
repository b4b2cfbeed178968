#include "game/shared/ui/components/Markers.h"

#include "engine/assets/Content.h"
#include "engine/base/Crypto.h"

REGISTER(IgnoreLocalization)
REGISTER(NotYetLocalized)
REGISTER(TestCompression)
REGISTER(TopBar)

WcCountry::WcCountry(const std::string& country) : name(country) {
  try {
    flag = Texture::Load("Country/" + EscapeUrl(country));
  } catch (const std::exception&) {
    flag = nullptr;
  }
}
