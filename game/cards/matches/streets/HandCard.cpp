#include "game/cards/matches/streets/HandCard.h"

#include "game/shared/core/text/Say.h"

REGISTER(HandCard)

namespace {

constexpr float riseDuration = 0.09f;                    // seconds
constexpr float hopInterval = 1.8f, hopDuration = 0.3f;  // seconds
constexpr float hopHeightInHand = 12;                    // canvas units

}  // namespace

void HandCard::SetSent(bool on) {
  next = !on;
  if (group) group->alpha = on ? sentAlpha : 1;
  if (on) LoseFocus();  // so that the keys select another truck
}

void HandCard::ShowBeats(int count, int total) {
  if (!beats) return;
  SceneObject* plate = beats->object->Parent();
  plate->SetActive(total > 0 && !Sent());
  Tint& colour = plate->Get<Image>()->colour;
  colour = count == 0 ? beatsNone : beatsSome;
  if (count == total) colour = beatsAll;
  SetText(beats, SayTagged("txtMatchBeats", "beats {0}/{1}", count, total));
}

void HandCard::Hop(float seconds) {
  const float sinceLastHop = std::fmod(seconds, hopInterval);
  const bool hopping = !Sent() && sinceLastHop > 0 && sinceLastHop < hopDuration;
  hop = hopping ? hopHeightInHand * std::sin(sinceLastHop / hopDuration * glm::pi<float>()) : 0;
}

void HandCard::OnUpdate() {
  Button::OnUpdate();
  const bool selected = !Sent() && Interactable() && (queued || over || Control::Focused() == this);
  const bool highlighted = selected || favourite;
  risen = std::clamp(risen + (highlighted ? 1 : -1) * Time::unscaledDelta / riseDuration, 0.f, 1.f);
  if (body) body->SetAt({body->At().x, rise * Eased(Ease::OutCubic, risen) + hop});
  ShowPart(ring, highlighted);
}
