#include "engine/interface/Control.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/Finger.h"
#include "engine/interface/ScrollView.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(Control)

namespace {

struct Focus {
  Ref<Control> control;
  double ringSince = -1;   // real time at which its ring appeared; −1 if the player moved it there
  bool scrolling = false;  // the list is still scrolling to it
  // Had the focus until a window covered it. Arrow keys continue from here once the window has closed.
  Ref<Control> covered;
};
Focus focus;

// The last press by a key.
struct KeyPress {
  Ref<Control> control;
  double time = -1;       // real time; −1 if the player has moved the focus since
  std::string submitKey;  // the key, if it has pressed the focused control and is still held
};
KeyPress lastPress;

Ref<SceneObject> guideTarget;  // what a guide points at
double ignoreKeysUntil = 0;    // real time

struct ArrowKey {
  const char* key;
  vec2 direction;
};
constexpr ArrowKey arrows[] = {{"Left", {-1, 0}}, {"Pad Left", {-1, 0}}, {"Pad Stick Left", {-1, 0}},
                               {"Right", {1, 0}}, {"Pad Right", {1, 0}}, {"Pad Stick Right", {1, 0}},
                               {"Up", {0, 1}},    {"Pad Up", {0, 1}},    {"Pad Stick Up", {0, 1}},
                               {"Down", {0, -1}}, {"Pad Down", {0, -1}}, {"Pad Stick Down", {0, -1}}};
constexpr const char *confirms[] = {"Return", "Space", "Pad A"}, *toNext[] = {"Tab", "Pad Back"};

bool IsGuideTarget(const Control* control) { return Within(control->object, guideTarget.Get()); }

vec2 Middle(const Widget& widget) { return widget.GetRect().Middle(); }

bool OnScreen(const Control* control) {
  const Canvas* canvas = control->object->GetInParents<Canvas>();
  const Rect* screen = canvas ? Rect::Of(canvas->object) : nullptr;
  return !screen || screen->Contains(Middle(*control));
}

// Whether it is on the screen and nothing covers it.
bool IsVisible(const Control* control) { return OnScreen(control) && control->Reachable(); }

// Whether a list between the control and `outer` has scrolled it out of view.
bool HiddenWithin(const Control& control, const SceneObject* outer) {
  for (const SceneObject* o = control.object; o != outer; o = o->Parent())
    if (const Mask* mask = o->Get<Mask>(); mask && mask->Enabled() && !mask->Shows(Middle(control))) return true;
  return false;
}

// Whether a list around `from` can scroll to `to` if the focus moves in this direction. Without a direction, only the
// innermost list counts. A list that is still scrolling to `from` counts for all directions. If another list inside it
// hides `to`, returns false, because `to` may seem to be on another page then.
bool CanScrollTo(const Control& from, const Control& to, std::optional<vec2> direction) {
  for (const SceneObject* o = from.object; o; o = o->Parent()) {
    const ScrollView* list = o->Get<ScrollView>();
    if (!list) continue;
    const bool scrolls = !direction || focus.scrolling || (direction->x != 0 ? list->horizontal : list->vertical);
    if (scrolls && Within(to.object, o)) return !HiddenWithin(to, o);
    if (!direction) return false;
  }
  return false;
}

// Whether a control can get the focus: if it is visible, or if a list around `from`, the focused control, can scroll to
// it.
bool CanFocus(const Control& control, const Control* from, std::optional<vec2> direction) {
  if (!control.focusable || !control.Interactable()) return false;
  if (!from || !CanScrollTo(*from, control, direction)) return IsVisible(&control);
  const bool scrolledAway = direction && Mask::Hide(*control.object, Middle(control));
  return scrolledAway || control.Reachable();
}

// The controls that can get the focus, in reading order.
std::vector<Control*> FocusableControls(const Control* from = nullptr, std::optional<vec2> direction = {}) {
  std::vector<Control*> controls = FindAll<Control>();
  std::erase_if(controls, [&](const Control* control) { return !CanFocus(*control, from, direction); });
  constexpr float row = 48;  // units; controls that differ less in height are read from left to right
  const auto readingOrder = [](const Control* c) { return std::pair(-std::round(Middle(*c).y / row), Middle(*c).x); };
  std::ranges::sort(controls, {}, readingOrder);
  return controls;
}

// The nearest control in a direction. The distance to the side counts twice.
Control* Nearest(const Control& from, vec2 direction) {
  Control* best = nullptr;
  float nearest = INFINITY;
  for (Control* control : FocusableControls(&from, direction)) {
    const vec2 to = Middle(*control) - Middle(from), along = glm::abs(direction), across = vec2(1) - along;
    const vec2 between = glm::abs(to) - (from.GetRect().Extent() + control->GetRect().Extent()) * 0.5f;
    const float ahead = glm::dot(between, along), aside = std::max(glm::dot(between, across), 0.f);
    const float distance = ahead + 2 * aside + 0.1f * glm::dot(glm::abs(to), across);
    if (glm::dot(to, direction) > 0 && ahead > -1 && distance < nearest) {
      best = control;
      nearest = distance;
    }
  }
  return best;
}

// The next control in reading order. The last one is followed by the first.
Control* ControlAfter(const Control& control) {
  const std::vector<Control*> controls = FocusableControls(&control);
  const auto current = std::ranges::find(controls, &control);
  if (controls.empty()) return nullptr;
  return current == controls.end() || current + 1 == controls.end() ? controls.front() : current[1];
}

// The control at which keys start: what a guide points at, otherwise what is marked as `next` or looks like the next
// thing to do, otherwise preferably one that is neither an offer nor has a shortcut key.
Control* FirstControl() {
  const std::vector<Control*> controls = FocusableControls();
  const auto best = std::ranges::max_element(controls, {}, [](const Control* c) {
    return std::tuple(IsGuideTarget(c), c->object == guideTarget.Get(), c->next, c->IsNext(), !c->offer,
                      !c->HasKey(nullptr));
  });
  return best == controls.end() ? nullptr : *best;
}

bool IsShortcut(const char* key) {
  return std::ranges::any_of(FocusableControls(), [&](const Control* control) { return control->HasKey(key); });
}

void MoveTo(Control* control) {
  Control::SetFocus(control);
  focus.ringSince = lastPress.time = -1;  // after SetFocus(): the player chose it, so the next press counts at once
  focus.scrolling = true;
  for (const SceneObject* o = control ? control->object : nullptr; o; o = o->Parent())
    if (ScrollView* list = o->Get<ScrollView>()) list->Reveal(control->GetRect());
}

// The pointer takes the focus away, and so does anything that covers the control. Only text fields keep it.
void DropFocus() {
  const bool touched = Input::PointerPressed();
  if (touched) focus.covered = nullptr;
  // A window that is opened again starts without a focus.
  const Control* control = focus.control.Get();
  if (control && (!control->Active() || (touched && !control->TakesLetters()))) Control::SetFocus(nullptr);
  Control* focused = Control::Focused();
  if (!focused) return;
  const bool visible = IsVisible(focused);
  if (visible) focus.scrolling = false;
  if (visible || focus.scrolling || focused->TakesLetters()) return;
  focus.covered = focused;
  Control::SetFocus(nullptr);
}

// Arrow keys scroll lists that have no focusable controls, such as the match history.
void Scroll(vec2 direction) {
  constexpr float notches = 2;
  const std::vector<Control*> controls = FocusableControls();
  for (ScrollView* list : FindAll<ScrollView>()) {
    const Canvas* canvas = list->object->GetInParents<Canvas>();
    const auto inside = [&](const Control* control) { return Within(control->object, list->object); };
    if (canvas && list->interactable && list->vertical && std::ranges::none_of(controls, inside) &&
        Within(BelowPointer(canvas->ToPixels(Middle(*list))), list->object))
      return list->OnWheel(direction.y * notches);
  }
}

// Moves the focus with an arrow key. If there is none, starts from the control that had it until it was disabled or a
// window covered it.
void Move(const ArrowKey& arrow) {
  Control* from = Control::Focused();
  Control* covered = focus.control ? nullptr : focus.covered.Get();
  if (covered && covered->Active() && covered->Interactable() && IsVisible(covered)) from = covered;
  if (!from && IsShortcut(arrow.key)) return;
  if (!from) {
    const Control* disabled = focus.control.Get();
    Control* beside = disabled && IsVisible(disabled) ? Nearest(*disabled, arrow.direction) : nullptr;
    return MoveTo(beside ? beside : FirstControl());
  }
  if (from->Arrow(arrow.direction)) return;
  if (Control* to = Nearest(*from, arrow.direction)) return MoveTo(to);
  if (!Control::Focused()) return MoveTo(from);
  if (arrow.direction.y != 0) Scroll(arrow.direction);
}

// Space is also the key for drifting. While any control has Space as a shortcut, but not Return, Space presses nothing
// else. This includes controls below a window.
bool HasOtherUse(const char* key) {
  return std::string_view(key) == "Space" && std::ranges::any_of(FindAll<Control>(), [&](const Control* control) {
           return control->HasKey(key) && !control->HasKey("Return");
         });
}

// Presses the control with the focus. If there is none, presses what a guide points at, or the next thing to do unless
// the key is a control's shortcut.
void Confirm(const char* key) {
  if (Time::RealNow() < ignoreKeysUntil || HasOtherUse(key)) return;
  Control* control = Control::Focused();
  if (!control) {
    control = FirstControl();
    const bool reactsToKey = control && (IsGuideTarget(control) || (control->IsNext() && !IsShortcut(key)));
    if (!reactsToKey) return;
    Control::SetFocus(control);
  }
  const bool typesSpace = control->TakesLetters() && std::string_view(key) == "Space";
  if (focus.scrolling || typesSpace || control->RejectPress()) return;
  lastPress.submitKey = key;
  control->Submit();
}

const AtFrame keys(
    FramePhase::Input,
    [] {
      if (!Input::Held(lastPress.submitKey) || Input::Pressed(lastPress.submitKey)) lastPress.submitKey.clear();
      DropFocus();
      if (std::ranges::any_of(toNext, Input::Pressed)) {
        const Control* focused = Control::Focused();
        return MoveTo(focused ? ControlAfter(*focused) : FirstControl());
      }
      for (const ArrowKey& arrow : arrows)
        if (Input::Pressed(arrow.key)) return Move(arrow);
      for (const char* key : confirms)
        if (Input::Pressed(key)) return Confirm(key);
    },
    -50);  // after Input.cpp has updated the keys

}  // namespace

