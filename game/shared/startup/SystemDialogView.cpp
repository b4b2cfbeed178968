#include "game/shared/startup/SystemDialogView.h"

#include "engine/platform/SystemDialog.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/ui/QvModal.h"
#include "services/rooms/RoomClient.h"

REGISTER(SystemDialogView)

namespace {

const AtStartup show(StartupPhase::BeforeFirstScene, [] {
  if (const SceneObject* view = Template::Load("ui/system_dialog")) CopyObject(view)->KeepAcrossScenes();
});

// Services pass English texts. The player sees the translation if there is one.
std::string Translated(const std::string& english) { return LocalizationManager::Translate(english, english); }

}  // namespace

void SystemDialogView::OnStart() {
  SystemDialog::changed.Add(this, &SystemDialogView::Refresh);
  for (size_t i = 0; i < buttons.size(); ++i)
    buttons[i]->onClick.Add({this, [i] {
                               Control::IgnoreSecondPress();
                               SystemDialog::Answer(i);
                             }});
  Refresh();
}

void SystemDialogView::Refresh() {
  const SystemDialog* dialog = SystemDialog::Current();
  const bool isDriving =
      ThisRun().stage == LoadingStage::EndOfStartup && !QvModal::ModalOpen() && !Control::AnyReachable();
  const bool interruptsDriving = dialog && !panel->ActiveSelf() && isDriving;
  panel->SetActive(dialog != nullptr);
  if (interruptsDriving) {
    // An online race goes on, because the other players can't wait.
    if (!services::rooms::RoomClient::AnyInRoom()) raceHold.Hold();
    Run(DelayAnswers());
  }
  if (!dialog) return raceHold.Release();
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

// Disables the answers for a second. The player is still driving, and a press for drift or nitro must not answer a
// dialog that they haven't seen yet.
Routine SystemDialogView::DelayAnswers() {
  answers->interactable = false;
  co_await RealSeconds(1);
  answers->interactable = true;
}
