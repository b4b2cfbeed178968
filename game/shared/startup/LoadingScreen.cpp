#include "game/shared/startup/LoadingScreen.h"

#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(StandardUI::LoadingScreen)
REGISTER(LoadingScreenBackgroundSwitcher)
REGISTER(LoadingScreenWithText)
REGISTER(CoverArt)

namespace StandardUI {

void LoadingScreen::InitUI(const std::vector<std::string>& tips) {
  if (tipText && !tips.empty()) {
    tipText->SetTxtTag(Random::OneOf(tips));
    tipText->Localize();
  }
  if (versionText && QvGameManager::Available()) versionText->SetWords(QvGameManager::Instance()->CurrentVersion);
}

void LoadingScreen::UpdateProgress(float, const std::string& textOverride) {
  SetText(loadingText, textOverride.empty() ? SayTagged("txtLoading", "Loading") + "..." : textOverride);
}

}  // namespace StandardUI

void LoadingScreenBackgroundSwitcher::OnStart() {
  if (isInitialized || !AssetManager::Available()) return;
  if (AssetManager::AssetBundlesReady()) return OnAssetBundlesLoaded();
  AssetManager::Instance()->onAssetBundlesLoaded.Add(this, &LoadingScreenBackgroundSwitcher::OnAssetBundlesLoaded);
}

void LoadingScreenBackgroundSwitcher::OnAssetBundlesLoaded() {
  if (std::exchange(isInitialized, true)) return;
  availableBackgrounds =
      AssetManager::Instance()->LoadAllAvailableLoadingScreenBackgrounds(numBackgroundsInAssetBundle);
  if (!availableBackgrounds.empty()) SwitchBackground();
}

void LoadingScreenBackgroundSwitcher::OnEnable() {
  if (!availableBackgrounds.empty()) SwitchBackground();
}

// Starts with a random picture, then shows them in order. The index keeps growing, so the built-in picture, which comes
// after the last one, is only shown once.
void LoadingScreenBackgroundSwitcher::SwitchBackground() {
  const bool isFirst = !std::exchange(hasSwitched, true);
  if (isFirst && ignoreFirstBackgroundSwitch) return;
  const int count = int(availableBackgrounds.size());
  currentBackgroundIndex = currentBackgroundIndex < 0 ? Random::Range(0, count + 1) : currentBackgroundIndex + 1;
  const bool builtIn = currentBackgroundIndex == count;
  if (!backgroundOverride) return;
  if (!builtIn) backgroundOverride->picture = availableBackgrounds[currentBackgroundIndex % count];
  backgroundOverride->object->SetActive(!builtIn);
}

void LoadingScreenWithText::SetActiveLoadingScreen(bool isActive, const std::string& text) {
  SetText(textBox, isActive ? text : "");
  object->SetActive(isActive);
}

void LoadingScreenWithText::OnUpdate() {
  constexpr float spinSpeed = 60;  // degrees per second
  if (imageTransform) imageTransform->SetAngles(imageTransform->Angles() - vec3(0, 0, spinSpeed * Time::unscaledDelta));
}

void CoverArt::OnUpdate() {
  Rect* pictureRect = Rect::Of(object);
  const Rect* parent = Rect::Of(object->Parent());
  const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include);
  if (!pictureRect || !parent) return;
  vec2 corner = parent->Low(), available = parent->Extent();
  // A parent that fills the canvas only covers the safe area of the screen, but the picture has to reach the edges.
  if (canvas && parent->Extent() == static_cast<const Rect&>(*canvas->Root().transform).Extent()) {
    corner = vec2(parent->FromWorld(vec3(canvas->FromPixels(vec2(0)), 0)));
    available = vec2(Screen::Size()) / canvas->Scale();
  }
  const vec2 size = shape * std::max(available.x / shape.x, available.y / shape.y);
  const float hidden = (size.x - available.x) / 2;  // cut off at each side if the picture is centred
  const vec2 bottomCentre(corner.x + available.x / 2 + std::clamp((0.5f - focus) * size.x, -hidden, hidden), corner.y);
  const vec2 anchor = parent->Low() + parent->Extent() * pictureRect->Anchor();
  pictureRect->SetSize(size);
  pictureRect->SetAt(bottomCentre - anchor);
}
