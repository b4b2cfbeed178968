#pragma once
#include "engine/interface/Text.h"
#include "engine/motion/Tween.h"
#include "game/shared/core/text/LocalizedText.h"

// A text that pops in and out.
class HideableAnimatedText : public Component {
 public:
  Ref<Text> textMeshText;
  Ref<Group> canvasGroup;
  bool popOnAnimate = true;

  void SetText(const std::string& text) { engine::SetText(textMeshText, text); }
  void ShowText();
  void HideText();
  bool IsActive() const { return target > 0; }
  MEMBERS(HideableAnimatedText, Component, textMeshText, canvasGroup, popOnAnimate, ShowText, HideText)

 private:
  void Fade();
  Tween fading;
  float target = 1;  // alpha to fade to
};

// Shows a card of which only the rarity is known.
class RandomCardIcon : public Component {
 public:
  Ref<SceneObject> commonCard, rareCard, epicCard, legendaryCard;
  bool IsSet() const { return isSet; }
  void SetCardRarity(const std::string& rarity);
  MEMBERS(RandomCardIcon, Component, commonCard, rareCard, epicCard, legendaryCard)

 private:
  bool isSet = false;
};

// Gives `baseRect` the size and position of `targetRect` if their sizes differ. The size is measured when this
// component is enabled and when its object is resized, so a target that moves or grows later isn't followed.
class RectTransformMatcher : public Component {
 public:
  Ref<Rect> targetRect, baseRect, baseParentRect;
  void OnEnable() override { Measure(); }
  void OnResize() override { Measure(); }
  void OnUpdate() override;
  MEMBERS(RectTransformMatcher, Component, targetRect, baseRect, baseParentRect)

 private:
  void Measure();
  vec2 targetSize{0};
};

// Hides a part of the home page until the player has played `matches` matches, unless it has something new or a guide
// points at it. Each part has its own number, so that they appear one by one.
class QuietForNewcomers : public Component {
 public:
  int matches = 0;
  Ref<SceneObject> alert;  // the part's badge, active if it has something new; optional
  void OnLateUpdate() override;
  MEMBERS(QuietForNewcomers, Component, matches, alert)

 private:
  bool hidden = false;
  bool hadAlert = false;  // there was something new; the part stays visible until the player leaves the menu
};

// Shows a line of news for a while.
class Ticker : public Component {
 public:
  Ref<LocalizedText> message;
  Ref<Transform> window;

  void Show(const std::string& msg, float duration = 2, bool alreadyLocalized = false);  // seconds
  void Hide();
  void OnStart() override;
  void OnDisable() override { Hide(); }  // otherwise it would stay once its menu is shown again
  MEMBERS(Ticker, Component, message, window, Show, Hide)

 private:
  RoutineHandle hiding;
};

// Covers a slot of the shop that is unlocked in a later arena.
class ShopCardLocked : public Component {
 public:
  Ref<Text> unlocksAtText;
  void Init(int arena);
  void OnShopCardClick();
  MEMBERS(ShopCardLocked, Component, unlocksAtText, OnShopCardClick)

 private:
  int unlockArena = -1;
};

class IAPRestorePurchaseButton : public Component {
 public:
  void RestorePurchase();
  MEMBERS(IAPRestorePurchaseButton, Component, RestorePurchase)

 private:
  void ShowResult(bool restored);
};
