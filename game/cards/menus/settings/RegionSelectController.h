#pragma once
#include "engine/interface/Text.h"
#include "game/cards/windows/QvButton.h"

class RegionSelectController;

// One region of the list.
class RegionSectionScript : public Component {
 public:
  Ref<Text> regionName;
  Ref<QvButton> selectButton;       // while another one is marked
  Ref<SceneObject> selectedButton;  // while this one is
  Ref<SceneObject> inUseMark;       // on the region where the player plays
  Ref<RegionSelectController> Controller;
  std::string regionCode;

  void Show(bool marked, bool inUse);
  void UpdateRegionSelection();
  void OnCreate() override;
  MEMBERS(RegionSectionScript, Component, regionName, selectButton, selectedButton, inUseMark, UpdateRegionSelection)
};

// The regions in which a player may look for others. He marks one; it counts once he confirms.
class RegionSelectController : public Component {
 public:
  Ref<RegionSectionScript> RegionSectionPrefab;
  Ref<SceneObject> RegionSelectContent;
  Ref<Pressable> useButton;              // usable while the marked region is not the one in use
  std::vector<std::string> regionCodes;  // in this order; none: all that the settings know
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
