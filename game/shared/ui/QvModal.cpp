#include "game/shared/ui/QvModal.h"

#include "game/cards/windows/MenuInputManager.h"  // up: a guide may hold the back key

REGISTER(QvModal)
REGISTER(ProcessingTransactionPopup)

bool QvModal::ModalOpen() {
  return std::any_of(OpenModals.begin(), OpenModals.end(), [](const Ref<QvModal>& modal) { return bool(modal); });
}

QvModal* QvModal::Top() { return OpenModals.empty() ? nullptr : OpenModals.back().Get(); }

void QvModal::AddToOpenModals() {
  if (std::find(OpenModals.begin(), OpenModals.end(), Ref<QvModal>(this)) == OpenModals.end())
    OpenModals.push_back(this);
}

// Also runs while the modal is being destroyed, when references to it already test false.
void QvModal::RemoveFromOpenModals() {
  const Ref<QvModal> self = this;
  const size_t removed =
      std::erase_if(OpenModals, [&](const Ref<QvModal>& modal) { return !modal || modal.SameHandle(self); });
  if (removed > 0) lastClosedTime = float(Time::now);
}

bool QvModal::IsTopModal() const { return !OpenModals.empty() && OpenModals.back() == this; }

bool QvModal::ClosePress() const { return IsTopModal() && MenuInputManager::BackPress(); }
