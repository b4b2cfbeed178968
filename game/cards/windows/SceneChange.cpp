#include "game/cards/windows/SceneChange.h"

#include "engine/interface/Canvas.h"
#include "game/shared/ui/Fader.h"

namespace {

Ref<SceneObject> altLoadingPrefab;  // the cover for the next scene change; null: the usual one

}  // namespace

void SetLoadingPrefab(SceneObject* loadingScreen, bool defaultPrefab) {
  altLoadingPrefab = defaultPrefab ? nullptr : loadingScreen;
}

void FadeToNewScene(const std::string& scene, Colour colour, float damp, Action<> whenCovered) {
  Fader* fader = Fader::Covering();
  const Ref<SceneObject> customCover = std::exchange(altLoadingPrefab, nullptr);
  if (!fader && customCover) {
    fader = customCover->Get<Fader>();
    if (fader) fader->alpha = 1.1f;  // covers the screen from the first frame
  }
  if (!fader) {
    const bool afterMatch = scene == "StandardMenu" && Scene::Named("Main");
    const SceneObject* screen = Template::Load(afterMatch ? "ui/cards/fader_home" : "ui/cards/fader");
    fader = screen ? Canvas::Show(screen)->GetInChildren<Fader>() : nullptr;
  }
  if (!fader) {
    LogError("[StandardUIController] there is no cover to change scenes behind");
    whenCovered();
    return void(Scene::Load(scene));
  }
  fader->Begin(scene, colour, damp, std::move(whenCovered));
}
