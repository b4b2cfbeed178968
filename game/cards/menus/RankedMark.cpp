#include "game/cards/menus/RankedMark.h"

#include "engine/interface/Widget.h"

REGISTER(RankedMark)

void RankedMark::OnEnable() {
  shown.push_back(this);
  ShowAll();
}

void RankedMark::OnDisable() {
  std::erase(shown, this);
  ShowAll();
}

void RankedMark::ShowAll() {
  constexpr float paleAlpha = 0.65f;
  const auto first = std::ranges::min_element(shown, {}, &RankedMark::rank);
  for (RankedMark* mark : shown) {
    const bool standsOut = mark->rank == (*first)->rank;
    mark->object->GetOrAdd<Group>()->alpha = standsOut ? 1 : paleAlpha;
    mark->transform->SetScale(vec3(standsOut ? 1 : mark->paleSize));
  }
}
