#include "engine/motion/Animator.h"

#include "engine/assets/Content.h"
#include "engine/assets/Shared.h"
#include "engine/base/Format.h"
#include "engine/scene/App.h"
#include "engine/scene/Template.h"

namespace engine {

REGISTER(Animator)

namespace {

std::vector<Ref<Animator>> enabledAnimators;

const AtFrame moveAnimators(FramePhase::Motion, Animator::Frame);

// Resolves the paths in timed calls, relative to the animator's object.
struct CallContext : ReadContext {
  const SceneObject* root;
  explicit CallContext(const SceneObject* root) : root(root) {}
  bool Resolve(std::string_view path, const std::function<bool(Object*)>& accept) override {
    SceneObject* found = path == "." ? const_cast<SceneObject*>(root) : root->Child(path);
    return found && accept(found);
  }
};

// "Speed" in "Speed > 0.5", "Open" in "!Open" and in "Open"
std::string_view NameIn(std::string_view condition) {
  if (condition.starts_with('!')) return condition.substr(1);
  return Trimmed(condition.substr(0, condition.find_first_of("=<>")));
}

// Whether Animator::Holds() supports the condition. It would misread others, such as "Kind != 3" and "Speed >= 1".
bool IsCondition(std::string_view condition) {
  if (NameIn(condition).empty()) return false;
  const size_t sign = condition.find_first_of("!=<>", 1);
  if (sign == std::string_view::npos) return true;
  return condition[0] != '!' && condition[sign] != '!' && ParseNumber(Trimmed(condition.substr(sign + 1))).has_value();
}

}  // namespace

void Track::ReadJson(const Json& json, ReadContext&) {
  std::vector<std::vector<Curve::Key>> keys;
  for (const Json& key : json) {
    if (!key.is_array() || key.size() != 2) throw std::runtime_error("not a key: " + key.dump());
    isList = key[1].is_array();
    const Json values = isList ? key[1] : Json::array({key[1]});
    if (!keys.empty() && keys.size() != values.size())
      throw std::runtime_error("not as many numbers as in the key before: " + key.dump());
    keys.resize(values.size());
    for (size_t i = 0; i < values.size(); ++i) keys[i].push_back({key[0], detail::ReadNumber<float>(values[i])});
  }
  curves.clear();
  for (auto& curve : keys) curves.emplace_back(std::move(curve));
}

Json Track::At(float time) const {
  if (!isList) return curves.empty() ? Json() : Json(curves[0].At(time));
  Json values = Json::array();
  for (const Curve& curve : curves) values.push_back(curve.At(time));
  return values;
}

float Track::Length() const {
  float length = 0;
  for (const Curve& curve : curves) length = std::max(length, curve.Length());
  return length;
}

float AnimatorState::Length() const {
  if (length > 0) return length;
  float longest = 0;
  for (const auto& [member, track] : tracks) longest = std::max(longest, track.Length());
  for (const TimedCall& call : calls) longest = std::max(longest, call.at);
  return longest;
}

bool Clips::Uses(std::string_view name) const {
  const auto usesName = [&](const std::string& condition) { return NameIn(condition) == name; };
  return std::ranges::any_of(passages, [&](const Passage& p) { return std::ranges::any_of(p.when, usesName); });
}

std::shared_ptr<Clips> Clips::Load(std::string_view path) {
  static SharedAssets<Clips> loaded;
  return loaded.Get(path, [](std::string_view file) {
    auto clips = std::make_shared<Clips>();
    const std::string name = fmt::format("clips/{}.json", file);
    FromText(Content::ReadOrThrow(name), name, *clips);
    const auto isState = [&](const std::string& state) { return clips->states.contains(state); };
    for (const Passage& passage : clips->passages) {
      if (!isState(passage.to) || !(passage.from.empty() || isState(passage.from)))
        throw std::runtime_error(
            fmt::format("{} lacks a state of the passage from \"{}\" to \"{}\"", name, passage.from, passage.to));
      for (const std::string& condition : passage.when)
        if (!IsCondition(condition)) throw std::runtime_error(fmt::format("{}: no condition: {}", name, condition));
    }
    clips->path = file;
    return clips;
  });
}

void Animator::OnEnable() {
  enabledAnimators.push_back(this);
  if (clips && !clips->states.empty()) Play(clips->states.begin()->first);
}

void Animator::OnDisable() {
  std::erase_if(enabledAnimators, [&](const Ref<Animator>& other) { return !other || other == this; });
}

void Animator::Play(const std::string& name) {
  const AnimatorState* wanted = clips ? Lookup(clips->states, name) : nullptr;
  if (!wanted) return LogError("[Animator] {} has no state {}", object->name, name);
  playing = {clips, wanted};
  state = name;
  at = 0;
  over = false;
  ++playCount;
  Bind();
  ApplyTracks();
}

void Animator::Bind() {
  boundTracks.clear();
  for (const auto& [what, track] : playing->tracks) {
    const size_t colon = what.find(':');
    SceneObject* target = colon == std::string::npos ? object : object->Child(what.substr(0, colon));
    const std::string member = what.substr(colon == std::string::npos ? 0 : colon + 1);
    Object* owner = target && member == "active" ? target : nullptr;
    if (target && !owner)
      for (const auto& component : target->Components())
        if (const Member* known = component->GetType().Find(member); known && known->read && !owner)
          owner = component.get();
    if (owner)
      boundTracks.push_back({&track, owner, member});
    else
      LogError("[Animator] {}: nothing at {}", object->name, what);
  }
}

void Animator::ApplyTracks() {
  const std::vector<BoundTrack> targets = boundTracks;  // a copy, since deactivating an object may end this state
  for (const BoundTrack& b : targets) {
    if (!b.target) continue;
    const Json value = b.track->At(at);
    Guard("[Animator]", [&] {
      ReadContext context;
      if (b.member == "active")
        static_cast<SceneObject&>(*b.target).SetActive(value.get<float>() > 0.5f);
      else
        SetMember(*b.target, b.member, value, context);
    });
  }
}

bool Animator::MakeCalls(float from, float to) {
  const int before = playCount;
  const Ref<Animator> self = this;
  const std::shared_ptr<const AnimatorState> called = playing;  // a call may start another state
  for (const TimedCall& call : called->calls) {
    if (call.at < from || call.at >= to) continue;
    Guard("[Animator]", [&] {
      CallContext callContext(object);
      Operation operation;
      operation.ReadJson(call.do_, callContext);
      operation();
    });
    if (!self || !Active() || playCount != before) return false;
  }
  return true;
}

void Animator::Advance(float seconds) {
  if (!playing) return;
  if (!over) {
    const float length = playing->Length(), before = at;
    at += seconds * speed * playing->speed;
    const bool reached = at >= length;
    if (!MakeCalls(before, reached ? INFINITY : at)) return;
    if (reached && playing->loop && length > 0) {
      at = std::fmod(at, length);
      if (!MakeCalls(0, at)) return;
    } else if (reached) {
      at = length;
      over = true;
    }
    ApplyTracks();
    if (over) ended.Raise(std::string(state));  // a copy, since a listener may start another state
  }
  if (Active() && clips) TryPassages();
}

float Animator::Length() const { return playing ? playing->Length() / std::max(playing->speed * speed, 1e-4f) : 0; }

void Animator::SetTrigger(const std::string& name) {
  SetFlag(name, true);
  triggers.insert(name);
}

void Animator::SetFlag(const std::string& name, bool on) {
  const bool isNew = values.insert_or_assign(name, on).second;
  if (isNew && clips && !clips->Uses(name))
    LogWarning("[Animator] {}: no passage of {} asks for {}", object->name, clips->path, name);
}

float Animator::Number(const std::string& name) const { return LookupOr(values, name, 0); }

bool Animator::Holds(const std::string& condition) const {
  const float value = Number(std::string(NameIn(condition)));
  if (condition.starts_with('!')) return value == 0;
  const size_t sign = condition.find_first_of("=<>");
  if (sign == std::string::npos) return value != 0;
  const float limit = std::strtof(condition.c_str() + sign + 1, nullptr);
  if (condition[sign] == '=') return value == limit;
  return condition[sign] == '<' ? value < limit : value > limit;
}

void Animator::TryPassages() {
  for (const Passage& passage : clips->passages) {
    const auto& when = passage.when;
    const bool leavesState = passage.from.empty() || passage.from == state;
    if (!leavesState || (passage.atEnd && !over)) continue;
    if (!std::all_of(when.begin(), when.end(), [&](const auto& c) { return Holds(c); })) continue;
    const bool triggered = std::any_of(when.begin(), when.end(), [&](const auto& c) { return triggers.contains(c); });
    if (passage.from.empty() && passage.to == state && !triggered) continue;  // already in that state
    for (const std::string& condition : when)
      if (triggers.contains(condition)) ResetTrigger(condition);
    return Play(passage.to);
  }
}

void Animator::Frame() {
  const std::vector<Ref<Animator>> all = enabledAnimators;
  for (const Ref<Animator>& animator : all)
    if (animator && animator->Active()) animator->Advance(animator->unscaled ? Time::unscaledDelta : Time::delta);
}

}  // namespace engine
