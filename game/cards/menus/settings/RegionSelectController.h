#pragma once
#include "engine/interface/Text.h"
#include "game/cards/windows/QvButton.h"

class RegionSelectController;

// One region of the list.
class RegionSectionScript : public Component {
 public:
  Ref<Text> regionName;
  Ref<QvButton> selectButton;       // shown while another region is selected
  Ref<SceneObject> selectedButton;  // shown while this one is selected
  Ref<SceneObject> inUseMark;       // shown on the region in use
  Ref<RegionSelectController> Controller;
  std::string regionCode;

  void Show(bool selected, bool inUse);
  void UpdateRegionSelection();
  void OnCreate() override;
  MEMBERS(RegionSectionScript, Component, regionName, selectButton, selectedButton, inUseMark, UpdateRegionSelection)
};

// Lets the player choose a region for matchmaking. The selection takes effect when it is confirmed.
class RegionSelectController : public Component {
 public:
  Ref<RegionSectionScript> RegionSectionPrefab;
  Ref<SceneObject> RegionSelectContent;
  Ref<Pressable> useButton;              // enabled if the selected region isn't the one in use
  std::vector<std::string> regionCodes;  // in this order; empty = all regions in the settings
  std::vector<Ref<RegionSectionScript>> activeScripts;
  std::string currentSelection;

  void InitSections();
  void UpdateSections(const std::string& selectionCode);
  void ConfirmSelection();
  // Stores the choice, and connects to that region at once if the player is online.
  static void ChangeRegion(const std::string& regionCode);

  void OnStart() override { InitSections(); }
  MEMBERS(RegionSelectController, Component, RegionSectionPrefab, RegionSelectContent, useButton, regionCodes,
          ConfirmSelection)
};
