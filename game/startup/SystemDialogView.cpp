#include "game/startup/SystemDialogView.h"

#include "engine/platform/SystemDialog.h"
#include "game/core/text/LocalizationManager.h"

REGISTER(SystemDialogView)

namespace {

// Services speak English: their words are the tags.
std::string InPlayersLanguage(const std::string& words) { return LocalizationManager::Translate(words, words); }

const AtStartup show(Wave::BeforeFirstScene, [] {
  if (const SceneObject* view = Template::Load("ui/system_dialog")) CopyObject(view)->KeepAcrossScenes();
});

}  // namespace

void SystemDialogView::OnStart() {
  SystemDialog::changed.Add(this, &SystemDialogView::Refresh);
  for (size_t i = 0; i < buttons.size(); ++i) buttons[i]->onClick.Add({this, [i] { SystemDialog::Answer(i); }});
  Refresh();
}

void SystemDialogView::Refresh() {
  const SystemDialog* dialog = SystemDialog::Current();
  panel->SetActive(dialog != nullptr);
  if (!dialog) return;
  title->SetWords(InPlayersLanguage(dialog->title));
  message->SetWords(InPlayersLanguage(dialog->message));
  for (size_t i = 0; i < buttons.size(); ++i) {
    buttons[i]->object->SetActive(i < dialog->buttons.size());
    if (i >= dialog->buttons.size()) continue;
    buttons[i]->label = InPlayersLanguage(dialog->buttons[i].text);
    buttons[i]->look = i + 1 == dialog->buttons.size() ? "next" : "normal";
  }
}
