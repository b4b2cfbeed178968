#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Covers the screen, loads a scene behind it, and uncovers that. It belongs to no scene.
class Fader : public Component {
 public:
  Ref<Group> cover;
  Ref<Image> plain;  // takes the colour; a screen with a picture of its own has none
  float alpha = 0;   // 1 and more: it covers from its first frame

  // `damp`: how much of the cover comes or goes in a second. A fader that covers the screen already goes on to `scene`.
  void Begin(const std::string& scene, Colour colour, float damp, Action<> whenCovered = {});

  // Hold() keeps a new scene covered until Release(), since it may at once go on to another one. The scene itself calls
  // it: a hold from before its loading does not count. One that is never released ends after some seconds.
  static void Hold() { held = true; }
  static void Release() { held = false; }
  static Fader* Covering();  // the one that is changing the scene, if any

  void OnUpdate() override;
  void OnDestroy() override;
  MEMBERS(Fader, Component, cover, plain)

 private:
  enum class Stage { Covering, Loading, Waiting, Uncovering };
  void Load();
  void Show();

  std::string fadeScene;
  float fadeDamp = 2;
  Colour fadeColor{0, 0, 0, 1};
  Action<> covered;    // before the scene is loaded
  bool start = false;  // false until Begin: it does not move yet
  Stage stage = Stage::Covering;
  std::shared_ptr<SceneLoad> load;
  double loaded = 0;  // real time at which the scene was loaded
  static inline bool held = false;
};
