// Puts the flag of a country on all objects of a match scene with the tag "Flag". Not used so far: there are none.
#include "engine/base/Crypto.h"
#include "engine/draw/MeshRenderer.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/shared/save/QvPrefs.h"

namespace {

constexpr const char* flagCountry = "USA";

}  // namespace

// A country with its flag, which is null if there is no picture.
struct WcCountry {
  std::string name;
  std::shared_ptr<Texture> flag;
  explicit WcCountry(const std::string& country);
};

WcCountry::WcCountry(const std::string& country) : name(country) {
  try {
    flag = Texture::Load("Country/" + EscapeUrl(country));
  } catch (const std::exception&) {
    flag = nullptr;
  }
}

std::shared_ptr<Texture> GameController::TextureFromSprite(const std::shared_ptr<Texture>& sprite) {
  return sprite ? std::make_shared<Texture>(sprite->Pixels()) : nullptr;
}

Routine GameController::ShowFlags() {
  co_await EndOfFrame();
  QvPrefs::SetString("Team", flagCountry);
  const std::string team = QvPrefs::GetString("Team");
  Log("Team: {}", team);

  const WcCountry country(team);
  flagSprite = WcCountry(flagCountry).flag;
  std::shared_ptr<Material> material;
  Guard("[Match] flag", [&] { material = Material::Load("CountryMat/" + EscapeUrl(flagCountry)); });
  if (!flagSprite || !material) co_return;
  material->texture = TextureFromSprite(country.flag);
  for (SceneObject* flagObject : FindAllByTag("Flag"))
    if (MeshRenderer* renderer = flagObject->Get<MeshRenderer>()) renderer->materials = {material};
  Log("{}", flagSprite->path);
}
