#include "game/shared/device/TweenFramerateBridge.h"

#include "game/shared/core/FrameRateController.h"

namespace StandardModules::Scripts {

REGISTER(TweenFramerateBridge)

namespace {

const AtStartup createBridge(StartupPhase::BeforeFirstScene, TweenFramerateBridge::Bootstrap);
const std::string ambientTag = std::to_string(TweenFramerateBridge::AMBIENT_INT_ID);

}  // namespace

void TweenFramerateBridge::Bootstrap() {
  SceneObject* object = new SceneObject("TweenFramerateBridge");
  object->KeepAcrossScenes();
  object->Add<TweenFramerateBridge>();
}

void TweenFramerateBridge::MarkAmbient(Tween& tween) { tween.Tag(ambientTag); }

void TweenFramerateBridge::OnUpdate() {
  if (FrameRateController::Available() && Tween::AnyFinitePlaying(ambientTag))
    FrameRateController::BoostForAnimation(0);  // renewed in every frame
}

}  // namespace StandardModules::Scripts
