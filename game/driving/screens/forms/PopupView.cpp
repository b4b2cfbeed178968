#include "game/driving/screens/forms/PopupView.h"

#include "engine/platform/OpenAddress.h"
#include "engine/platform/SystemDialog.h"
#include "game/driving/player/GamePlayerStat.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/ui/RatePromptGate.h"

namespace Assets::Scripts {

REGISTER(PopupView)

void PopupView::OnRatePopUp() {
  const auto answer = [this](MessageState state) {
    return Action<>(this, [=, this] { OnRateUSPopupComplete(state); });
  };
  SystemDialog::Show(Say("Like this game?"), Say("Please rate to support future updates!"),
                     {Say("No, thanks"), answer(MessageState::DECLINED)},
                     {Say("Remind me later"), answer(MessageState::REMIND)},
                     {Say("Rate"), {this, [this] {
                                      OpenAddress(gameLink);
                                      OnRateUSPopupComplete(MessageState::RATED);
                                    }}});
}

void PopupView::OnMessagePopUp() {
  SystemDialog::Show(Say("Welcome!"), Say("Enjoy the drive!"), {Say("Ok"), [] { Log("Ok button Clicked"); }});
}

void PopupView::OnRateUSPopupComplete(MessageState state) {
  struct Answer {
    const char *button, *type;
    void (*remember)();
  };
  static const std::map<MessageState, Answer> answers{
      {MessageState::RATED, {"Rate", "rated", &RatePromptGate::RegisterUserRated}},
      {MessageState::REMIND, {"Remind", "later", &RatePromptGate::AskLater}},
      {MessageState::DECLINED, {"Declined", "never", &RatePromptGate::DisableRate}}};
  const Answer* answer = Lookup(answers, state);
  if (!answer) return;
  Log("{} Button pressed", answer->button);
  StandardModule::PlayerStat::Report("Rating", {.counter = "rate_me", .type = answer->type});
  answer->remember();
}

}  // namespace Assets::Scripts
