#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Widget.h"
#include "game/Game.h"

// Covers the screen, loads a scene behind the cover, and reveals it. It survives the change of scenes.
class Fader : public Component {
 public:
  Ref<Group> cover;
  Ref<Image> plain;  // gets the fade colour; null if the cover has its own picture
  float alpha = 0;   // opacity of the cover; set it to 1 before Begin() to cover the screen at once

  // `damp`: change of the cover's opacity per second. If another scene is still loading, `scene` is loaded after it.
  void Begin(const std::string& scene, Colour colour, float damp, Action<> whenCovered = {});

  // Hold() keeps a new scene covered until Release(), but for ten seconds at most. It is for scenes that may
  // immediately load another one, and has no effect before they begin to load.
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
  bool begun = false;
  Stage stage = Stage::Covering;
  std::shared_ptr<SceneLoad> load;
  double loadedAt = 0;  // real time at which the scene was loaded
  static inline bool held = false;
};
