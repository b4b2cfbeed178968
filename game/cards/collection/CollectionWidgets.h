#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Text.h"
#include "game/Game.h"
#include "game/cards/record/CardCatalogue.h"

class StandardMenuPageToggle;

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

// A slot of a line-up, for one type of card.
class RosterCardContainer : public Component {
 public:
  Ref<Text> titleText, subtitleText;
  std::string type;
  int rosterSlot = 0;
  std::string tutorial;  // the guide that has locked its cards; nothing reads it so far

  void Initialize(const std::string& title, const std::string& subtitle, const std::string& type, int rosterSlot);
  void DisablePlayerPrefabInteraction(int excludedIndex);
  void EnablePlayerPrefabInteraction();
  void SetupPrefabEnable(const std::string& tutorialID) { tutorial = tutorialID; }
  void TutorialAdvanceEnableInteraction();
  MEMBERS(RosterCardContainer, Component, titleText, subtitleText, type, rosterSlot)
};

// Sets the gaps of layouts according to the experiment "playerStyle".
class InventoryStyleSpacing : public Component {
 public:
  Ref<StackLayout> group;   // a column
  Ref<StackLayout> beardy;  // a grid; only the gap between its rows is set
  // The gap in units, for the values 0 to 3 of the experiment.
  float spacing = 0, spacing1 = 0, spacing2 = 10, spacing3 = 15;

  void OnCreate() override;
  MEMBERS(InventoryStyleSpacing, Component, group, beardy, spacing, spacing1, spacing2, spacing3)
};

// A badge with the number of new cards, on the tab of the collection.
class NewCardListener : public Component {
 public:
  Ref<StandardMenuPageToggle> PageToggle;  // locking this tab hides the badge until the number of new cards changes
  Ref<SceneObject> newCardnotificationObject;
  Ref<Text> newCardText;
  int newCardCount = 0;

  void Count(int count);  // sets the number of new cards
  void ShowBadge(bool pageAvailable);
  void OnEnable() override;
  void OnStart() override;
  MEMBERS(NewCardListener, Component, PageToggle, newCardnotificationObject, newCardText)
};

// Lets UI events create and destroy objects.
class Instantiate : public Component {
 public:
  void InstatiatePrefab(const SceneObject* prefab) { CopyObject(prefab); }
  void DestroyThis(SceneObject* target) { Destroy(target); }
  MEMBERS(Instantiate, Component)
};
