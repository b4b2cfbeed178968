#pragma once
#include "engine/interface/Button.h"
#include "game/Game.h"

class Emote;

// The emotes of a match: the panel to choose from, and where those of both players are seen.
class EmoteDisplayManager : public Component {
 public:
  Ref<Transform> playerEmoteContainer, opponentEmoteContainer;
  Ref<Transform> emoteButtonsContainer;  // the panel
  Ref<SceneObject> emoteButtonPrefab;    // an EmoteButton
  Ref<Button> openEmotePanelButton;
  float emoteScale = 1;

  void InitializeEmoteButtons(const std::vector<int>& availableEmotes);  // < 0: an empty place
  void OpenEmotePanel();
  void CloseEmotePanel();
  void ShowOpenEmotePanelButton();
  void HideOpenEmotePanelButton();
  void SetOpenEmotesInteractable(bool interactable);
  MEMBERS(EmoteDisplayManager, Component, playerEmoteContainer, opponentEmoteContainer, emoteButtonsContainer,
          emoteButtonPrefab, openEmotePanelButton, emoteScale)
};
