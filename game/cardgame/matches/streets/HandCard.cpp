/*
 * Lifts a card of the hand while it is looked at and fades it once it is sent.
 */
#include "game/cardgame/matches/streets/HandCard.h"

REGISTER(HandCard)

namespace {

constexpr float risesIn = 0.09f;  // seconds

}  // namespace

void HandCard::SetSent(bool on) {
  sent = on;
  if (group) group->alpha = on ? sentAlpha : 1;
}

void HandCard::OnUpdate() {
  Button::OnUpdate();
  const bool looked = !sent && Interactable() && (over || Control::Focused() == this);
  // A share from 0 to 1 that grows or shrinks with unscaled time, so a look that ends halfway
  // turns back from there. After 0.045 s it is 0.5, which the easing turns into 0.875 of the rise.
  risen = std::clamp(risen + (looked ? 1 : -1) * Time::unscaledDelta / risesIn, 0.f, 1.f);
  if (body) body->SetAt({body->At().x, rise * Eased(Ease::OutCubic, risen)});
  ShowPart(ring, looked);
}
