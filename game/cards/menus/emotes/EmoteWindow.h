#pragma once
#include "game/cards/menus/MenuEmotePrefab.h"

// Shows a slot for each emote that the player takes into matches, and the list of emotes. To fill a slot, the player
// taps an emote in the list and then the slot.
class EmoteWindow : public Component {
 public:
  std::vector<Ref<MenuEmotePrefab>> currentEmotePrefabs;  // the slots
  Ref<SceneObject> emotesGridContainer;
  // `menuEmotePrefab` is the template of a tile in the list. `swapEmote` shows the emote that will fill the slot.
  Ref<MenuEmotePrefab> menuEmotePrefab, swapEmote;
  Ref<ScrollView> scrollRect;
  Ref<SceneObject> swapEmoteContainer;

  void OnCurrentEmoteClick(int arrayIndex);
  void SwapEmote(const EmoteCosmetic* emote);

  void OnStart() override;
  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(EmoteWindow, Component, currentEmotePrefabs, emotesGridContainer, menuEmotePrefab, swapEmote, scrollRect,
          swapEmoteContainer, OnCurrentEmoteClick)

 private:
  void SetCurrentEmotes();
  void PopulateContainer();
  void RotateSlots(float degrees);
  bool Swapping() const { return swappingEmote != nullptr; }

  std::vector<Ref<MenuEmotePrefab>> tiles;
  const EmoteCosmetic* swappingEmote = nullptr;
};
