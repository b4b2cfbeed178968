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

Ref<Control> focused;
double ringSince = -1;     // real time; −1: an arrow has brought it
bool scrolling = false;    // the focus has moved, and its list still follows
Ref<Control> covered;      // had the focus until a screen opened above it: keys go on from there once that has closed
Ref<SceneObject> ledTo;    // what a guide points at
int64_t submittedIn = -1;  // frame
Ref<Control> submitted;    // what Return or A has pressed last
double submittedAt = -1;   // real time; −1: an arrow has led on since
double heededFrom = 0;     // real time

struct ArrowKey {
  const char* key;
  vec2 way;
};
constexpr ArrowKey arrows[] = {{"Left", {-1, 0}}, {"Pad Left", {-1, 0}}, {"Pad Stick Left", {-1, 0}},
                               {"Right", {1, 0}}, {"Pad Right", {1, 0}}, {"Pad Stick Right", {1, 0}},
                               {"Up", {0, 1}},    {"Pad Up", {0, 1}},    {"Pad Stick Up", {0, 1}},
                               {"Down", {0, -1}}, {"Pad Down", {0, -1}}, {"Pad Stick Down", {0, -1}}};
constexpr const char* confirms[] = {"Return", "Space", "Pad A"};

bool LedTo(const Control* control) { return Within(control->object, ledTo.Get()); }

vec2 Middle(const Widget& widget) { return widget.GetRect().Middle(); }

bool OnScreen(const Control* control) {
  const Canvas* canvas = control->object->GetInParents<Canvas>();
  const Rect* screen = canvas ? Rect::Of(canvas->object) : nullptr;
  return !screen || screen->Contains(Middle(*control));
}

// Nothing covers it, and it has not gone with its page.
bool Shown(const Control* control) { return OnScreen(control) && control->Reachable(); }

// Whether a list brings `other` into view when the focus moves that way; without a way only the innermost one.
bool ListBrings(const Control& now, const Control& other, std::optional<vec2> way) {
  for (const SceneObject* o = now.object; o; o = o->Parent()) {
    const ScrollView* list = o->Get<ScrollView>();
    if (!list) continue;
    const bool turns = !way || (way->x != 0 ? list->horizontal : list->vertical);
    if (turns && Within(other.object, o)) return true;
    if (!way) return false;
  }
  return false;
}

// The controls that the focus can go to, from `now` if it is not null, in reading order. Controls outside the screen
// are covered by no window, but count only when a list can scroll to them; so do rows that a list has scrolled away.
std::vector<Control*> InReach(const Control* now = nullptr, std::optional<vec2> way = {}) {
  std::vector<Control*> all = FindAll<Control>();
  std::erase_if(all, [&](const Control* c) {
    if (!c->focusable || !c->Interactable()) return true;
    const bool brought = now && ListBrings(*now, *c, way);
    if (brought && way && Mask::Hide(*c->object, Middle(*c))) return false;
    return (!brought && !OnScreen(c)) || !c->Reachable();
  });
  constexpr float row = 48;  // units; what differs less in height is read from left to right
  const auto place = [](const Control* c) { return std::pair(-std::round(Middle(*c).y / row), Middle(*c).x); };
  std::ranges::sort(all, {}, place);
  return all;
}

// The nearest one that way; what lies beside the way counts as further.
Control* Nearest(const Control& from, vec2 way) {
  Control* best = nullptr;
  float nearest = INFINITY;
  for (Control* control : InReach(&from, way)) {
    const vec2 to = Middle(*control) - Middle(from), along = glm::abs(way), across = vec2(1) - along;
    const vec2 between = glm::abs(to) - (from.GetRect().Extent() + control->GetRect().Extent()) * 0.5f;
    const float ahead = glm::dot(between, along), aside = std::max(glm::dot(between, across), 0.f);
    const float distance = ahead + 2 * aside + 0.1f * glm::dot(glm::abs(to), across);
    if (glm::dot(to, way) > 0 && ahead > -1 && distance < nearest) {
      best = control;
      nearest = distance;
    }
  }
  return best;
}

