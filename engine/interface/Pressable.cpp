#include "engine/interface/Pressable.h"

#include "engine/platform/Input.h"

namespace engine {

REGISTER(Pressable)

namespace {

Colour Lighter(Colour c, float by) {
  const Colour white{1, 1, 1, std::min(1.f, c.a + by)};
  return Lerp(c, white, by);
}

// The next thing to do pulses when the player seems to hesitate.
float IdlePulse(const std::string& look) {
  constexpr float patience = 3, period = 2.4f;  // seconds
  const float waited = look == "next" ? Input::Idle() - patience : 0;
  return waited > 0 ? 1 + 0.015f * (1 - std::cos(2 * pi * waited / period)) : 1;
}

// The padding of a button and the gap beside its icon. The first row whose height it reaches applies.
struct Measures {
  float height, padding, gap;
};
constexpr Measures measures[] = {{100, 32, 18}, {72, 28, 14}, {0, Pressable::minPadding, 12}};

}  // namespace

Pressable::State Pressable::CurrentState() const {
  if (!Interactable()) return State::Off;
  if (keyHeld || (pressed && over)) return State::Pressed;
  return over ? State::Over : State::Normal;
}

// A key that is still held when a menu opens, such as nitro at the finish line, only counts once it is pressed again.
// Buttons that can't get the focus, such as driving controls, react to it at once. A covered button stays held.
bool Pressable::HeldByKey() const {
  const auto isDown = focusable && !keyHeld ? Input::Pressed : Input::Held;
  const auto counts = [&](const std::string& key) { return isDown(key) && !FocusHandlesKey(key); };
  return interactable && std::ranges::any_of(keys, counts) && (keyHeld || (Interactable() && Reachable()));
}

void Pressable::OnUpdate() {
  const bool wasHeld = keyHeld;
  keyHeld = HeldByKey();
  // On a slow computer, a key can be released and pressed again within a frame.
  const bool released = wasHeld && (!keyHeld || std::ranges::any_of(keys, Input::Pressed));
  // A window may have opened above the button since the key was pressed.
  if (released && interactable && Reachable()) {
    const bool sharedKey = HasKey("Return");  // other keys are shortcuts of this button alone
    if (!sharedKey || !RejectPress()) Press();
  }
  const State state = CurrentState(), previous = shown;
  shown = state;
  if (state != previous) ShowState(state, false);
  const bool pushed = state == State::Pressed;
  constexpr float pressTime = 0.08f, releaseTime = 0.16f, hoverTime = 0.16f;  // seconds
  down = MoveTowards(down, pushed, Time::unscaledDelta / (pushed ? pressTime : releaseTime));
  light = MoveTowards(light, state == State::Over, Time::unscaledDelta / hoverTime);
}

const ButtonLook& Pressable::ShownLook() const {
  const ButtonLook& normal = ButtonLook::Named(look);
  if (!interactable) return ButtonLook::Named(normal.off);
  return chosen ? ButtonLook::Named(normal.chosen) : normal;
}

void Pressable::Draw(const Brush& outer) {
  Brush brush = outer;
  vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const vec2 middle = (low + high) * 0.5f;
  // On release it overshoots its normal size, with these numbers by a tenth of the way.
  const float swing = shown == State::Pressed ? down : down * down * (2.7f * down - 1.7f);
  const float scale = Lerp(1, PressedScale(), swing) * (shown == State::Off ? 1 : IdlePulse(look));
  brush.toPixels = glm::translate(brush.toPixels, vec3(middle * (1 - scale), 0));
  brush.toPixels = glm::scale(brush.toPixels, vec3(scale, scale, 1));

  const ButtonLook& shownLook = ShownLook();
  if (shownLook.shadowAlpha > 0)
    brush.Shadow(low - vec2(0, shownLook.shadow), high - vec2(0, shownLook.shadow), radius, shownLook.blur,
                 Colour::Hex(Theme::shadowColour, shownLook.shadowAlpha * (1 - down)));
  const bool lip = shownLook.lip.a > 0;
  if (lip) {  // the face is raised above a lip, and moves down when pressed
    constexpr float lipHeight = 5, travel = 3;
    brush.Box(low, high, radius, shownLook.lip);
    low.y += lipHeight - travel * down;
    high.y -= travel * down;
  }
  const bool held = shownLook.held && IsPressed();
  brush.Box(low, high, radius, Lighter(held ? *shownLook.held : shownLook.bottom, 0.08f * light),
            Lighter(held ? *shownLook.held : shownLook.top, 0.08f * light));
  if (shownLook.border.a > 0) brush.Frame(low, high, radius, shownLook.border, shownLook.borderWidth);
  DrawFocus(brush, low, high, radius);
  DrawFace(brush, low, high, shownLook.text, lip);
}

void Pressable::DrawFace(const Brush& brush, vec2 low, vec2 high, Colour ink, bool hasLip) {
  const float height = high.y - low.y, middle = (low.y + high.y) / 2;
  const Measures& m = *std::find_if(std::begin(measures), std::end(measures),
                                    [&](const Measures& one) { return height >= one.height; });
  const uint32_t code = icon.empty() ? 0 : Theme::Icon(icon);
  const float gap = code && !label.empty() ? m.gap : 0, iconSpace = code ? iconSize + gap : 0;

  // A price must not dominate its button, so it never has the style "big". Its lines are right-aligned.
  asideText.Set(aside, {.style = style == "big" ? "D5" : style, .alignX = AlignX::Right}, {0, height});
  const float inset = hasLip ? 14 : 0;
  const float asideWidth = aside.empty() ? 0 : asideText.Size().x + 2 * inset,
              asideGap = asideWidth > 0 && !label.empty() ? 20 : 0;
  const float room = high.x - low.x - 2 * m.padding - iconSpace - asideWidth - asideGap;
  text.Set(label, {.style = style, .rich = false, .smallest = smallestLabel}, {std::max(room, 1.f), height});
  const float labelWidth = label.empty() ? 0 : text.Size().x;
  const float freeSpace = room - labelWidth;

  float x = low.x + m.padding + freeSpace * FractionBefore(align);
  if (code) brush.Letter({x, middle - iconSize / 2}, "icons", code, iconSize, ink);
  text.Draw(brush, {x + iconSpace, low.y}, ink, ink);
  if (asideWidth <= 0) return;
  x = align == AlignX::Left ? high.x - m.padding - asideWidth : x + iconSpace + labelWidth + asideGap;
  const float halfHeight = std::max(30.f, std::min(asideText.Size().y / 2 + 8, height / 2 - 8));
  // On a button with a lip, `aside` is shown on a plate in the colour of the label.
  if (hasLip) brush.Box({x, middle - halfHeight}, {x + asideWidth, middle + halfHeight}, 12, ink.WithAlpha(0.88f));
  asideText.Draw(brush, {x + asideWidth - inset, low.y}, hasLip ? Colour{} : ink, hasLip ? Colour{} : ink);
}

}  // namespace engine
