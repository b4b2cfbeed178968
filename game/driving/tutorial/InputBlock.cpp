#include "game/driving/tutorial/InputBlock.h"

#include "engine/base/Format.h"
#include "game/driving/progression/crates/CrateOpeningPopup.h"
#include "game/driving/progression/crates/CratesButton.h"
#include "game/driving/progression/crates/CratesPopup.h"
#include "game/shared/ui/GenericPopupImagePanel.h"

namespace {

bool PathHasAny(const SceneObject& object, std::initializer_list<std::string_view> words) {
  return HasAny(LowerCase(object.Path()), words);
}

template <class T>
bool IsBelow(const SceneObject& object) {
  return object.GetInParents<T>(Inactive::Include);
}
template <class T>
bool Holds(const SceneObject& object) {
  return object.GetInChildren<T>(Inactive::Include);
}

// Keeps what `member` of each was, and turns it off.
template <class T, class Owner, class Spared>
void TakeAway(std::vector<std::pair<Ref<T>, bool>>& kept, bool Owner::* member, Spared spared) {
  for (T* part : FindAll<T>(Inactive::Include)) {
    if (spared(*part)) continue;
    kept.emplace_back(part, part->*member);
    part->*member = false;
  }
}

template <class T, class Owner>
void GiveBack(std::vector<std::pair<Ref<T>, bool>>& kept, bool Owner::* member) {
  for (const auto& [part, was] : kept)
    if (part) part.Get()->*member = was;
  kept.clear();
}

}  // namespace

bool InputBlock::IsCratesRelated(const Button& button) {
  const SceneObject& object = *button.object;
  return PathHasAny(object, {"crate", "key", "open", "purchase", "buy", "popup", "message"}) ||
         IsBelow<CratesButton>(object) || IsBelow<CratesPopup>(object) || IsBelow<CrateOpeningPopup>(object) ||
         IsBelow<GenericPopupImagePanel>(object);
}

bool InputBlock::IsCratesRelated(const Group& group) {
  const SceneObject& object = *group.object;
  return PathHasAny(object, {"crate", "shop", "popup"}) || Holds<CratesButton>(object) || Holds<CratesPopup>(object) ||
         Holds<CrateOpeningPopup>(object) || Holds<GenericPopupImagePanel>(object) ||
         IsBelow<QvDialogMono>(object);  // the crates open it, as "You are missing 10 Gold Keys"
}

void InputBlock::BlockAllUIExceptCrates() {
  if (active) return;  // or what is disabled now would be stored as the original state
  active = true;
  TakeAway(_originalButtonStates, &Button::interactable, [](const Button& b) { return IsCratesRelated(b); });
  TakeAway(_originalCanvasGroupStates, &Group::blocksPointer, [](const Group& g) { return IsCratesRelated(g); });
  const auto none = [](const ScrollView&) { return false; };  // no list scrolls, those of crates included
  TakeAway(_originalScrollRectStates, &ScrollView::interactable, none);
}

void InputBlock::RestoreAllUIInputs() {
  active = false;
  GiveBack(_originalButtonStates, &Button::interactable);
  GiveBack(_originalCanvasGroupStates, &Group::blocksPointer);
  GiveBack(_originalScrollRectStates, &ScrollView::interactable);
}
