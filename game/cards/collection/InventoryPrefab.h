#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Text.h"
#include "game/Game.h"
#include "game/cards/record/CardCatalogue.h"

// A section of the collection: a title, and cards below it.
class InventoryPrefab : public Component {
 public:
  Ref<Text> titleText, subtitleText;
  Ref<SceneObject> inventoryItemContainer;  // parent of the cards
  Ref<SceneObject> titleContainer, bodyContainer, bgContainer;
  Ref<StackLayout> contentSizeFitter, cardContainerFlowLayout;
  Ref<LayoutHint> titleLayoutElement;
  InventoryInfo inventoryInfo;  // only its type is used

  // The icon beside the title, and the gradient behind it, for each type of card.
  struct KindSign {
    std::string icon;
    Tint top, foot;
  };
  std::map<std::string, KindSign> kindSigns;
  Ref<Image> sign, signIcon;

  // `subtitle` is ignored.
  void Initialize(const std::string& title, const std::string& subtitle, const std::string& type);
  void ChangeVisibility(bool showTitleContainer, bool showBodyContainer, bool showBGImage, bool makeTitleFullWidth);
  const std::string& GetContainerType() const { return inventoryInfo.type; }
  MEMBERS(InventoryPrefab, Component, titleText, subtitleText, inventoryItemContainer, titleContainer, bodyContainer,
          bgContainer, contentSizeFitter, cardContainerFlowLayout, titleLayoutElement, kindSigns, sign, signIcon)
};
FIELDS(InventoryPrefab::KindSign, icon, top, foot)
