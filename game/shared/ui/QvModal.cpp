#include "game/shared/ui/QvModal.h"

#include "engine/platform/Input.h"
#include "game/shared/ui/Fader.h"

REGISTER(QvModal)
REGISTER(ProcessingTransactionPopup)

bool QvModal::ModalOpen() {
  return std::any_of(OpenModals.begin(), OpenModals.end(), [](const Ref<QvModal>& modal) { return bool(modal); });
}

QvModal* QvModal::Top() { return OpenModals.empty() ? nullptr : OpenModals.back().Get(); }

void QvModal::AddToOpenModals() {
  if (!Contains(OpenModals, Ref<QvModal>(this))) OpenModals.push_back(this);
}

// Also called while the modal is being destroyed, when references to it are already null.
void QvModal::RemoveFromOpenModals() {
  const Ref<QvModal> self = this;
  const size_t removed =
      std::erase_if(OpenModals, [&](const Ref<QvModal>& modal) { return !modal || modal.SameHandle(self); });
  if (removed > 0) lastClosedTime = float(Time::now);
}

bool QvModal::IsTopModal() const { return !OpenModals.empty() && OpenModals.back() == this; }

bool QvModal::BackSeen() { return Input::BackPressed() && !covered && !Fader::Covering(); }

bool QvModal::ClosePress() const { return IsTopModal() && BackSeen(); }
