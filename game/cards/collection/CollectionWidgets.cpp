#include "game/cards/collection/CollectionWidgets.h"

#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/MenuPages.h"
#include "game/cards/record/Inventory.h"
#include "game/shared/core/Experiments.h"

REGISTER(InventoryPrefab)
REGISTER(RosterCardContainer)
REGISTER(InventoryStyleSpacing)
REGISTER(NewCardListener)
REGISTER(Instantiate)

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

void RosterCardContainer::Initialize(const std::string& title, const std::string& subtitle, const std::string& cardType,
                                     int slot) {
  SetText(titleText, title);
  SetText(subtitleText, subtitle);
  type = cardType;
  rosterSlot = slot;
}

void RosterCardContainer::DisablePlayerPrefabInteraction(int excludedIndex) {
  const std::vector<PlayerPrefab*> cards = object->AllInChildren<PlayerPrefab>(Inactive::Include);
  for (size_t i = 0; i < cards.size(); ++i)
    if (int(i) != excludedIndex) cards[i]->SetButtonInteractable(false);
}

void RosterCardContainer::EnablePlayerPrefabInteraction() {
  for (PlayerPrefab* card : object->AllInChildren<PlayerPrefab>(Inactive::Include)) card->SetButtonInteractable(true);
}

void InventoryStyleSpacing::OnCreate() {
  const int style = ExperimentValue("playerStyle");
  const float spacings[] = {spacing, spacing1, spacing2, spacing3};
  const float gap = style >= 1 && style <= 3 ? spacings[style] : spacing;
  for (const Ref<StackLayout>& layout : {group, beardy})  // the column and the grid
    if (layout) layout->gap.y = gap;
}

void NewCardListener::OnEnable() {
  Subscribe(Inventory::OnNumNewCardChange, &NewCardListener::Count);
  if (PageToggle) Subscribe(PageToggle->OnStateUpdate, &NewCardListener::ShowBadge);
}

void NewCardListener::OnStart() {
  const Inventory* inventory = Inventory::IfAvailable();
  Count(inventory ? int(inventory->newCards.size()) : 0);
}

void NewCardListener::Count(int count) {
  newCardCount = count;
  ShowBadge(true);
}

void NewCardListener::ShowBadge(bool pageAvailable) {
  const int shown = pageAvailable ? newCardCount : 0;
  ShowPart(newCardnotificationObject, shown != 0);
  SetText(newCardText, std::to_string(shown));
}

// Called by the guide when it moves on.
void RosterCardContainer::TutorialAdvanceEnableInteraction() { EnablePlayerPrefabInteraction(); }
