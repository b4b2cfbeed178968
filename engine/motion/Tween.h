#pragma once
#include <functional>

#include "engine/scene/SceneObject.h"

namespace engine {

enum class Ease { Linear, InCubic, OutCubic, InOutCubic, InBack, OutBack, InOutBack };
float Eased(Ease ease, float t);

// A row of movements that begins at once and ends with its owner:
//
//   Tween::Of(panel).Append(0.24f, Ease::OutBack, [=](float t) { panel->SetScale(vec3(Lerp(0.92f, 1, t))); })
//                   .Call([=] { panel->Ready(); });
//
// Each setter gets 0 to 1, eased; its last call is exactly 1. A movement without length ends inside the call that adds
// it.
class Tween {
 public:
  static Tween Of(Object* owner);

  // What is added to a tween that has ended or was killed never plays: begin another one.
  using Setter = std::function<void(float)>;
  Tween& Append(float seconds, Ease ease, Setter set);  // after all before it
  Tween& Join(float seconds, Ease ease, Setter set);    // together with the last one
  Tween& Wait(float seconds);
  Tween& Call(std::function<void()> function);
  Tween& Loop();      // without end
  Tween& Unscaled();  // goes on while the game's clock stands still
  Tween& Tag(std::string tag);

  bool Playing() const;
  void Complete();                                       // jumps to the end, calls included
  void Kill();                                           // stops where it is, without calls
  static bool AnyWithAnEnd(std::string_view exceptTag);  // whether one is playing; endless ones only decorate
  static void Frame();                                   // called by the engine in each frame

 private:
  struct Run;
  std::weak_ptr<Run> run;
};

// Lets a part of the interface come in whenever it is switched on: from a distance, smaller, and out of nothing.
class Entrance : public Component {
 public:
  vec2 from{0};  // units away from its place
  float scale = 1, delay = 0, seconds = 0.24f;
  Ease ease = Ease::OutCubic;
  bool fade = true;

  void OnEnable() override;
  MEMBERS(Entrance, Component, from, scale, delay, seconds, ease, fade)

 private:
  void Show(float t);
  std::optional<vec2> place;  // where it stood when first shown: it comes back there, wherever it was moved since
  Tween coming;
};

}  // namespace engine