// The last one is followed by the first.
Control* Following(const Control& control) {
  const std::vector<Control*> all = InReach(&control);
  const auto at = std::ranges::find(all, &control);
  if (all.empty()) return nullptr;
  return at == all.end() || at + 1 == all.end() ? all.front() : at[1];
}

// Where keys begin. A guide knows the next thing to do best, then who has marked it, then its look; without any of them
// it is something that has no key.
Control* First() {
  const std::vector<Control*> all = InReach();
  const auto best = std::ranges::max_element(all, {}, [](const Control* c) {
    return std::tuple(LedTo(c), c->object == ledTo.Get(), c->next, c->IsNext(), !c->offer, !c->HasKey(nullptr));
  });
  return best == all.end() ? nullptr : *best;
}

bool HasUse(const char* key) {
  return std::ranges::any_of(InReach(), [&](const Control* control) { return control->HasKey(key); });
}

void MoveTo(Control* control) {
  Control::SetFocus(control);
  ringSince = submittedAt = -1;  // after SetFocus, which notes the time
  scrolling = true;
  for (const SceneObject* o = control ? control->object : nullptr; o; o = o->Parent())
    if (ScrollView* list = o->Get<ScrollView>()) list->Reveal(control->GetRect());
}

// A finger takes the focus away, and so does what covers it. Only a field to type in keeps it.
void DropFocus() {
  const bool touched = Input::PointerPressed();
  if (touched) covered = nullptr;
  if (focused && !focused->Active()) Control::SetFocus(nullptr);  // a window that opens again begins anew
  Control* now = Control::Focused();
  const bool reached = now && Shown(now);
  if (reached) scrolling = false;
  if (!now || now->TakesLetters() || (!touched && (reached || scrolling))) return;
  if (!touched) covered = now;
  Control::SetFocus(nullptr);
}

// A list in which nothing can have the focus, as that of past matches, is moved by the arrows themselves.
void Scroll(vec2 way) {
  constexpr float notches = 2;
  const std::vector<Control*> all = InReach();
  for (ScrollView* list : FindAll<ScrollView>()) {
    const Canvas* canvas = list->object->GetInParents<Canvas>();
    const auto inside = [&](const Control* control) { return Within(control->object, list->object); };
    if (canvas && list->interactable && list->vertical && std::ranges::none_of(all, inside) &&
        Within(BelowPointer(canvas->ToPixels(Middle(*list))), list->object))
      return list->OnWheel(way.y * notches);
  }
}

// An arrow leads on from the focus, or from where a window has covered it.
void Move(const ArrowKey& arrow) {
  Control* from = Control::Focused();
  if (!from && covered && covered->Active() && covered->Interactable() && Shown(covered.Get())) from = covered.Get();
  if (!from && !HasUse(arrow.key)) return MoveTo(First());
  if (!from || from->Arrow(arrow.way)) return;
  Control* to = Nearest(*from, arrow.way);
  if (!to && Control::Focused() && arrow.way.y != 0) return Scroll(arrow.way);
  if (to || !Control::Focused()) MoveTo(to ? to : from);
}

// Space also lets a car drift. While something on the screen has that use for it, also below a window, it presses
// nothing else.
bool HasOtherUse(const char* key) {
  return std::string_view(key) == "Space" && std::ranges::any_of(FindAll<Control>(), [&](const Control* control) {
           return control->HasKey(key) && !control->HasKey("Return");
         });
}

// Return presses what has the focus. Without one it presses what a guide points at, or the next thing to do, unless
// another button has that key.
void Confirm(const char* key) {
  if (Time::RealNow() < heededFrom || HasOtherUse(key)) return;
  Control* now = Control::Focused();
  if (!now) {
    now = First();
    if (!now || !(LedTo(now) || (now->IsNext() && !HasUse(key)))) return;
    Control::SetFocus(now);
  }
  if (scrolling || (now->TakesLetters() && std::string_view(key) == "Space") || now->ShowsRingFirst()) return;
  submittedIn = Time::frame;
  now->Submit();
}

