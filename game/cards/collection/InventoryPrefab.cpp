#include "game/cards/collection/InventoryPrefab.h"

REGISTER(InventoryPrefab)

void InventoryPrefab::Initialize(const std::string& title, const std::string&, const std::string& type) {
  SetText(titleText, title);
  inventoryInfo.type = type;
  const KindSign* look = Lookup(kindSigns, type);
  ShowPart(sign, look != nullptr);
  if (!look || !sign || !signIcon) return;
  sign->colour = look->top;
  sign->lower = look->foot;
  signIcon->icon = look->icon;
}

void InventoryPrefab::ChangeVisibility(bool showTitleContainer, bool showBodyContainer, bool showBGImage,
                                       bool makeTitleFullWidth) {
  constexpr float margin = 10, topPadding = 19, titleHeight = 70;  // units
  ShowPart(titleContainer, showTitleContainer);
  ShowPart(bodyContainer, showBodyContainer);
  ShowPart(bgContainer, showBGImage);
  if (!showTitleContainer && cardContainerFlowLayout)
    cardContainerFlowLayout->padding = showBGImage ? vec4(margin, 0, margin, topPadding) : vec4(0);
  if (!makeTitleFullWidth) return;
  Rect& rect = static_cast<Rect&>(*transform);
  const vec4 inset = rect.Inset();
  rect.SetAnchorMin({0, 1});
  rect.SetAnchorMax({1, 1});
  rect.SetInset({margin, inset.y, margin, margin});
  if (titleLayoutElement) titleLayoutElement->preferred.y = titleHeight;
}
