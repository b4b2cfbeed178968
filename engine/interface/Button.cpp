#include "engine/interface/Button.h"

#include "engine/interface/Atlas.h"
#include "engine/platform/Input.h"

namespace engine {

REGISTER(Button)
REGISTER(Toggle)
REGISTER(Slider)

namespace {

const ButtonLook& LookNamed(const std::string& name) {
  static const ButtonLook plain;
  const auto found = Theme::Get().buttons.find(name);
  return found == Theme::Get().buttons.end() ? plain : found->second;
}

}  // namespace

void Button::Press() {
  if (!interactable) return;
  const Ref<Button> self = this;
  click();
  if (self) onClick.Raise();
}

void Button::OnUpdate() {
  const bool key =
      interactable && std::any_of(keys.begin(), keys.end(), [](const std::string& k) { return Input::Held(k); });
  if (std::exchange(keyHeld, key) && !key) Press();
  down = MoveTowards(down, IsPressed() ? 1 : 0, Time::unscaledDelta / (IsPressed() ? 0.08f : 0.16f));
}

void Button::Draw(const Brush& outer) {
  Brush brush = outer;
  const float scale = 1 - 0.04f * down;
  brush.toPixels = glm::scale(brush.toPixels, vec3(scale, scale, 1));
  vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const ButtonLook& normal = LookNamed(look);
  const ButtonLook& l = !interactable ? LookNamed("off") : chosen ? LookNamed("chosen") : normal;
  if (l.shadowAlpha > 0 && down < 0.5f)
    brush.Shadow(low - vec2(0, l.shadow), high - vec2(0, l.shadow), radius, l.blur,
                 Colour::Hex(0x040810, l.shadowAlpha));
  if (l.lip.a > 0) {  // the face lies on a lip and moves down onto it
    brush.Box(low, high, radius, l.lip, l.lip);
    low.y += 5 - 3 * down, high.y -= 3 * down;
  }
  brush.Box(low, high, radius, l.held && IsPressed() ? *l.held : l.bottom, l.held && IsPressed() ? *l.held : l.top);
  if (l.border.a > 0) brush.Box(low, high, radius, l.border, l.border, l.borderWidth);

  const float height = high.y - low.y, side = height >= 100 ? 32 : height >= 80 ? 24 : 12;
  const TextStyle& type = Theme::Get().styles.count(style) ? Theme::Get().styles.at(style) : TextStyle();
  const uint32_t code = icon.empty() ? 0 : Theme::Icon(icon);
  const float gap = code && !label.empty() ? 14 : 0, room = high.x - low.x - 2 * side - (code ? iconSize + gap : 0);
  float letter = type.size, width = 0;
  std::u32string letters;
  for (size_t at = 0; at < label.size();) letters += char32_t(NextCode(label, at));
  const auto measure = [&] {
    width = 0;
    for (const char32_t c : letters) width += Atlas::Advance(type.face, c, letter) + 0.02f * letter;
  };
  for (measure(); width > room && letter > 20; measure()) letter *= 0.95f;
  float x = (low.x + high.x - width - (code ? iconSize + gap : 0)) / 2;
  const float middle = (low.y + high.y) / 2;
  if (code) {
    brush.Letter({x, middle - iconSize / 2}, "icons", code, iconSize, l.text, l.text);
    x += iconSize + gap;
  }
  const float base = middle - Atlas::Measure(type.face, letter).capitals / 2;
  for (const char32_t c : letters) {
    brush.Letter({x, base}, type.face, c, letter, l.text, l.text);
    x += Atlas::Advance(type.face, c, letter) + 0.02f * letter;
  }
}

void Toggle::Switch(bool value) {
  if (on == value) return;
  on = value;
  const Ref<Toggle> self = this;
  changed();
  if (self) onChanged.Raise(value);
}

void Toggle::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const float height = high.y - low.y, knob = height - 8;
  const Colour back = Lerp(Colour{1, 1, 1, 0.16f}, Theme::ColourNamed("done"), shown);
  brush.Box(low, high, height / 2, back, back);
  const vec2 at(Lerp(low.x + 4, high.x - 4 - knob, shown), low.y + 4);
  brush.Shadow(at - vec2(0, 3), at + knob - vec2(0, 3), knob / 2, 8, {0, 0, 0, 0.25f});
  brush.Box(at, at + knob, knob / 2, Colour{}, Colour{});
}

void Slider::Follow(const PointerEvent& event) {
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas) return;
  const float x = transform->FromWorld(vec3(canvas->FromPixels(event.position), 0)).x;
  const float before = value;
  SetValue(Lerp(least, most, Clamp01((x - GetRect().Low().x) / GetRect().Extent().x)));
  if (value != before) onChanged.Raise(value);
}

void Slider::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const float middle = (low.y + high.y) / 2, half = knob ? 6 : (high.y - low.y) / 2,
              at = Lerp(low.x, high.x, (value - least) / std::max(most - least, 1e-6f));
  const Colour track{1, 1, 1, 0.16f}, white;
  brush.Box({low.x, middle - half}, {high.x, middle + half}, half, track, track);
  brush.Box({low.x, middle - half}, {std::max(at, low.x + 2 * half), middle + half}, half, fill, fill);
  if (!knob) return;
  brush.Shadow({at - 24, middle - 28}, {at + 24, middle + 20}, 24, 10, {0, 0, 0, 0.3f});
  brush.Box({at - 24, middle - 24}, {at + 24, middle + 24}, 24, white, white);
}

}  // namespace engine
