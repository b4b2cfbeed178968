#pragma once
#include <map>
#include <set>

#include "engine/motion/Curve.h"
#include "engine/scene/SceneObject.h"

namespace engine {

// How one member changes: a number, or a list of them such as a scale or a colour. [[time, value], …]
class Track {
 public:
  Json At(float time) const;
  float Length() const;
  void ReadJson(const Json& json, ReadContext& context);
  Json WriteJson() const { return {}; }  // clips are only read

 private:
  std::vector<Curve> parts;
  bool list = false;
};

struct TimedCall {
  float at = 0;
  std::string do_;  // "Popup.Opened()", as a button's click
};
FIELDS(TimedCall, at, do_)

struct AnimatorState {
  float length = 0, speed = 1;  // without a length: until the last key or call
  bool loop = false;
  // "Panel/Icon:alpha": a member of whichever component has it; or "active". What the next state does not move stays
  // as this one leaves it, also when it is left halfway.
  OrderedMap<std::string, Track> tracks;
  std::vector<TimedCall> calls;
  float Length() const;
};
FIELDS(AnimatorState, length, speed, loop, tracks, calls)

// Leads from one state to another as soon as everything in `when` holds: "Open", "!Open", "Kind = 3", "Speed > 0.5".
struct Passage {
  std::string from, to;  // from any state when empty
  std::vector<std::string> when;
  bool atEnd = false;  // not before the state has ended; one that loops never ends
};
FIELDS(Passage, from, to, when, atEnd)

// What an Animator plays: content/clips/NAME.json. It begins with the first state.
struct Clips {
  std::string path;
  OrderedMap<std::string, AnimatorState> states;
  std::vector<Passage> passages;
  bool AsksFor(std::string_view name) const;  // whether a passage depends on this trigger, flag or number
  static std::shared_ptr<Clips> Load(std::string_view path);
};
FIELDS(Clips, states, passages)

// Plays states of moving members and timed calls on its object and what is below. It restarts whenever it is enabled.
class Animator : public Component {
 public:
  std::shared_ptr<Clips> clips;
  float speed = 1;
  bool unscaled = false;            // goes on while the game's clock stands still
  Event<const std::string&> ended;  // a state that doesn't loop has come to its end

  void Play(const std::string& state);  // from its beginning, now
  // The log tells when no passage of the clips asks for such a trigger or flag. Numbers may be meant for other clips.
  void SetTrigger(const std::string& name);  // holds until a passage has used it
  void ResetTrigger(const std::string& name) {
    values.erase(name);
    triggers.erase(name);
  }
  void SetFlag(const std::string& name, bool on);
  void SetNumber(const std::string& name, float number) { values[name] = number; }
  float Number(const std::string& name) const;

  const std::string& State() const { return state; }
  float Length() const;  // of the state, in seconds

  void OnEnable() override;
  void OnDisable() override;
  static void Frame();  // called by the engine in each frame
  MEMBERS(Animator, Component, clips, speed, unscaled, Play, SetTrigger, ResetTrigger, SetFlag, SetNumber)

 private:
  struct Bound {
    const Track* track;
    Ref<Object> target;
    std::string member;
  };
  void Bind();
  void Pose();
  void Move(float seconds);
  bool Call(float from, float to);  // false when a call has led elsewhere
  bool Holds(const std::string& condition) const;
  void Pass();

  std::shared_ptr<const AnimatorState> playing;  // keeps its clips, should others be set meanwhile
  std::string state;
  std::vector<Bound> bound;
  std::map<std::string, float> values;
  std::set<std::string> triggers;
  float at = 0;
  int plays = 0;
  bool over = false;
};

}  // namespace engine
