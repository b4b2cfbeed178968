#include "services/AdCard.h"

#include "engine/interface/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/scene/Template.h"

REGISTER(services::AdSlides)
REGISTER(services::AdLayer)
REGISTER(services::AdCard)

namespace services {

using namespace engine;

void AdSlides::OnEnable() {
  static size_t nextStart = 0;
  if (!slides.empty()) position = slideSeconds * float(nextStart++ % slides.size());
  Show();
}

void AdSlides::OnUpdate() {
  position += Time::unscaledDelta;
  Show();
}

// Each slide fades in over the previous one.
void AdSlides::Show() const {
  constexpr float fadeSeconds = 0.5f;
  const vec2 screen = static_cast<Rect&>(*transform).Extent();
  for (const Ref<Rect>& picture : pictures) {
    const vec2 scale = screen / picture->Size();
    picture->SetScale(vec3(std::max(scale.x, scale.y)));
  }
  for (size_t i = 0; i < slides.size(); ++i) {
    const float slideTime = position - float(i) * slideSeconds;
    const bool last = i + 1 == slides.size();
    slides[i]->object->SetActive(slideTime >= 0 && (last || slideTime < slideSeconds + fadeSeconds));
    slides[i]->alpha = i == 0 ? 1 : Clamp01(slideTime / fadeSeconds);
    if (i < bars.size()) bars[i]->amount = Clamp01(slideTime / slideSeconds);
  }
}

void AdLayer::OnEnable() {
  image = Get<Image>();
  image->picture = Texture::Load(picture);
}
void AdLayer::OnDisable() {
  if (image) image->picture = nullptr;  // null if it was destroyed with the card
}

void AdLayer::OnUpdate() {
  Rect& rect = static_cast<Rect&>(*transform);
  rect.SetAt(rect.At() + drift * Time::unscaledDelta);
  if (growth != 0) rect.SetScale(rect.Scale() * (1 + growth * Time::unscaledDelta));
  if (spin != 0) rect.SetAngles({0, 0, rect.Angles().z - spin * Time::unscaledDelta});
}

bool AdCard::Show(AdKind kind, Action<> rewarded, Action<> closed) {
  const SceneObject* original = Template::Load("ads/card");
  if (!original) return false;
  SceneObject* shown = CopyObject(original);
  shown->KeepAcrossScenes();
  AdCard& card = *shown->Get<AdCard>();
  card.hasReward = kind == AdKind::Rewarded;
  if (!card.hasReward) card.endAfter = card.rewardAfter;
  card.rewarded = std::move(rewarded);
  card.closed = std::move(closed);
  card.closeButton->onClick.Add(&card, &AdCard::Close);
  return true;
}

void AdCard::OnUpdate() {
  watched += Time::unscaledDelta;
  closeButton->object->SetActive(watched >= closeAfter);
  const bool hasEarnedReward = hasReward && watched >= rewardAfter;
  rewardWaits->SetActive(hasReward && !hasEarnedReward);
  rewardComes->SetActive(hasEarnedReward);
  secondsLeft->SetWords(std::to_string(int(std::ceil(std::max(0.f, rewardAfter - watched)))));
  if (hasEarnedReward) std::exchange(rewarded, {})();  // empty after the first call, and then does nothing
  const bool back = Input::BackPressed();
  if (back) Input::ConsumeBack();  // the press ends the advertisement at any time, and closes nothing else
  if (back || watched >= endAfter) Close();
}

void AdCard::Close() {
  if (!Alive()) return;
  Destroy(object);
  std::exchange(closed, {})();
}

}  // namespace services
