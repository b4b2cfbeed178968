#include "game/shared/ui/GenericPopupImagePanel.h"

REGISTER(GenericPopupImagePanel)

SceneObject* GenericPopupImagePanel::Shown() const {
  const int number = int(imagetype);
  return number >= 0 && size_t(number) < images.size() ? images[size_t(number)].Get() : nullptr;
}

void GenericPopupImagePanel::SetActive(bool isActive, Imagetype type) {
  if (isActive) imagetype = type;
  object->SetActive(isActive);
  if (SceneObject* picture = isActive ? Shown() : nullptr) picture->SetActive(true);
}

void GenericPopupImagePanel::Reset() {
  if (SceneObject* picture = Shown()) picture->SetActive(false);
  imagetype = Imagetype::None;
}
