#include "game/shared/device/display/ScreenController.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Layout.h"

REGISTER(ScreenController)

namespace {

constexpr float defaultBannerHeight = 130;  // pixels
constexpr float bannerMargin = 20;          // canvas units

SceneObject* AddRow(SceneObject* screen, const char* name, float height) {
  SceneObject* row = new SceneObject(name, screen);
  row->Add<LayoutHint>()->preferred = {-1, height};
  return row;
}

}  // namespace

float ScreenController::BannerHeightInPixels() {
  if (bannerSize == 0) bannerSize = defaultBannerHeight;
  return bannerSize;
}

void ScreenController::SetupScreenToShowBannerAds() {
  const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include);
  const float stripHeight = BannerHeightInPixels() / (canvas ? canvas->Scale() : 1) + bannerMargin;
  const std::vector<SceneObject*> content = object->Children();
  SceneObject* box = AddRow(object, "screen_content", Rect::Of(object)->Extent().y - stripHeight);
  for (SceneObject* child : content) child->SetParent(box, false);
  adPlacement = AddRow(object, "ad_placement", stripHeight);
  adPlacement->Add<Image>()->colour = bannerPlacementColor;

  StackLayout& layout = *object->GetOrAdd<StackLayout>();
  layout.gap = vec2(0);
  layout.stretch = true;
}

void ScreenController::OnAdsRemoved() {
  if (adPlacement) Destroy(adPlacement.Get());
}
