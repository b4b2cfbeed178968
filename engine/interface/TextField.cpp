#include "engine/interface/TextField.h"

#include "engine/base/Format.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Input.h"

namespace engine {

REGISTER(TextField)

namespace {

constexpr float margin = 24, corner = 18;  // units

// In UTF-8, all bytes of a character but the first begin with the bits 10.
bool ContinuesCharacter(char byte) { return (byte & 0xc0) == 0x80; }

size_t CharacterCount(std::string_view text) {
  return text.size() - size_t(std::ranges::count_if(text, ContinuesCharacter));
}

}  // namespace

void TextField::SetWords(const std::string& text) {
  words = text;
  caret = text.size();
  allSelected = false;
}

void TextField::EditAll() {
  SetFocus(this);
  caret = words.size();
  allSelected = !words.empty();
}

void TextField::Submit() {
  const bool answers = answer && answer->Active() && answer->Interactable();
  if (answers && !answer->Reachable()) return;  // the form is still opening
  SetFocus(nullptr);
  if (answers) answer->Submit();
}

size_t TextField::Step(size_t from, int way) const {
  const bool atEnd = way < 0 ? from == 0 : from >= words.size();
  if (atEnd) return from;
  do from += size_t(way);
  while (from > 0 && from < words.size() && ContinuesCharacter(words[from]));
  return from;
}

float TextField::WidthTo(size_t end) const {
  TextLayout before;
  before.Set(words.substr(0, end), {.style = style, .rich = false}, vec2(0));
  return before.Size().x;
}

float TextField::Hidden() const {
  return Focused() == this ? std::max(WidthTo(caret) + 2 * margin - GetRect().Extent().x, 0.f) : 0;
}

void TextField::Type(const std::string& text) {
  if (Focused() != this) return;
  std::string accepted;
  const size_t kept = allSelected ? 0 : CharacterCount(words);
  for (size_t at = 0; at < text.size();) {
    const size_t from = at;
    const uint32_t code = NextCode(text, at);
    const std::string letter = text.substr(from, at - from);
    const bool fits = code >= 32 && (only.empty() || only.find(letter) != std::string::npos) &&
                      kept + CharacterCount(accepted) < size_t(longest);
    if (fits) accepted += letter;
  }
  if (accepted.empty()) return;
  if (allSelected) SetWords("");
  words.insert(caret, accepted);
  caret += accepted.size();
  blink = 0;
  onChanged.Raise(words);
}

void TextField::Erase(bool before) {
  size_t from = before ? Step(caret, -1) : caret;
  size_t to = before ? caret : Step(caret, 1);
  if (allSelected) {
    from = 0;
    to = words.size();
  }
  allSelected = false;
  if (from == to) return;
  words.erase(from, to - from);
  caret = from;
  blink = 0;
  onChanged.Raise(words);
}

bool TextField::Arrow(vec2 way) {
  if (way.x == 0) return false;
  const bool wasAllSelected = std::exchange(allSelected, false);
  const size_t end = way.x < 0 ? 0 : words.size();
  const size_t to = wasAllSelected ? end : Step(caret, int(way.x));
  if (to == caret && !wasAllSelected) return false;  // at the end of the text, the arrow key moves the focus
  caret = to;
  blink = 0;
  return true;
}

void TextField::OnFocused(bool on) {
  if (on) return Input::typed.Add(this, &TextField::Type);
  Input::typed.Remove(this, &TextField::Type);
  allSelected = false;
  onDone.Raise(words);
}

void TextField::OnDisable() {
  over = false;
  LoseFocus();
}

void TextField::OnPointerDown(const PointerEvent& event) {
  if (!Interactable()) return;
  const float x = FromPixels(event.position).x - margin + Hidden();
  SetFocus(this);
  allSelected = false;
  caret = 0;  // moves past all letters whose middle is left of the pointer
  while (caret < words.size() && (WidthTo(caret) + WidthTo(Step(caret, 1))) / 2 < x) caret = Step(caret, 1);
}

void TextField::OnUpdate() {
  if (Focused() != this) return;
  blink += Time::unscaledDelta;
  const bool back = Input::Held("Backspace"), forward = Input::Held("Delete");
  if (Input::Pressed("Home") || Input::Pressed("End")) {
    caret = Input::Pressed("Home") ? 0 : words.size();
    allSelected = false;
  }
  if (Input::Pressed("V") && (Input::Held("Left Ctrl") || Input::Held("Right Ctrl"))) Type(Clipboard::Text());
  if (Input::PointerPressed() && !over) return SetFocus(nullptr);
  if (!back && !forward) return void(repeat = 0);
  // On a slow computer, a key can be released and pressed again within a frame.
  if (Input::Pressed("Backspace") || Input::Pressed("Delete")) repeat = 0;
  constexpr float repeatDelay = 0.4f;      // seconds before a held key repeats
  constexpr float repeatInterval = 0.05f;  // seconds between repeats
  const bool repeats = repeat > repeatDelay;
  if (repeats) repeat -= repeatInterval;
  if (repeats || repeat == 0) Erase(back);
  repeat += std::max(Time::unscaledDelta, 1e-4f);  // stays above 0 while the key is held
}

void TextField::Draw(const Brush& brush) {
  const vec2 low = GetRect().Low(), high = low + GetRect().Extent();
  const bool active = Focused() == this;
  brush.Box(low, high, corner, Theme::ColourNamed("well"));
  brush.Frame(low, high, corner, active ? Colour{} : Theme::ColourNamed("lineStrong"), active ? 3.f : 1.f);
  const vec2 room(high.x - low.x - 2 * margin, high.y - low.y);
  const Colour ink = words.empty() ? Theme::ColourNamed("faint") : Colour{};
  layout.Set(words.empty() ? hint : words, {.style = style, .rich = false, .ellipsis = !active}, room);
  const float begin = low.x + margin - Hidden();
  brush.Clip(low + vec2(margin / 2, 0), high - vec2(margin / 2, 0));
  const float middle = (low.y + high.y) / 2, half = TextStyle::Named(style).size * 0.55f;
  if (active && allSelected)
    brush.Box({begin - 4, middle - half - 4}, {begin + WidthTo(words.size()) + 4, middle + half + 4}, 6,
              Theme::ColourNamed("blue").WithAlpha(0.4f));
  layout.Draw(brush, {begin, low.y}, ink, ink);
  Brush::Unclip();
  if (!active || std::fmod(blink, 1.f) > 0.5f) return;
  const float x = begin + WidthTo(caret);
  brush.Box({x, middle - half}, {x + 2, middle + half}, 0, Colour{});
}

}  // namespace engine
