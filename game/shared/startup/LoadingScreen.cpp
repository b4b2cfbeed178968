#include "game/shared/startup/LoadingScreen.h"

#include "engine/draw/View.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "game/driving/gameplay/LevelManager.h"  // up: goes on until the city is there
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(StandardUI::LoadingScreen)
REGISTER(LoadingProgressBar)
REGISTER(LoadingScreenBackgroundSwitcher)
REGISTER(LoadingScreenWithText)
REGISTER(CoverArt)

namespace StandardUI {

void LoadingScreen::InitUI(const std::vector<std::string>& tips) {
  if (tipText && !tips.empty()) tipText->SetTxtTag(tips[size_t(Random::Range(0, int(tips.size())))]);
  if (versionText && QvGameManager::Available()) versionText->SetWords(QvGameManager::Instance()->CurrentVersion);
}

void LoadingScreen::UpdateProgress(float, const std::string& textOverride) {
  Write(loadingText,
        textOverride.empty() ? LocalizationManager::Translate("txtLoading", "Loading") + "..." : textOverride);
}

}  // namespace StandardUI

void LoadingProgressBar::UpdateProgress(float progress, const std::string& overrideText) {
  wanted = progress * ownShare;
  LoadingScreen::UpdateProgress(progress, overrideText);
}

// The next scene is empty at first, and then loads the garage or the city: this one covers it until there is something
// to see.
void LoadingProgressBar::ShowComplete() {
  constexpr float longest = 10;   // seconds
  constexpr float creep = 0.15f;  // of the bar for each second: a scene tells little about how far it is
  object->KeepAcrossScenes();
  Run([this]() -> Routine {
    co_await Until(&View::ShowsWorld, longest);
    for (; LevelManager::Available() && LevelManager::Instance()->Covered(); co_await NextFrame())
      wanted = std::max(Lerp(ownShare, 1.f, LevelManager::Instance()->LoadingProgress()),
                        std::min(wanted + creep * Time::unscaledDelta, 1.f));
    Destroy(object);
  });
}

void LoadingProgressBar::OnEnable() { wanted = shown = 0; }

// Progress comes in jumps; the bar follows it smoothly and never goes back.
void LoadingProgressBar::OnUpdate() {
  shown = std::max(shown, Lerp(shown, wanted, Clamp01(8 * Time::unscaledDelta)));
  if (!progressFillingBar || !progressArrows || !barMask) return;
  progressFillingBar->amount = shown;
  progressArrows->SetAt({barMask->Extent().x * shown, 0});
}

void LoadingScreenBackgroundSwitcher::OnStart() {
  if (isInitialized || !AssetManager::Available()) return;
  if (AssetManager::AssetBundlesReady()) return OnAssetBundlesLoaded();
  AssetManager::Instance()->onAssetBundlesLoaded.Add(this, &LoadingScreenBackgroundSwitcher::OnAssetBundlesLoaded);
}

void LoadingScreenBackgroundSwitcher::OnAssetBundlesLoaded() {
  if (std::exchange(isInitialized, true)) return;
  if (availableBackgrounds.empty())
    availableBackgrounds =
        AssetManager::Instance()->LoadAllAvailableLoadingScreenBackgrounds(numBackgroundsInAssetBundle);
  if (!availableBackgrounds.empty()) SwitchBackground();
}

void LoadingScreenBackgroundSwitcher::OnEnable() {
  if (isInitialized && !availableBackgrounds.empty()) SwitchBackground();
}

void LoadingScreenBackgroundSwitcher::SwitchBackground() {
  if (!std::exchange(firstBackgroundSwitch, true) && ignoreFirstBackgroundSwitch) return;
  const int count = int(availableBackgrounds.size());
  currentBackgroundIndex = currentBackgroundIndex < 0 ? Random::Range(0, count + 1) : currentBackgroundIndex + 1;
  const bool builtIn = currentBackgroundIndex == count;
  if (!backgroundOverride) return;
  if (!builtIn) backgroundOverride->picture = availableBackgrounds[size_t(currentBackgroundIndex % count)];
  backgroundOverride->object->SetActive(!builtIn);
}

void LoadingScreenWithText::SetActiveLoadingScreen(bool isActive, const std::string& text) {
  Write(textBox, isActive ? text : "");
  object->SetActive(isActive);
}

void LoadingScreenWithText::OnUpdate() {
  constexpr float turning = 60;  // degrees for each second
  if (imageTransform) imageTransform->SetAngles(imageTransform->Angles() - vec3(0, 0, turning * Time::unscaledDelta));
}

void CoverArt::OnUpdate() {
  Rect* own = dynamic_cast<Rect*>(transform);
  const Rect* above = object->Parent() ? dynamic_cast<Rect*>(object->Parent()->transform) : nullptr;
  const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include);
  if (!own || !above) return;
  vec2 low = above->Low(), room = above->Extent();
  // A parent that fills the canvas ends where the safe part of the screen does; the picture goes on to the edges.
  if (canvas && above->Extent() == static_cast<const Rect&>(*canvas->Root().transform).Extent()) {
    low = vec2(above->FromWorld(vec3(canvas->FromPixels(vec2(0)), 0)));
    room = vec2(Screen::Size()) / canvas->Scale();
  }
  const vec2 size = shape * std::max(room.x / shape.x, room.y / shape.y);
  const float hidden = (size.x - room.x) / 2;  // at each side of a picture in the middle
  const vec2 foot(low.x + room.x / 2 + std::clamp((0.5f - focus) * size.x, -hidden, hidden), low.y);
  const vec2 anchorage = above->Low() + above->Extent() * own->Anchor();
  own->SetSize(size);
  own->SetAt(foot - anchorage);
}
