#pragma once
#include <map>
#include <set>

#include "engine/motion/Curve.h"
#include "engine/scene/SceneObject.h"

namespace engine {

// The curve of one animated member: a number, or a list of numbers such as a scale or a colour. In content, it is
// written as [[time, value], …].
class Track {
 public:
  Json At(float time) const;
  float Length() const;
  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const { return {}; }  // clips are never written

 private:
  std::vector<Curve> curves;
  bool isList = false;
};

struct TimedCall {
  float at = 0;
  std::string do_;  // "Popup.Opened()", as for a button: see Operation in Template.h
};
FIELDS(TimedCall, at, do_)

struct AnimatorState {
  float length = 0, speed = 1;  // a `length` of 0 means until the last key or call
  bool loop = false;
  // The keys are "Panel/Icon:alpha" for a member of whichever component has it, or "active". Members that the next
  // state doesn't animate keep their last values, even if this state is interrupted.
  OrderedMap<std::string, Track> tracks;
  std::vector<TimedCall> calls;
  float Length() const;
};
FIELDS(AnimatorState, length, speed, loop, tracks, calls)

// A transition to another state, made as soon as all conditions in `when` are true. Conditions look like "Open",
// "!Open", "Kind = 3" and "Speed > 0.5".
struct Passage {
  std::string from, to;  // an empty `from` means any state
  std::vector<std::string> when;
  bool atEnd = false;  // only once the state has ended; a looping state never ends
};
FIELDS(Passage, from, to, when, atEnd)

// The states and passages of an Animator, from content/clips/NAME.json. The first state is the initial one.
struct Clips {
  std::string path;
  OrderedMap<std::string, AnimatorState> states;
  std::vector<Passage> passages;
  bool Uses(std::string_view name) const;  // whether any condition uses this trigger, flag or number
  static std::shared_ptr<Clips> Load(std::string_view path);
};
FIELDS(Clips, states, passages)

// Animates members of its object and of everything below it, and makes timed calls. Restarts whenever it is enabled.
class Animator : public Component {
 public:
  std::shared_ptr<Clips> clips;
  float speed = 1;
  bool unscaled = false;            // ignores the game's time scale
  Event<const std::string&> ended;  // raised when a state that doesn't loop has ended

  void Play(const std::string& state);  // starts the state from its beginning
  // Triggers and flags that no condition uses are logged. Numbers aren't, since they may be meant for other clips.
  void SetTrigger(const std::string& name);  // stays set until a passage has used it
  void ResetTrigger(const std::string& name) {
    values.erase(name);
    triggers.erase(name);
  }
  void SetFlag(const std::string& name, bool on);
  void SetNumber(const std::string& name, float number) { values[name] = number; }
  float Number(const std::string& name) const;

  const std::string& State() const { return state; }
  float Length() const;  // of the current state, in seconds

  void OnEnable() override;
  void OnDisable() override;
  static void Frame();  // called by the engine in each frame
  MEMBERS(Animator, Component, clips, speed, unscaled, Play, SetTrigger, ResetTrigger, SetFlag, SetNumber)

 private:
  struct BoundTrack {
    const Track* track;
    Ref<Object> target;
    std::string member;
  };
  void Bind();
  void ApplyTracks();
  void Advance(float seconds);
  bool MakeCalls(float from, float to);  // returns false if a call has changed the state or disabled the animator
  bool Holds(const std::string& condition) const;
  void TryPassages();

  std::shared_ptr<const AnimatorState> playing;  // keeps its clips alive if `clips` is replaced
  std::string state;
  std::vector<BoundTrack> boundTracks;
  std::map<std::string, float> values;  // of triggers, flags and numbers
  std::set<std::string> triggers;       // those that a passage resets
  float at = 0;                         // position in the state, in seconds
  int playCount = 0;                    // number of Play() calls so far
  bool over = false;
};

}  // namespace engine
