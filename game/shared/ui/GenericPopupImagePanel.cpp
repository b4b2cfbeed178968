#include "game/shared/ui/GenericPopupImagePanel.h"

REGISTER(GenericPopupImagePanel)

SceneObject* GenericPopupImagePanel::CurrentImage() const {
  const int number = int(imagetype);
  return number >= 0 && size_t(number) < images.size() ? images[number].Get() : nullptr;
}

void GenericPopupImagePanel::SetActive(bool isActive, Imagetype type) {
  if (!isActive) return object->SetActive(false);
  imagetype = type;
  object->SetActive(true);
  if (SceneObject* picture = CurrentImage()) picture->SetActive(true);
}

void GenericPopupImagePanel::Reset() {
  if (SceneObject* picture = CurrentImage()) picture->SetActive(false);
  imagetype = Imagetype::None;
}
