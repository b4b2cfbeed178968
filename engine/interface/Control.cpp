#include "engine/interface/Control.h"

#include "engine/platform/Input.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(Control)

namespace {

Ref<Control> focused;

struct Direction {
  const char* keys[2];
  vec2 way;
};
constexpr Direction directions[] = {{{"Left", "Pad Left"}, {-1, 0}},
                                    {{"Right", "Pad Right"}, {1, 0}},
                                    {{"Up", "Pad Up"}, {0, 1}},
                                    {{"Down", "Pad Down"}, {0, -1}}};
constexpr const char* submits[] = {"Return", "Space", "Pad A"};

vec2 Middle(const Control& control) {
  const Rect& rect = control.GetRect();
  return vec2(rect.ToWorld(vec3(rect.Low() + rect.Extent() * 0.5f, 0)));
}

std::vector<Control*> InReach() {
  std::vector<Control*> all = FindAll<Control>();
  std::erase_if(all, [](const Control* c) { return !c->focusable || !c->Interactable() || !c->Reachable(); });
  return all;
}

// The nearest one that way; what lies beside the way counts as further.
Control* Next(vec2 from, vec2 way) {
  Control* best = nullptr;
  float nearest = INFINITY;
  for (Control* control : InReach()) {
    const vec2 to = Middle(*control) - from;
    const float ahead = glm::dot(to, way), distance = ahead + 2 * std::abs(to.x * way.y - to.y * way.x);
    if (ahead > 1 && distance < nearest) best = control, nearest = distance;
  }
  return best;
}

// The one after it as one reads, from the last to the first again.
Control* Following(const Control* control) {
  std::vector<Control*> all = InReach();
  constexpr float row = 48;
  const auto place = [](const Control* c) { return std::pair(-std::round(Middle(*c).y / row), Middle(*c).x); };
  std::sort(all.begin(), all.end(), [&](const Control* a, const Control* b) { return place(a) < place(b); });
  if (all.empty()) return nullptr;
  const auto at = std::find(all.begin(), all.end(), control);
  return at == all.end() || at + 1 == all.end() ? all.front() : at[1];
}

const AtFrame keys(
    FramePhase::Input,
    [] {
      Control* now = Control::Focused();
      if (Input::PointerPressed() && now && !now->TakesLetters()) Control::SetFocus(now = nullptr);
      if (Input::Pressed("Tab") || Input::Pressed("Pad Back")) return Control::SetFocus(Following(now));
      if (!now) {  // left and right may have a use of their own
        if (Input::Pressed("Up") || Input::Pressed("Down") || Input::Pressed("Pad Up") || Input::Pressed("Pad Down"))
          Control::SetFocus(Following(nullptr));
        return;
      }
      for (const Direction& direction : directions)
        if (Input::Pressed(direction.keys[0]) || Input::Pressed(direction.keys[1])) {
          if (now->Arrow(direction.way)) return;
          if (Control* next = Next(Middle(*now), direction.way)) Control::SetFocus(next);
          return;
        }
      for (const char* key : submits)
        if (Input::Pressed(key) && !(now->TakesLetters() && std::string_view(key) == "Space")) return now->Submit();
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
  const Control* now = Focused();
  if (!now) return false;
  if (now->TakesLetters() && key != "Escape") return true;
  const auto same = [&](const char* other) { return key == other; };
  return std::any_of(std::begin(submits), std::end(submits), same) ||
         std::any_of(std::begin(directions), std::end(directions),
                     [&](const Direction& d) { return same(d.keys[0]) || same(d.keys[1]); });
}

bool Control::Interactable() const {
  if (!interactable || !Enabled()) return false;
  for (const SceneObject* o = object; o; o = o->Parent())
    if (const Group* group = o->Get<Group>(); group && group->Enabled() && !group->interactable) return false;
  return true;
}

bool Control::Reachable() const {
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas) return false;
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
