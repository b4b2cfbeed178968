#include "game/shared/startup/SystemDialogView.h"

#include "engine/platform/SystemDialog.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/ui/QvModal.h"
#include "services/rooms/RoomClient.h"

REGISTER(SystemDialogView)

namespace {

const AtStartup show(Wave::BeforeFirstScene, [] {
  if (const SceneObject* view = Template::Load("ui/system_dialog")) CopyObject(view)->KeepAcrossScenes();
});

// Services ask in English; where the texts know the sentence, the player reads it in his language.
std::string Translated(const std::string& english) { return LocalizationManager::Translate(english, english); }

}  // namespace

void SystemDialogView::OnStart() {
  SystemDialog::changed.Add(this, &SystemDialogView::Refresh);
  for (size_t i = 0; i < buttons.size(); ++i)
    buttons[i]->onClick.Add({this, [i] {
                               Control::LookAnew();
                               SystemDialog::Answer(i);
                             }});
  Refresh();
}

void SystemDialogView::Refresh() {
  const SystemDialog* dialog = SystemDialog::Current();
  const bool drives = ThisRun().stage == LoadingStage::EndOfStartup && !QvModal::ModalOpen() && !Control::AnyInReach();
  const bool surprises = dialog && !panel->ActiveSelf() && drives;
  panel->SetActive(dialog != nullptr);
  if (surprises) {
    if (!services::rooms::RoomClient::AnyInRoom()) whileHeReads.Hold();  // an opponent would start alone
    Run(LetHimSee());
  }
  if (!dialog) return whileHeReads.Release();
  title->SetWords(Translated(dialog->title));
  message->SetWords(Translated(dialog->message));
  for (size_t i = 0; i < buttons.size(); ++i) {
    buttons[i]->object->SetActive(i < dialog->buttons.size());
    if (i >= dialog->buttons.size()) continue;
    buttons[i]->label = Translated(dialog->buttons[i].text);
    buttons[i]->look = dialog->buttons[i].next ? "next" : "normal";
    buttons[i]->costs = dialog->buttons[i].costs;
  }
}

// Who drives has his fingers on the pedals: drift and nitro are no answers to what he has not seen yet.
Routine SystemDialogView::LetHimSee() {
  answers->interactable = false;
  co_await RealSeconds(1);
  answers->interactable = true;
}
