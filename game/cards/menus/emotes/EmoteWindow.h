#pragma once
#include "game/cards/menus/MenuEmotePrefab.h"

// The player's emotes: those that he takes into a match, and a list of all. To take one from the list into a match, he
// taps it and then one of the places.
class EmoteWindow : public Component {
 public:
  std::vector<Ref<MenuEmotePrefab>> currentEmotePrefabs;  // his places
  Ref<SceneObject> emotesGridContainer;
  Ref<MenuEmotePrefab> menuEmotePrefab, swapEmote;  // the tile of the list; the one that is to be placed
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
  void TurnPlaces(float degrees);
  bool Swapping() const { return swappingEmote != nullptr; }

  std::vector<Ref<MenuEmotePrefab>> tiles;
  const EmoteCosmetic* swappingEmote = nullptr;
};
