#include "game/cards/matches/streets/HandCard.h"

#include "game/shared/core/text/Say.h"

REGISTER(HandCard)

namespace {

constexpr float risesIn = 0.09f;                    // seconds
constexpr float hopsEvery = 1.8f, hopLasts = 0.3f;  // seconds
constexpr float hopHeightInHand = 12;               // canvas units

}  // namespace

void HandCard::SetSent(bool on) {
  next = !on;
  if (group) group->alpha = on ? sentAlpha : 1;
  if (on) LoseFocus();  // for the next one
}

void HandCard::ShowBeats(int count, int of) {
  if (!beats) return;
  SceneObject* plate = beats->object->Parent();
  plate->SetActive(of > 0 && !Sent());
  Tint& colour = plate->Get<Image>()->colour;
  colour = count == 0 ? beatsNone : beatsSome;
  if (count == of) colour = beatsAll;
  Write(beats, SayTagged("txtMatchBeats", "beats {0}/{1}", count, of));
}

void HandCard::Beckon(float seconds) {
  const float since = std::fmod(seconds, hopsEvery);
  hop = Sent() || since <= 0 || since >= hopLasts ? 0 : hopHeightInHand * std::sin(since / hopLasts * glm::pi<float>());
}

void HandCard::OnUpdate() {
  Button::OnUpdate();
  const bool looked = !Sent() && Interactable() && (wanted || over || Control::Focused() == this);
  const bool lit = looked || loved;
  risen = std::clamp(risen + (lit ? 1 : -1) * Time::unscaledDelta / risesIn, 0.f, 1.f);
  if (body) body->SetAt({body->At().x, rise * Eased(Ease::OutCubic, risen) + hop});
  ShowPart(ring, lit);
}
