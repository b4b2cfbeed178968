#include "game/driving/tutorial/InputBlock.h"

#include "engine/base/Format.h"
#include "game/driving/progression/crates/CrateOpeningPopup.h"
#include "game/driving/progression/crates/CratesButton.h"
#include "game/driving/progression/crates/CratesPopup.h"
#include "game/shared/ui/GenericPopupImagePanel.h"

namespace {

bool PathHasAny(const SceneObject& object, std::initializer_list<std::string_view> words) {
  return ContainsAny(LowerCase(object.Path()), words);
}

template <class T>
bool IsBelow(const SceneObject& object) {
  return object.GetInParents<T>(Inactive::Include);
}
template <class T>
bool Holds(const SceneObject& object) {
  return object.GetInChildren<T>(Inactive::Include);
}

// Sets `member` to false in all objects of this type, and puts the old values into `kept`.
template <class T, class Owner, class Spared>
void DisableAll(std::vector<std::pair<Ref<T>, bool>>& kept, bool Owner::* member, Spared isExempt) {
  for (T* part : FindAll<T>(Inactive::Include)) {
    if (isExempt(*part)) continue;
    kept.emplace_back(part, part->*member);
    part->*member = false;
  }
}

template <class T, class Owner>
void RestoreAll(std::vector<std::pair<Ref<T>, bool>>& kept, bool Owner::* member) {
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
         IsBelow<QvDialogMono>(object);  // popups that the crates open, such as "You are missing 10 Gold Keys"
}

void InputBlock::BlockAllUIExceptCrates() {
  if (active) return;  // otherwise the disabled state would be stored as the original one
  active = true;
  DisableAll(_originalButtonStates, &Button::interactable, [](const Button& b) { return IsCratesRelated(b); });
  DisableAll(_originalCanvasGroupStates, &Group::blocksPointer, [](const Group& g) { return IsCratesRelated(g); });
  const auto none = [](const ScrollView&) { return false; };  // no list scrolls, not even that of the crates
  DisableAll(_originalScrollRectStates, &ScrollView::interactable, none);
}

void InputBlock::RestoreAllUIInputs() {
  active = false;
  RestoreAll(_originalButtonStates, &Button::interactable);
  RestoreAll(_originalCanvasGroupStates, &Group::blocksPointer);
  RestoreAll(_originalScrollRectStates, &ScrollView::interactable);
}
