#include "game/ui/PopupMessage.h"

REGISTER(PopupMessage)
void PopupMessage::SetYesNoButton(const std::string&, const std::string&, Action<>, const std::string&, Action<>,
                                  Imagetype) {
  NotBuilt("PopupMessage::SetYesNoButton");
}
void PopupMessage::SetCustomYesNoButton(const std::string&, const std::string&, Action<>, const std::string&, Action<>,
                                        const std::string&, Action<>, Imagetype) {
  NotBuilt("PopupMessage::SetCustomYesNoButton");
}
void PopupMessage::SetOkButton(const std::string&, const std::string&, bool, Action<>) {
  NotBuilt("PopupMessage::SetOkButton");
}
void PopupMessage::ShowPopup(const GenericPopupData&) { NotBuilt("PopupMessage::ShowPopup"); }
void PopupMessage::OpenImagePopup(const GenericPopupData&) { NotBuilt("PopupMessage::OpenImagePopup"); }
void PopupMessage::Reset() { NotBuilt("PopupMessage::Reset"); }
