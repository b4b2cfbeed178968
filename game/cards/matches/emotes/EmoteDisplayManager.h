#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

class Emote;
struct EmoteCosmetic;
struct EmoteDB;

// One emote of the panel.
class EmoteButton : public Component {
 public:
  Ref<Button> button;
  Ref<Image> emoteStaticGraphic;
  int emoteIndex = 0;  // what it sends

  void SetEmoteButton(const EmoteDB& emoteDB, int index);
  void EmoteButtonClick();
  MEMBERS(EmoteButton, Component, button, emoteStaticGraphic, emoteIndex)
};

// The emotes of a match: the panel to choose from, and where those of both players are seen.
class EmoteDisplayManager : public Component {
 public:
  const EmoteDB* emoteDB = nullptr;  // none: that of the game
  Ref<SceneObject> playerEmoteContainer, opponentEmoteContainer;
  Ref<SceneObject> emoteButtonsContainer;  // the panel
  Ref<EmoteButton> emoteButtonPrefab;
  Ref<Button> openEmotePanelButton;
  float emoteScale = 1;

  void InitializeEmoteButtons(const std::vector<int>& availableEmotes);  // < 0: an empty place
  void OpenEmotePanel();
  void CloseEmotePanel();
  void ShowOpenEmotePanelButton() { ShowPart(openEmotePanelButton, true); }
  void HideOpenEmotePanelButton() { ShowPart(openEmotePanelButton, false); }
  void SetOpenEmotesInteractable(bool interactable);

  void OnStart() override;
  void OnDisable() override;
  MEMBERS(EmoteDisplayManager, Component, playerEmoteContainer, opponentEmoteContainer, emoteButtonsContainer,
          emoteButtonPrefab, openEmotePanelButton, emoteScale, OpenEmotePanel, CloseEmotePanel)

 private:
  struct Side {
    std::vector<Ref<Emote>> instances;  // made when first shown, and kept
    Ref<Emote> current;                 // that is playing
  };
  void OnEmoteEvent(int emoteIndex, bool isPlayer, bool isMasterClient);
  void DisplayEmote(const EmoteCosmetic& dbEmote, Side& side, const Ref<SceneObject>& container);
  void OnEmoteFinishedPlaying(Emote* emote);
  Routine AutoCloseEmotePanel();

  Side player, opponent;
};
