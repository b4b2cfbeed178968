#include "game/cards/windows/layout/QvGridLayoutGroup.h"

REGISTER(QvGridLayoutGroup)

void QvGridLayoutGroup::Arrange() {
  StackLayout::Arrange();
  std::vector<Rect*> children;
  for (const SceneObject* child : object->Children())
    if (child->Active()) children.push_back(Rect::Of(child));
  if (!applyOddOffset || children.size() % 2 == 0) return;
  const vec2 half = (cell + gap) * 0.5f * (downFirst ? vec2(1, 0) : vec2(0, 1));
  for (size_t i = 1; i < children.size(); i += 2) children[i]->SetAt(children[i]->At() + half);
}
