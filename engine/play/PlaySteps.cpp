// The built-in steps of scripts.
#include "engine/base/DateTime.h"
#include "engine/base/Time.h"
#include "engine/draw/Camera.h"
#include "engine/interface/Button.h"
#include "engine/interface/Finger.h"
#include "engine/interface/TextField.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/play/PlayScript.h"
#include "engine/play/PlayWatch.h"
#include "engine/play/ScreenFaults.h"
#include "engine/scene/App.h"
#include "engine/scene/Template.h"

namespace engine {
namespace {

constexpr float pressDuration = 0.05f, dragDuration = 0.3f;  // seconds

// Whether something on a higher canvas, such as a loading screen, covers the text.
bool Covered(const SceneObject& text) {
  const Canvas* canvas = text.GetInParents<Canvas>();
  const Rect* rect = Rect::Of(&text);
  if (!canvas || !rect) return false;
  const SceneObject* top = BelowPointer(canvas->ToPixels(rect->Middle()));
  const Canvas* topCanvas = top ? top->GetInParents<Canvas>() : nullptr;
  return topCanvas && topCanvas->layer > canvas->layer;
}

// Whether a list or page would have to be scrolled to show the object.
bool ScrolledAway(const SceneObject& object) {
  const Rect* rect = Rect::Of(&object);
  return rect && Mask::Hide(object, rect->Middle());
}

// Finds a visible object by its name or, if `what` starts with a quote, by its text. Prefers objects that don't have to
// be scrolled into view.
SceneObject* FindVisible(const std::string& what) {
  const bool byText = what[0] == '"';
  SceneObject *found = nullptr, *scrolledAway = nullptr;
  const auto search = [&](SceneObject& o) {  // returns whether to search the children, too
    if (!o.Active() || found) return false;
    if (const Group* group = o.Get<Group>(); group && group->alpha < minVisibleAlpha) return false;
    std::string shownText;
    if (const Text* text = o.Get<Text>()) shownText = text->Words();
    if (const Pressable* control = o.Get<Pressable>()) shownText += control->label;
    if (const TextField* field = o.Get<TextField>()) shownText += field->Words().empty() ? field->hint : field->Words();
    const bool matches = byText ? shownText.find(what.substr(1)) != std::string::npos : o.name == what;
    if (!matches) return true;
    if (!ScrolledAway(o))
      found = &o;
    else if (!scrolledAway)
      scrolledAway = &o;
    return true;
  };
  for (const Canvas* canvas : Canvas::InOrder()) canvas->object->Visit(search);
  if (!found) found = scrolledAway;
  if (byText) return found && !Covered(*found) ? found : nullptr;
  return found ? found : FindByName(what);  // also finds objects outside the UI
}

// The pixel at the target's centre, if a click there would reach it.
std::optional<vec2> ClickPosition(const SceneObject* target) {
  if (!target) return std::nullopt;
  const Canvas* canvas = target->GetInParents<Canvas>();
  const Rect* rect = dynamic_cast<const Rect*>(target->transform);
  if (canvas && rect) {
    if (ScrolledAway(*target)) return std::nullopt;
    const vec2 pixel = canvas->ToPixels(rect->Middle());
    const SceneObject* top = BelowPointer(pixel);
    if (Within(top, target) || Within(target, top)) return pixel;
    return std::nullopt;
  }
  const Camera* camera = Camera::Main();
  const vec3 position = camera ? camera->ToScreen(target->transform->WorldPosition()) : vec3(0);
  if (position.z <= 0 || BelowPointer(vec2(position))) return std::nullopt;
  return vec2(position);
}

// CPU time of the main thread per frame, in milliseconds. It doesn't depend on other programs on the same machine.
std::vector<float>& FrameTimes() {
  static std::vector<float> times;
  return times;
}
const AtFrame endFrame(
    FramePhase::End,
    [] {
      if (!PlayScript::playing) return;
      timespec now;
      ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
      const double time = double(now.tv_sec) * 1000 + double(now.tv_nsec) / 1e6;
      static double before = time;
      FrameTimes().push_back(float(time - std::exchange(before, time)));
    },
    2000);  // after all others

bool Wait(PlayStep& step) {
  if (step.words.size() == 2)
    if (const auto time = step.Seconds()) return step.spent >= *time;
  const std::string& what = step.Argument(1);
  return step.WaitFor(FindVisible(what) || Scene::Named(what), step.Seconds().value_or(10));
}

bool Expect(PlayStep& step) {
  const bool shouldBeHidden = step.Argument(1) == "no", seen = FindVisible(step.Argument(shouldBeHidden ? 3 : 2));
  if (seen == shouldBeHidden) throw std::runtime_error(shouldBeHidden ? "it is there" : "it is not there");
  return true;
}

// Waits until the pointer can reach the target, and stores its position.
bool FindTarget(PlayStep& step, float timeout = 10) {
  // Pixels per frame; a target that is still sliding in would move away before the button is released
  constexpr float maxMovement = 3;
  const vec2 lastPosition = step.from;
  const auto position = ClickPosition(FindVisible(step.Argument(1)));
  step.from = position.value_or(vec2(-maxMovement));  // if there is none: too far from every pixel to count as still
  const bool isStill = position && glm::distance(lastPosition, *position) < maxMovement;
  if (!step.WaitFor(isStill, timeout)) return false;
  step.spent = 0;
  return true;
}

// Holds the button down in frame 1, releases it in the next, and waits one more for that to take effect.
bool HoldAndRelease(PlayStep& step, vec2 position) {
  const int frame = step.frame++;
  if (frame < 3) Input::SetPointer(0, position, frame == 1);
  return frame == 3;
}

bool Click(PlayStep& step) {
  constexpr double doubleClick = doublePress + 0.05;  // seconds
  constexpr float samePosition = 20;                  // pixels
  static vec2 lastPosition{0};
  static double lastTime = -doubleClick;
  if (step.frame == 0) {
    if (!FindTarget(step, step.Seconds().value_or(10))) return false;
    // Another click at the same position is delayed, because it would end a double click.
    if (glm::distance(lastPosition, step.from) < samePosition && Time::RealNow() < lastTime + doubleClick) return false;
    lastPosition = step.from;
    lastTime = Time::RealNow();
    step.frame = 1;
  }
  return HoldAndRelease(step, step.from);
}

vec2 DragEnd(const PlayStep& step) {
  if (step.Argument(2) == "to") {
    const auto position = ClickPosition(FindVisible(step.Argument(3)));
    if (!position) throw std::runtime_error(step.words[3] + " is out of reach");
    return *position;
  }
  const vec2 units(std::stof(step.Argument(3)), std::stof(step.Argument(4)));
  const SceneObject* dragged = FindVisible(step.Argument(1));
  const Canvas* canvas = dragged ? dragged->GetInParents<Canvas>() : nullptr;
  return step.from + units * (canvas ? canvas->Scale() : 1);
}

bool Drag(PlayStep& step) {
  if (step.frame == 0) {
    if (!FindTarget(step)) return false;
    step.to = DragEnd(step);
    step.frame = 1;
  }
  const float fraction = step.spent / std::max(step.Seconds().value_or(dragDuration), 0.001f);
  if (fraction >= 1) return HoldAndRelease(step, step.to);
  Input::SetPointer(0, glm::mix(step.from, step.to, fraction), true);
  return false;
}

bool Wheel(PlayStep& step) {
  if (step.frame == 0 && !FindTarget(step)) return false;
  Input::SetPointer(0, step.from, false);
  const int steps = std::stoi(step.Argument(2));
  if (step.frame >= std::abs(steps)) return true;
  ++step.frame;
  Input::AddScroll(steps > 0 ? 1 : -1);
  return false;
}

bool HoldFor(PlayStep& step, float seconds) {
  const bool over = step.spent >= seconds;
  int finger = 0;
  for (size_t i = 1; i < step.words.size(); ++i) {
    const std::string& word = step.words[i];
    const bool isDuration = i + 1 == step.words.size() && step.Seconds();
    if (word == "and" || isDuration) continue;
    if (const std::string key = WithoutQuote(word); Input::IsKey(key)) {
      Input::SetKey(key, !over);
      continue;
    }
    ++finger;
    const bool held = Input::PointerHeld(finger);
    const std::optional<vec2> position = held ? Input::PointerPosition(finger) : ClickPosition(FindVisible(word));
    if (!position) throw std::runtime_error(word + " is out of reach");
    Input::SetPointer(finger, *position, !over);
  }
  return over;
}

bool Hold(PlayStep& step) { return HoldFor(step, step.Seconds().value_or(10)); }

// Presses the key once a second, like a player who just wants to continue.
bool PressUntil(PlayStep& step) {
  const std::string& what = step.Argument(3);
  const bool seen = FindVisible(what) || Scene::Named(what);
  Input::SetKey(WithoutQuote(step.Argument(1)), !seen && std::fmod(step.spent, 1.f) < pressDuration);
  return step.WaitFor(seen, step.Seconds().value_or(10));
}

bool Press(PlayStep& step) {
  const bool until = step.words.size() > 2 && step.words[2] == "until";
  return until ? PressUntil(step) : HoldFor(step, pressDuration);
}

bool TypeWords(PlayStep& step) {
  Input::typed.Raise(WithoutQuote(step.Argument(1)));
  return true;
}

// Finds the component for an operation that is written in a script instead of a template.
struct AnyComponent : ReadContext {
  const Type* type;
  explicit AnyComponent(const Type* type) : type(type) {}

