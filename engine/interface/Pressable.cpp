#include "engine/interface/Pressable.h"

#include "engine/platform/Input.h"

namespace engine {

REGISTER(Pressable)

namespace {

Colour Lighter(Colour c, float by) {
  const Colour white{1, 1, 1, std::min(1.f, c.a + by)};
  return Lerp(c, white, by);
}

// The next thing to do draws attention when the player seems to wait.
float Breath(const std::string& look) {
  constexpr float patience = 3, period = 2.4f;  // seconds
  const float waited = look == "next" ? Input::Idle() - patience : 0;
  return waited > 0 ? 1 + 0.015f * (1 - std::cos(2 * pi * waited / period)) : 1;
}

// Measures of a face by its height: the first row that it reaches. LabelFits() in ScreenFaults.cpp counts with the
// narrowest sides.
struct Measures {
  float height, side, gap;
};
constexpr Measures measures[] = {{100, 32, 18}, {72, 28, 14}, {0, 12, 12}};

}  // namespace

Pressable::State Pressable::Now() const {
  if (!Interactable()) return State::Off;
  if (keyHeld || (pressed && over)) return State::Pressed;
  return over ? State::Over : State::Normal;
}

void Pressable::OnUpdate() {
  // The player may still hold a key, such as nitro over the finish line, when a menu opens: it waits for a new press.
  const bool fresh = focusable && !keyHeld;
  const auto held = [&](const std::string& key) {
    return (fresh ? Input::Pressed(key) : Input::Held(key)) && !FocusTakes(key);
  };
  const bool key = !keys.empty() && interactable && std::any_of(keys.begin(), keys.end(), held) &&
                   (keyHeld || (Interactable() && Reachable()));
  const bool letGo = std::exchange(keyHeld, key) && !key;
  // A window may have opened above it since it went down.
  if (letGo && interactable && Reachable()) {
    const bool habit = HasKey("Return");  // any other key belongs to this button alone
    if (!habit || !ShowsRingFirst()) Press();
  }
  const State state = Now();
  if (std::exchange(shown, state) != state) ShowState(state, false);
  const bool pushed = state == State::Pressed;
  constexpr float goesDown = 0.08f, comesUp = 0.16f, lightsUp = 0.16f;  // seconds
  down = MoveTowards(down, pushed, Time::unscaledDelta / (pushed ? goesDown : comesUp));
  light = MoveTowards(light, state == State::Over, Time::unscaledDelta / lightsUp);
}

void Pressable::Draw(const Brush& outer) {
  Brush brush = outer;
  vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const vec2 middle = (low + high) * 0.5f;
  // On its way back it swings over its size, with these numbers by a tenth of its way.
  const float swing = shown == State::Pressed ? down : down * down * (2.7f * down - 1.7f);
  const float scale = Lerp(1, PressedScale(), swing) * Breath(look);
  brush.toPixels = glm::translate(brush.toPixels, vec3(middle * (1 - scale), 0));
  brush.toPixels = glm::scale(brush.toPixels, vec3(scale, scale, 1));

  const ButtonLook& own = ButtonLook::Named(look);
  const ButtonLook& whileOn = chosen ? ButtonLook::Named(own.chosen) : own;
  const ButtonLook& l = interactable ? whileOn : ButtonLook::Named(own.off);
  if (l.shadowAlpha > 0)
    brush.Shadow(low - vec2(0, l.shadow), high - vec2(0, l.shadow), radius, l.blur,
                 Colour::Hex(Theme::shadowColour, l.shadowAlpha * (1 - down)));
  const bool lip = l.lip.a > 0;
  if (lip) {  // the face lies on a lip and moves down onto it
    constexpr float lipHeight = 5, way = 3;
    brush.Box(low, high, radius, l.lip);
    low.y += lipHeight - way * down;
    high.y -= way * down;
  }
  const bool held = l.held && IsPressed();
  brush.Box(low, high, radius, Lighter(held ? *l.held : l.bottom, 0.08f * light),
            Lighter(held ? *l.held : l.top, 0.08f * light));
  if (l.border.a > 0) brush.Frame(low, high, radius, l.border, l.borderWidth);
  DrawFocus(brush, low, high, radius);
  DrawFace(brush, low, high, l.text, lip);
}

void Pressable::DrawFace(const Brush& brush, vec2 low, vec2 high, Colour ink, bool onLip) {
  const float height = high.y - low.y, middle = (low.y + high.y) / 2;
  const Measures& m = *std::find_if(std::begin(measures), std::end(measures),
                                    [&](const Measures& one) { return height >= one.height; });
  const uint32_t code = icon.empty() ? 0 : Theme::Icon(icon);
  const float gap = code && !label.empty() ? m.gap : 0, sign = code ? iconSize + gap : 0;

  // A price must not outshine its button. Its lines are aligned at the right.
  beside.Set(aside, {.style = style == "big" ? "D5" : style, .alignX = AlignX::Right}, {0, height});
  const float inset = onLip ? 14 : 0;
  const float other = aside.empty() ? 0 : beside.Size().x + 2 * inset, apart = other > 0 && !label.empty() ? 20 : 0;
  const float room = high.x - low.x - 2 * m.side - sign - other - apart;
  // LabelFits() in ScreenFaults.cpp lets words shrink as far.
  text.Set(label, {.style = style, .rich = false, .smallest = 20}, {std::max(room, 1.f), height});
  const float words = label.empty() ? 0 : text.Size().x;
  const float free = room - words;

  float x = low.x + m.side + free * ShareBefore(align);
  if (code) brush.Letter({x, middle - iconSize / 2}, "icons", code, iconSize, ink);
  text.Draw(brush, {x + sign, low.y}, ink, ink);
  if (other <= 0) return;
  x = align == AlignX::Left ? high.x - m.side - other : x + sign + words + apart;
  const float half = std::max(30.f, std::min(beside.Size().y / 2 + 8, height / 2 - 8));
  if (onLip) brush.Box({x, middle - half}, {x + other, middle + half}, 12, ink.WithAlpha(0.88f));
  beside.Draw(brush, {x + other - inset, low.y}, onLip ? Colour{} : ink, onLip ? Colour{} : ink);
}

}  // namespace engine
