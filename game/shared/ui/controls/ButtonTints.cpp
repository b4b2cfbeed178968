#include "game/shared/ui/controls/ButtonTints.h"

#include "engine/interface/Image.h"
#include "engine/motion/Tween.h"

REGISTER(ButtonClickClearSelection)
REGISTER(FadesWhenOff)
REGISTER(MultiImageButton)

void ButtonClickClearSelection::OnUpdate() {
  Button* button = Get<Button>();
  if (!button) return;
  const Pressable::State state = button->CurrentState();
  button->chosen = state == Pressable::State::Over || state == Pressable::State::Pressed;
}

void FadesWhenOff::OnUpdate() {
  constexpr float disabledAlpha = 0.4f;
  const Button* button = Get<Button>();
  Group* group = Get<Group>();
  if (button && group) group->alpha = button->interactable ? 1 : disabledAlpha;
}

void EnableButton(Button& button, bool interactable) {
  button.interactable = interactable;
  const Colour ink = button.ShownLook().text;
  for (Text* text : button.object->AllInChildren<Text>(Inactive::Include))
    text->colour = ink.WithAlpha(Colour(text->colour).a);
}

void MultiImageButton::ShowState(State state, bool instant) {
  const std::map<State, Colour> colours = {{State::Normal, normalColor},
                                           {State::Over, highlightedColor},
                                           {State::Pressed, pressedColor},
                                           {State::Off, disabledColor}};
  const Colour to = chosen && state == State::Normal ? Colour{1, 1, 1, 1} : colours.at(state);
  const auto fade = [&](auto* graphic) {
    const Colour from = graphic->colour;
    Tween::Of(graphic)
        .Append(instant ? 0 : fadeDuration, Ease::Linear,
                [graphic, from, to](float t) { graphic->colour = Lerp(from, to, t); })
        .Unscaled();
  };
  for (Image* image : object->AllInChildren<Image>()) fade(image);
  for (Text* text : object->AllInChildren<Text>()) fade(text);
}