const AtFrame keys(
    FramePhase::Input,
    [] {
      DropFocus();
      if (Input::Pressed("Tab") || Input::Pressed("Pad Back")) {
        const Control* now = Control::Focused();
        return MoveTo(now ? Following(*now) : First());
      }
      for (const ArrowKey& arrow : arrows)
        if (Input::Pressed(arrow.key)) return Move(arrow);
      for (const char* key : confirms)
        if (Input::Pressed(key)) return Confirm(key);
    },
    -50);  // after Input.cpp, which counts the presses of the frame

}  // namespace

Control* Control::Focused() {
  return focused && focused->Active() && focused->Interactable() ? focused.Get() : nullptr;
}

bool Control::AnyInReach() { return !InReach().empty(); }
bool Control::ConfirmPressed() { return std::ranges::any_of(confirms, Input::Pressed); }

void Control::SetFocus(Control* control) {
  if (focused == control) return;
  scrolling = false;
  ringSince = Time::RealNow();
  const Ref<Control> left = std::exchange(focused, Ref<Control>(control));
  if (left) left->OnFocused(false);
  if (control) control->OnFocused(true);
}

void Control::LookAnew() {
  SetFocus(nullptr);
  submitted = nullptr;
  ForgetClick();
}

void Control::InterruptsPlay() {
  constexpr double seenAfter = 1;  // seconds
  LookAnew();
  heededFrom = Time::RealNow() + seenAfter;
}

void Control::LoseFocus() {
  if (focused == this) SetFocus(nullptr);
}

void Control::LeadTo(SceneObject* part) {
  if (ledTo == part) return;
  ledTo = part;
  if (part) SetFocus(nullptr);
}

// Who presses twice means what he saw, not what has come since: DRIVE, where a window has closed.
bool Control::ShowsRingFirst() {
  constexpr double seenAfter = 0.25;  // seconds
  const double now = Time::RealNow();
  const bool another = submitted != this && now < submittedAt + doublePress;
  if (costs || another) SetFocus(this);
  if (another) return true;
  if (costs && now < ringSince + seenAfter) {
    ringSince = now;  // who presses on and on, and sees nothing, pays nothing
    return true;
  }
  submitted = this;
  submittedAt = now;
  return false;
}

// The control that Return has pressed may be destroyed by now; the same press must not reach the screen below.
bool Control::FocusTakes(const std::string& key) {
  const bool confirm = Contains(confirms, key);
  if (confirm && submittedIn == Time::frame) return true;
  const Control* now = Focused();
  if (!now) return false;
  if (now->TakesLetters() && key != "Escape" && !key.starts_with("Pad ")) return true;
  return confirm || std::ranges::find(arrows, key, &ArrowKey::key) != std::end(arrows);
}

bool Control::Interactable() const {
  if (!interactable || !Enabled()) return false;
  for (const SceneObject* o = object; o; o = o->Parent())
    if (const Group* group = o->Get<Group>(); group && group->Enabled() && !group->interactable) return false;
  return true;
}

bool Control::Reachable() const {
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas || Mask::Hide(*object, Middle(*this))) return false;  // most rows of a long list need no search
  return Within(BelowPointer(canvas->ToPixels(Middle(*this))), object);
}

void Control::DrawFocus(const Brush& brush, vec2 low, vec2 high, float radius) const {
  constexpr float away = 7, thick = 3, edge = 2;  // the dark edges keep it visible on something bright
  if (Focused() != this) return;
  brush.Frame(low - away - edge, high + away + edge, radius + away + edge, Colour::Hex(Theme::shadowColour, 0.85f),
              thick + 2 * edge);
  brush.Frame(low - away, high + away, radius + away, Colour{}, thick);
}

}  // namespace engine