Control* Control::Focused() {
  Control* control = focus.control.Get();
  return control && control->Active() && control->Interactable() ? control : nullptr;
}

bool Control::AnyReachable() { return !FocusableControls().empty(); }
bool Control::ConfirmPressed() { return std::ranges::any_of(confirms, Input::Pressed); }
bool Control::MovePressed() {
  return std::ranges::any_of(toNext, Input::Pressed) || std::ranges::any_of(arrows, Input::Pressed, &ArrowKey::key);
}

void Control::SetFocus(Control* control) {
  if (focus.control == control) return;
  focus.scrolling = false;
  focus.ringSince = Time::RealNow();
  const Ref<Control> previous = std::exchange(focus.control, Ref<Control>(control));
  if (previous) previous->OnFocused(false);
  if (control) control->OnFocused(true);
}

void Control::IgnoreSecondPress() {
  SetFocus(nullptr);
  lastPress.control = nullptr;
  IgnoreSecondClick();
}

void Control::IgnoreKeysBriefly() {
  constexpr double reactionTime = 1;  // seconds
  IgnoreSecondPress();
  ignoreKeysUntil = Time::RealNow() + reactionTime;
}

void Control::LoseFocus() {
  if (focus.control == this) SetFocus(nullptr);
}

void Control::SetGuideTarget(SceneObject* part) {
  if (guideTarget == part) return;
  guideTarget = part;
  if (part) SetFocus(nullptr);
}

