#include "engine/motion/Tween.h"

#include "engine/interface/Canvas.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(Entrance)

float Eased(Ease ease, float t) {
  constexpr float overshoot = 1.70158f;  // overshoots by a tenth of the way
  const auto in = [](float x) { return x * x * x; };
  const auto back = [](float x, float s) { return x * x * ((s + 1) * x - s); };
  switch (ease) {
    case Ease::Linear:
      return t;
    case Ease::InCubic:
      return in(t);
    case Ease::OutCubic:
      return 1 - in(1 - t);
    case Ease::InOutCubic:
      return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
    case Ease::InBack:
      return back(t, overshoot);
    case Ease::OutBack:
      return 1 - back(1 - t, overshoot);
    case Ease::InOutBack:  // each half is half the way, so it needs 1.525 times as much for the same overshoot
      return t < 0.5f ? back(2 * t, overshoot * 1.525f) / 2 : 1 - back(2 - 2 * t, overshoot * 1.525f) / 2;
  }
  return t;
}

struct Tween::Run {
  static inline std::vector<std::shared_ptr<Run>> all;

  struct Step {
    float start, length;
    Ease ease;
    Setter set;
    bool done = false;
  };
  Ref<Object> owner;
  std::vector<Step> steps;
  float at = 0, newestStart = 0, end = 0;  // seconds; the last step begins at `newestStart`
  bool endless = false, unscaled = false, over = false;
  std::string tag;

  void Go(float to) {
    at = to;
    for (size_t i = 0; i < steps.size() && !over && owner; ++i) {
      const Step step = steps[i];  // a copy, since a setter may add steps
      if (step.done || at < step.start) continue;
      const float t = step.length > 0 ? Clamp01((at - step.start) / step.length) : 1;
      steps[i].done = t >= 1;
      if (step.set) Guard("[Tween]", [&] { step.set(t >= 1 ? 1 : Eased(step.ease, t)); });
    }
  }
};

void Tween::Frame() {
  for (size_t i = 0; i < Run::all.size(); ++i) {
    const std::shared_ptr<Run> run = Run::all[i];
    run->over |= !run->owner;
    if (run->over) continue;
    run->Go(run->at + (run->unscaled ? Time::unscaledDelta : Time::delta));
    if (run->at < run->end) continue;
    run->over |= !run->endless;
    if (run->over) continue;
    for (Run::Step& step : run->steps) step.done = false;
    run->at = run->end > 0 ? std::fmod(run->at, run->end) : 0;
  }
  std::erase_if(Run::all, [](const auto& run) { return run->over; });
}

namespace {
const AtFrame moveTweens(FramePhase::Motion, Tween::Frame);
}

Tween Tween::Of(Object* owner) {
  Tween tween;
  Run::all.push_back(std::make_shared<Run>());
  Run::all.back()->owner = owner;
  tween.run = Run::all.back();
  return tween;
}

Tween& Tween::Append(float seconds, Ease ease, Setter set) {
  if (const auto r = run.lock()) {
    r->newestStart = r->end;
    Join(seconds, ease, std::move(set));
  }
  return *this;
}

Tween& Tween::Join(float seconds, Ease ease, Setter set) {
  const auto r = run.lock();
  if (!r) return *this;
  r->steps.push_back({r->newestStart, seconds, ease, std::move(set)});
  r->end = std::max(r->end, r->newestStart + seconds);
  if (r->newestStart <= r->at) r->Go(r->at);
  return *this;
}

Tween& Tween::Wait(float seconds) { return Append(seconds, Ease::Linear, nullptr); }
Tween& Tween::Call(std::function<void()> function) {
  return Append(0, Ease::Linear, [function = std::move(function)](float) { function(); });
}
Tween& Tween::Loop() {
  if (const auto r = run.lock()) r->endless = true;
  return *this;
}
Tween& Tween::Unscaled() {
  if (const auto r = run.lock()) r->unscaled = true;
  return *this;
}
Tween& Tween::Tag(std::string tag) {
  if (const auto r = run.lock()) r->tag = std::move(tag);
  return *this;
}

bool Tween::Playing() const {
  const auto r = run.lock();
  return r && !r->over && r->owner;
}
void Tween::Complete() {
  const auto r = run.lock();
  if (!r || r->over) return;
  r->Go(r->end);
  r->over = true;
}
void Tween::Kill() {
  if (const auto r = run.lock()) r->over = true;
}
bool Tween::AnyFinitePlaying(std::string_view exceptTag) {
  return std::ranges::any_of(
      Run::all, [&](const auto& run) { return !run->over && run->owner && !run->endless && run->tag != exceptTag; });
}

void Entrance::OnEnable() {
  if (!dynamic_cast<const Rect*>(transform)) return;
  animation.Kill();
  Show(0);
  animation = Tween::Of(this).Unscaled().Wait(delay).Append(seconds, ease, [this](float t) { Show(t); });
}

void Entrance::Show(float t) {
  Rect& rect = static_cast<Rect&>(*transform);
  if (rect.At() != shownAt) finalPosition = rect.At();  // the first time, or because other code has moved it
  shownAt = finalPosition + from * (1 - t);
  rect.SetAt(shownAt);
  rect.SetScale(vec3(vec2(Lerp(scale, 1, t)), 1));
  if (fade) object->GetOrAdd<Group>()->alpha = Clamp01(t);
}

}  // namespace engine
