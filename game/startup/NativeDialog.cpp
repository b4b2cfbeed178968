#include "game/startup/NativeDialog.h"

namespace {

std::string InPlayersLanguage(DialogText text) { return text.english; }

}  // namespace

void ShowNativeDialog(DialogText title, DialogText message, DialogText button, Action<> action,
                      const std::string& argument) {
  SystemDialog::Show(InPlayersLanguage(title), Format(InPlayersLanguage(message), argument),
                     {InPlayersLanguage(button), std::move(action)});
}
