#include "game/startup/NativeDialog.h"

#include "game/core/text/LocalizationManager.h"

namespace {

std::string InPlayersLanguage(DialogText text) { return LocalizationManager::Translate(text.tag, text.english); }

}  // namespace

void ShowNativeDialog(DialogText title, DialogText message, DialogText button, Action<> action,
                      const std::string& argument) {
  SystemDialog::Show(InPlayersLanguage(title), Format(InPlayersLanguage(message), argument),
                     {InPlayersLanguage(button), std::move(action)});
}

void ShowCriticalError(DialogText message, const std::string& argument) {
  ShowNativeDialog({"Critical Error", "Critical Error"}, message, {"txtOK", "OK"}, [] { App::Quit(); }, argument);
}
