#pragma once
#include "game/Game.h"

namespace engine {
class Animator;
}
class TweenContainer;

// The icon of an item that is still in the chest. For a card, it depends on the rarity.
class ChestCardIcon : public Component {
 public:
  Ref<Animator> animator;
  Ref<SceneObject> normalCardIcon, epicCardIcon, legendaryCardIcon;
  Ref<TweenContainer> epicTween, legendaryTween;
  Ref<SceneObject> epicParticles, legendaryParticles;
  std::string rarity;

  void SetIcon(const std::string& cardRarity);
  void Advance();  // when the item comes out
  void Finish();   // when the next one does
  void StartParticles();
  void StopParticles();
  MEMBERS(ChestCardIcon, Component, animator, normalCardIcon, epicCardIcon, legendaryCardIcon, epicTween,
          legendaryTween, epicParticles, legendaryParticles, Advance, Finish, StartParticles, StopParticles)
};

// Called by the animation of an opening chest, to allow and block taps.
class ChestOpenAnimationLink : public Component {
 public:
  static inline Event<> OnAllowTap, OnBlockTap;
  void AllowTap() { OnAllowTap.Raise(); }
  void BlockTap() { OnBlockTap.Raise(); }
  MEMBERS(ChestOpenAnimationLink, Component, AllowTap, BlockTap)
};
