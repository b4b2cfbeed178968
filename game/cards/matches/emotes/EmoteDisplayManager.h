#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/Game.h"

class Emote;
struct EmoteCosmetic;
struct EmoteDB;

// A button in the panel of emotes.
class EmoteButton : public Component {
 public:
  Ref<Button> button;
  Ref<Image> emoteStaticGraphic;
  int emoteIndex = 0;  // the emote it sends

  void SetEmoteButton(const EmoteDB& emoteDB, int index);
  void EmoteButtonClick();
  MEMBERS(EmoteButton, Component, button, emoteStaticGraphic, emoteIndex)
};

// Shows the emotes of a match: the panel to choose from, and the emotes that both players send.
class EmoteDisplayManager : public Component {
 public:
  const EmoteDB* emoteDB = nullptr;  // nullptr = the game's own
  Ref<SceneObject> playerEmoteContainer, opponentEmoteContainer;
  Ref<SceneObject> emoteButtonsContainer;  // the panel
  Ref<EmoteButton> emoteButtonPrefab;
  Ref<Button> openEmotePanelButton;
  float emoteScale = 1;

  void InitializeEmoteButtons(const std::vector<int>& availableEmotes);  // negative ids are empty slots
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
    std::vector<Ref<Emote>> instances;  // created when first shown, then reused
    Ref<Emote> current;                 // the emote being played
  };
  void OnEmoteEvent(int emoteIndex, bool isPlayer, bool isMasterClient);
  void DisplayEmote(const EmoteCosmetic& dbEmote, Side& side, const Ref<SceneObject>& container);
  void OnEmoteFinishedPlaying(Emote* emote);
  Routine AutoCloseEmotePanel();

  Side player, opponent;
};
