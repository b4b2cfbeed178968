#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Covers the screen, loads a scene behind the cover, and reveals it. It survives the change of scenes.
class Fader : public Component {
 public:
  Ref<Group> cover;
  Ref<Image> plain;  // gets the fade colour; null if the cover has its own picture
  float alpha = 0;   // opacity of the cover; with 1 or more, it covers the screen from its first frame

  // `damp`: change of the cover's opacity per second. If the screen is already covered, `scene` is loaded next.
  void Begin(const std::string& scene, Colour colour, float damp, Action<> whenCovered = {});

  // Hold() keeps a new scene covered until Release(), because it may immediately load another one. The new scene has to
  // call it: calls from before it began to load are ignored. Without Release(), the hold ends after ten seconds.
  static void Hold() { held = true; }
  static void Release() { held = false; }
  static Fader* Covering();  // the one that is changing scenes, or null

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
  Action<> onCovered;  // called before the scene is loaded
  bool begun = false;  // set by Begin()
  Stage stage = Stage::Covering;
  std::shared_ptr<SceneLoad> load;
  double loadedAt = 0;  // real time at which the scene was loaded
  static inline bool held = false;
};
