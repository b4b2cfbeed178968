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

  void SetText(const std::string& text) { Write(textMeshText, text); }
  void ShowText();
  void HideText();
  bool IsActive() const { return target > 0; }
  MEMBERS(HideableAnimatedText, Component, textMeshText, canvasGroup, popOnAnimate, ShowText, HideText)

 private:
  void Fade();
  Tween seq;
  float target = 1;  // 0: hidden
};

// The back of a card whose rarity is all that is known.
class RandomCardIcon : public Component {
 public:
  Ref<SceneObject> commonCard, rareCard, epicCard, legendaryCard;
  bool IsSet() const { return isSet; }
  void SetCardRarity(const std::string& rarity);
  MEMBERS(RandomCardIcon, Component, commonCard, rareCard, epicCard, legendaryCard)

 private:
  bool isSet = false;
};

// Lays a rectangle over another one that has a different size: when it is switched on, and when its own object is
// resized. It does not follow a target that moves or grows later.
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

// Keeps a part of the home page out of sight until the player has played some matches, unless it has something for him
// or a guide leads there. Each part has a number of its own, so they come one by one.
class QuietForNewcomers : public Component {
 public:
  int matches = 0;
  Ref<SceneObject> alert;  // while it is on, the part is shown; may be missing
  void OnLateUpdate() override;
  MEMBERS(QuietForNewcomers, Component, matches, alert)

 private:
  bool hidden = false;
  bool called = false;  // it had something for him: until he leaves the menu, nothing else takes its place
};

// One line of news for a while.
class Ticker : public Component {
 public:
  Ref<LocalizedText> message;
  Ref<Transform> window;

  void Show(const std::string& msg, float duration = 2, bool alreadyLocalized = false);  // seconds
  void Hide();
  void OnStart() override;
  MEMBERS(Ticker, Component, message, window, Show, Hide)

 private:
  RoutineHandle hiding;
};

// Covers a place of the shop that opens only in a later arena.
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
  void Tell(bool restored);
};