// Ignores the second of two quick presses if it hits another control, such as DRIVE after a window has closed: it was
// meant for what was there before.
bool Control::RejectPress() {
  constexpr double reactionTime = 0.25;  // seconds
  const double now = Time::RealNow();
  const bool meantForAnother = lastPress.control != this && now < lastPress.time + doublePress;
  if (costs || meantForAnother) SetFocus(this);
  if (meantForAnother) return true;
  if (costs && now < focus.ringSince + reactionTime) {
    focus.ringSince = now;  // repeated quick presses never pay for anything
    return true;
  }
  lastPress.control = this;
  lastPress.time = now;
  return false;
}

bool Control::FocusHandlesKey(const std::string& key) {
  // The control that was just pressed may be destroyed by now. The same press must not reach the screen below it.
  if (key == lastPress.submitKey) return true;
  const Control* focused = Focused();
  if (!focused) return false;
  if (focused->TakesLetters() && key != "Escape" && !key.starts_with("Pad ")) return true;
  return Contains(confirms, key) || std::ranges::find(arrows, key, &ArrowKey::key) != std::end(arrows);
}

bool Control::Interactable() const {
  if (!interactable || !Enabled()) return false;
  for (const SceneObject* o = object; o; o = o->Parent())
    if (const Group* group = o->Get<Group>(); group && group->Enabled() && !group->interactable) return false;
  return true;
}

bool Control::Reachable() const {
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas || Mask::Hide(*object, Middle(*this))) return false;  // saves a search for most rows of a long list
  return Within(BelowPointer(canvas->ToPixels(Middle(*this))), object);
}

void Control::DrawFocus(const Brush& brush, vec2 low, vec2 high, float radius) const {
  constexpr float offset = 7, thickness = 3, edge = 2;  // the dark edges keep it visible on bright backgrounds
  if (Focused() != this) return;
  brush.Frame(low - offset - edge, high + offset + edge, radius + offset + edge,
              Colour::Hex(Theme::shadowColour, 0.85f), thickness + 2 * edge);
  brush.Frame(low - offset, high + offset, radius + offset, Colour{}, thickness);
}

}  // namespace engine
