#pragma once
#include "game/cards/windows/QvWindow.h"
#include "game/shared/core/text/LocalizedText.h"

enum class MatchType : int;

// Asks who the player wants to play with: anybody who is looking for a match, or a friend with a code.
class QuickMatchPopup : public QvWindow {
 public:
  Ref<Text> titleText;
  Ref<SceneObject> customMatchPopupPrefab;  // a CustomMatchForm
  Ref<Transform> quickMatchButton;
  Ref<SceneObject> boostedMatch;  // shown while the next win in this mode pays more, see BoostedModes
  Ref<SceneObject> fingerPoint;

  void Init(MatchType mode, const std::string& title, const Action<>& buttonCallback);
  void StartGame();
  void CustomMatch();
  void CreateCustomMatch(MatchType matchType);
  void HighlightQuickMatch();

  void OnEnable() override;
  MEMBERS(QuickMatchPopup, QvWindow, titleText, customMatchPopupPrefab, quickMatchButton, boostedMatch, fingerPoint,
          StartGame, CustomMatch)

 private:
  MatchType matchMode{};
  Action<> onButtonClicked;
  Ref<SceneObject> customMatchPopup;
};
