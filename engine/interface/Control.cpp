#include "engine/interface/Control.h"

#include "engine/interface/Canvas.h"
#include "engine/interface/LitControl.h"
#include "engine/interface/ScrollView.h"
#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(Control)

namespace {

Ref<Control> focused;

// The control that Return has pressed may be destroyed by now; the same press must not reach the screen below.
struct {
  std::string key;
  int64_t frame = -1;
} submitted;

struct Direction {
  const char* keys[3];
  vec2 way;
};
constexpr Direction directions[] = {{{"Left", "Pad Left", "Pad Stick Left"}, {-1, 0}},
                                    {{"Right", "Pad Right", "Pad Stick Right"}, {1, 0}},
                                    {{"Up", "Pad Up", "Pad Stick Up"}, {0, 1}},
                                    {{"Down", "Pad Down", "Pad Stick Down"}, {0, -1}}};
constexpr const char* submits[] = {"Return", "Space", "Pad A"};

vec2 Middle(const Control& control) {
  const Rect& rect = control.GetRect();
  return vec2(rect.ToWorld(vec3(rect.Low() + rect.Extent() * 0.5f, 0)));
}

bool OnScreen(const Control* control) {
  const Canvas* canvas = control->object->GetInParents<Canvas>();
  const Rect* screen = canvas ? Rect::Of(canvas->object) : nullptr;
  return !screen || screen->Contains(Middle(*control));
}

// Whether a list brings `other` into view when the focus moves that way; without a way only the innermost one.
bool ListBrings(const Control& now, const Control& other, std::optional<vec2> way) {
  for (const SceneObject* o = now.object; o; o = o->Parent()) {
    const ScrollView* list = o->Get<ScrollView>();
    if (!list) continue;
    const bool turns = !way || (way->x != 0 ? list->horizontal : list->vertical);
    for (const SceneObject* within = other.object; turns && within; within = within->Parent())
      if (within == o) return true;
    if (!way) return false;
  }
  return false;
}

// The controls that the focus can go to, from `now` if it is not null. Controls outside the screen are covered by no
// window, but count only when a list can scroll to them; so do rows that a list has scrolled away.
std::vector<Control*> InReach(const Control* now = nullptr, std::optional<vec2> way = {}) {
  std::vector<Control*> all = FindAll<Control>();
  std::erase_if(all, [&](const Control* c) {
    if (!c->focusable || !c->Interactable()) return true;
    const bool brought = now && ListBrings(*now, *c, way);
    if (brought && way && Mask::Hide(*c->object, Middle(*c))) return false;
    return (!brought && !OnScreen(c)) || !c->Reachable();
  });
  return all;
}

// The nearest one that way; what lies beside the way counts as further.
Control* Next(const Control& from, vec2 way) {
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

// The next control in reading order, from the last to the first again; without a control, the one in view that leads.
Control* Following(const Control* control) {
  std::vector<Control*> all = InReach(control);
  constexpr float row = 48;
  const auto place = [](const Control* c) { return std::pair(-std::round(Middle(*c).y / row), Middle(*c).x); };
  std::sort(all.begin(), all.end(), [&](const Control* a, const Control* b) { return place(a) < place(b); });
  if (all.empty()) return nullptr;
  if (!control) {
    const auto rank = [](const Control* c) { return std::tuple(OnScreen(c), LitControl::now == c, c->Leads()); };
    return *std::max_element(all.begin(), all.end(), [&](const auto* a, const auto* b) { return rank(a) < rank(b); });
  }
  const auto at = std::find(all.begin(), all.end(), control);
  return at == all.end() || at + 1 == all.end() ? all.front() : at[1];
}

bool HasUse(const char* key) {
  const std::vector<Control*> all = InReach();
  return std::any_of(all.begin(), all.end(), [&](const Control* control) { return control->HasKey(key); });
}

Ref<Control> coming;  // has the focus, and its list still scrolls to it

void MoveTo(Control* control) {
  Control::SetFocus(control);
  coming = control;
  for (const SceneObject* o = control ? control->object : nullptr; o; o = o->Parent())
    if (ScrollView* list = o->Get<ScrollView>()) list->Reveal(control->GetRect());
}

Ref<Control> covered;  // had the focus until a screen opened above it: keys go on from there once that has closed

const AtFrame keys(
    FramePhase::Input,
    [] {
      Control* now = Control::Focused();
      if (Input::PointerPressed()) covered = nullptr;
      if (Input::PointerPressed() && now && !now->TakesLetters()) Control::SetFocus(now = nullptr);
      if (Input::Pressed("Tab") || Input::Pressed("Pad Back")) return MoveTo(Following(now));
      const bool reached = now && now->Reachable();
      if (reached || now != coming) coming = nullptr;
      if (now && !now->TakesLetters() && !reached && !coming) {
        covered = now;
        Control::SetFocus(now = nullptr);
      }
      for (const Direction& direction : directions)
        for (const char* key : direction.keys) {
          if (!Input::Pressed(key)) continue;
          if (!now && covered && covered->Active() && covered->Interactable() && covered->Reachable())
            now = covered.Get();
          if (!now && !HasUse(key)) MoveTo(Following(nullptr));
          if (!now || now->Arrow(direction.way)) return;
          Control* next = Next(*now, direction.way);
          if (next || !Control::Focused()) MoveTo(next ? next : now);
          return;
        }
      if (coming) return;
      for (const char* key : submits) {
        if (!Input::Pressed(key)) continue;
        if (!now) {  // the next thing to do answers, unless another button has that key
          Control* next = HasUse(key) ? nullptr : Following(nullptr);
          if (!next || !(next == LitControl::now.Get() || next->IsNext())) return;
          Control::SetFocus(now = next);
          if (next->Costs()) return;  // first the ring shows what would be paid for
        }
        if (now->TakesLetters() && std::string_view(key) == "Space") continue;
        submitted = {key, Time::frame};
        return now->Submit();
      }
    },
    -50);

}  // namespace

Control* Control::Focused() {
  return focused && focused->Active() && focused->Interactable() ? focused.Get() : nullptr;
}

void Control::SetFocus(Control* control) {
  if (focused == control) return;
  const Ref<Control> left = std::exchange(focused, Ref<Control>(control));
  if (left) left->OnFocused(false);
  if (control) control->OnFocused(true);
}

void Control::LoseFocus() {
  if (focused == this) SetFocus(nullptr);
}

bool Control::FocusTakes(const std::string& key) {
  if (submitted.frame == Time::frame && submitted.key == key) return true;
  const Control* now = Focused();
  if (!now) return false;
  if (now->TakesLetters() && key != "Escape") return true;
  const auto same = [&](const char* other) { return key == other; };
  return std::any_of(std::begin(submits), std::end(submits), same) ||
         std::any_of(std::begin(directions), std::end(directions),
                     [&](const Direction& d) { return std::any_of(std::begin(d.keys), std::end(d.keys), same); });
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
  const SceneObject* found = BelowPointer(canvas->ToPixels(Middle(*this)));
  for (const SceneObject* o = found; o; o = o->Parent())
    if (o == object) return true;
  return false;
}

void Control::DrawFocus(const Brush& brush, vec2 low, vec2 high, float radius) const {
  constexpr float away = 7, thick = 3;
  if (Focused() == this) brush.Frame(low - away, high + away, radius + away, Colour{}, thick);
}

}  // namespace engine
