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

  // `damp`: how much of the cover comes or goes in a second. One that has covered already goes on to this scene.
  void Begin(const std::string& scene, Colour colour, float damp, Action<> whenCovered = {});

  // A scene that at once goes on to another one is not shown: the cover stays as long as somebody holds it. Whoever
  // forgets to let go is forgotten after some seconds.
  static void Hold() { held = true; }
  static void Release() { held = false; }
  static Fader* Covering();  // one that is on its way to a scene; none: nobody changes it now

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
  bool start = false;  // until then it only stands there
  Stage stage = Stage::Covering;
  std::shared_ptr<SceneLoad> load;
  double loaded = 0;  // when
  static inline bool held = false;
};
