#pragma once
#include <functional>

#include "engine/scene/SceneObject.h"

namespace engine {

enum class Ease { Linear, InCubic, OutCubic, InOutCubic, InBack, OutBack, InOutBack };
float Eased(Ease ease, float t);

// A sequence of animation steps that starts immediately and ends with its owner:
//
//   Tween::Of(panel).Append(0.24f, Ease::OutBack, [=](float t) { panel->SetScale(vec3(Lerp(0.92f, 1, t))); })
//                   .Call([=] { panel->Ready(); });
//
// Each setter gets the eased progress from 0 to 1, and exactly 1 at the end of its step. A step that starts immediately
// and has no length ends within the call that adds it.
class Tween {
 public:
  static Tween Of(Object* owner);

  // Steps added to a tween that has ended or was killed never play: start a new tween instead.
  using Setter = std::function<void(float)>;
  Tween& Append(float seconds, Ease ease, Setter set);  // starts after all previous steps
  Tween& Join(float seconds, Ease ease, Setter set);    // starts together with the last step
  Tween& Wait(float seconds);
  Tween& Call(std::function<void()> function);
  Tween& Loop();                // repeats forever
  Tween& Unscaled();            // ignores the game's time scale
  Tween& Tag(std::string tag);  // for AnyFinitePlaying()

  bool Playing() const;
  void Complete();  // jumps to the end and makes all remaining calls
  void Kill();      // stops at once, without the remaining calls
  // Whether a tween without this tag is playing. Endless tweens don't count, since they are only decoration.
  static bool AnyFinitePlaying(std::string_view exceptTag);
  static void Frame();  // called by the engine in each frame

 private:
  struct Run;
  std::weak_ptr<Run> run;
};

// Animates a part of the UI whenever it is enabled: slides, scales and fades it in.
class Entrance : public Component {
 public:
  vec2 from{0};           // offset from its final position, in canvas units
  float scale = 1;        // at the beginning
  float delay = 0;        // before it starts, in seconds
  float seconds = 0.24f;  // duration
  Ease ease = Ease::OutCubic;
  bool fade = true;

  void OnEnable() override;
  MEMBERS(Entrance, Component, from, scale, delay, seconds, ease, fade)

 private:
  void Show(float t);
  vec2 finalPosition{0}, shownAt{NAN};  // shownAt: where Show() has put it
  Tween animation;
};

}  // namespace engine