  bool Resolve(std::string_view path, const std::function<bool(Object*)>& accept) override {
    SceneObject* found = nullptr;
    if (path != ".")
      found = FindVisible(std::string(path));
    else if (type)  // any object with this component, preferably an active one
      detail::EachComponent([&](const Type& known, const std::vector<Component*>& all) {
        if (known.IsA(*type))
          for (const Component* component : all)
            if (component->Alive() && (!found || (component->Active() && !found->Active()))) found = component->object;
        return true;
      });
    return found && accept(found);
  }
};

bool Do(PlayStep& step) {
  step.Argument(1);  // throws if there is no call
  const std::string call = step.text.substr(step.text.find("do ") + 3);
  const size_t colon = call.find(':');  // as in "Panel:Shop.Buy(Coin)"
  const size_t typeStart = colon < call.find('(') ? colon + 1 : 0;
  const std::string type = call.substr(typeStart, call.find('.', typeStart) - typeStart);
  AnyComponent context(Type::Named(type));
  Operation operation;
  operation.ReadJson(call, context);
  operation();
  return true;
}

bool Show(PlayStep& step) {
  const SceneObject* shown = Template::Load(step.Argument(1));
  if (!shown) throw std::runtime_error("no such template");
  Canvas::Show(shown);
  return true;
}

bool Day(PlayStep& step) {
  const std::string clock = step.words.size() > 2 ? step.words[2] : "12:00";
  const auto moment = DateTime::Parse(step.Argument(1) + "T" + clock + ":00Z");
  if (!moment) throw std::runtime_error("no such day");
  Time::SetFakeUtc(moment->Ticks());
  return true;
}

bool Faster(PlayStep& step) {
  const std::string& times = step.Argument(1);
  if (!times.starts_with('x')) throw std::runtime_error("how many times as fast is written as x4");
  Time::scale = std::stof(times.substr(1));
  return true;
}

bool OnDevice(PlayStep& step) {
  const bool upright = step.words.size() > 2;
  if (upright && step.words[2] != "upright") throw std::runtime_error("only \"upright\" can follow the device");
  const ScreenOrientation held = upright ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft;
  if (!Screen::ShowDevice(step.Argument(1), held)) throw std::runtime_error("no such device");
  return true;
}

bool Turn(PlayStep&) {
  Screen::TurnDevice(Screen::IsPortrait() ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait);
  return true;
}

bool Pace(PlayStep& step) {
  PlayWatch::off = true;  // its checks would be measured, too
  static double since = 0;
  const double seconds = Time::RealNow() - std::exchange(since, Time::RealNow());
  std::vector<float> longest = std::exchange(FrameTimes(), {});
  const size_t frames = longest.size();
  std::sort(longest.begin(), longest.end(), std::greater<>());
  longest.resize(std::min(frames, size_t(8)));
  if (step.words.size() > 1)
    Log("[Pace] {}: {:.1f} s, {} frames, the longest ones worked {:.0f} ms", WithoutQuote(step.words[1]), seconds,
        frames, fmt::join(longest, ", "));
  return true;
}

// Animations have a second to finish.
bool Fits(PlayStep& step) {
  const std::vector<std::string> errors = ScreenFaults();
  if (!errors.empty() && step.spent > 1) throw std::runtime_error(fmt::format("{}", fmt::join(errors, "; ")));
  return errors.empty();
}

bool Shot(PlayStep& step) {
  step.picture = step.Argument(1);
  return true;
}

bool Pictures(PlayStep& step) {
  PlayScript::onlyPictures = step.Argument(1) == "only";
  return true;
}

// Documented in PlayScript.h, for authors of scripts.
const PlayVerb verbs[] = {
    {"wait", Wait},   {"expect", Expect},   {"click", Click}, {"drag", Drag}, {"wheel", Wheel}, {"hold", Hold},
    {"press", Press}, {"type", TypeWords},  {"do", Do},       {"show", Show}, {"day", Day},     {"time", Faster},
    {"shot", Shot},   {"device", OnDevice}, {"turn", Turn},   {"fits", Fits}, {"pace", Pace},   {"pictures", Pictures}};

}  // namespace
}  // namespace engine
