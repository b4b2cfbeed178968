#include "game/shared/ui/NativeDialog.h"

#include "engine/platform/Clipboard.h"
#include "engine/platform/OpenAddress.h"
#include "game/shared/core/text/Say.h"

namespace {

// The address as the player should see it. For a mail link, that is only the recipient.
std::string Readable(const std::string& address) {
  constexpr std::string_view mail = "mailto:";
  return address.starts_with(mail) ? address.substr(mail.size(), address.find('?') - mail.size()) : address;
}

// If no app can open an address, shows it, so that the player can copy it.
const AtStartup offersToCopy(StartupPhase::BeforeFirstScene, [] {
  AddressNotOpened().Add([](const std::string& address) {
    const std::string shown = Readable(address);
    SystemDialog::Show(SayTagged("txtNotOpened", "NO APP CAN OPEN THIS"), shown, {SayTagged("txtOK", "OK"), {}},
                       {SayTagged("txtCopyAddress", "COPY"), [shown] { Clipboard::Copy(shown); }});
  });
});

}  // namespace

void ShowNativeDialog(DialogText title, DialogText message, DialogText button, Action<> action,
                      const std::string& argument) {
  SystemDialog::Show(SayTagged(title.tag, title.english), SayTagged(message.tag, message.english, argument),
                     {SayTagged(button.tag, button.english), std::move(action)});
}

void ShowCriticalError(DialogText message, const std::string& argument) {
  ShowNativeDialog({"Critical Error", "Critical Error"}, message, {"txtOK", "OK"}, [] { App::Quit(); }, argument);
}

void ShowDamaged(const std::string& file) {
  LogError("[Startup] The game cannot go on: {} is missing or damaged.", file);
  ShowCriticalError({"txtDamagedScene", "A game file is damaged: {0}. Please reinstall the game."}, file);
}
