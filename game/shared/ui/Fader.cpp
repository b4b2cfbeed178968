#include "game/shared/ui/Fader.h"

#include "engine/platform/Memory.h"
#include "engine/scene/SlicedJob.h"
#include "game/shared/ui/NativeDialog.h"

REGISTER(Fader)

Fader* Fader::Covering() {
  for (Fader* fader : FindAll<Fader>())
    if (fader->begun && fader->stage != Stage::Uncovering) return fader;
  return nullptr;
}

void Fader::Begin(const std::string& scene, Colour colour, float damp, Action<> whenCovered) {
  if (begun && stage != Stage::Uncovering && fadeScene == scene) return;  // a double click
  fadeScene = scene;
  fadeColor = colour;
  fadeDamp = damp;
  onCovered = std::move(whenCovered);
  begun = true;
  stage = Stage::Covering;
  Show();
}

void Fader::OnUpdate() {
  constexpr double maxHold = 10;  // seconds
  if (!begun) return;
  switch (stage) {
    case Stage::Covering:
      alpha += Time::unscaledDelta * fadeDamp;
      Show();
      if (alpha < 1) break;
      object->KeepAcrossScenes();  // a scene that is still loading may replace this one
      SlicedJob::screenCovered = true;
      // Don't leave a scene that is still loading, because it needs what `onCovered` destroys. Leave it before it
      // settles, because it could ask for another scene meanwhile.
      if (!Scene::AnyLoading(/*settlingFrames*/ 0)) Load();
      break;
    case Stage::Loading:
      if (!load->Done()) return;
      if (load->Failed()) ShowDamaged("scenes/" + fadeScene + ".json");
      SlicedJob::screenCovered = false;
      Memory::Prefault();  // so that the textures of the scene's pages don't have to wait for memory
      loadedAt = Time::RealNow();
      stage = Stage::Waiting;
      break;
    case Stage::Waiting:
      if (Scene::AnyLoading() || (held && Time::RealNow() - loadedAt < maxHold)) return;
      alpha = 1;
      stage = Stage::Uncovering;
      break;
    case Stage::Uncovering:
      alpha -= Time::unscaledDelta * fadeDamp;
      Show();
      if (alpha <= 0) Destroy(object);
  }
}

void Fader::OnDestroy() {
  if (begun && stage <= Stage::Loading) SlicedJob::screenCovered = false;
}

void Fader::Load() {
  held = false;
  std::exchange(onCovered, {})();
  load = Scene::Load(fadeScene);
  stage = Stage::Loading;
}

void Fader::Show() {
  if (cover) cover->alpha = Clamp01(alpha);
  if (plain) plain->colour = fadeColor;
}
