#include "game/cards/menus/settings/DropDownPanel.h"

#include "engine/platform/Input.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/store/popups/CommunityPopup.h"

REGISTER(DropDownPanelContentContainer)
REGISTER(DropDownPanel)

// --- The list

void DropDownPanelContentContainer::OnEnable() {
  QvModal::OnEnable();
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    Subscribe(menus->OnPageChanged, &DropDownPanelContentContainer::PageChanged);
}

void DropDownPanelContentContainer::PageChanged(StandardMenuPage) { ClosePanel(); }

void DropDownPanelContentContainer::OnUpdate() {
  if (!ClosePress()) return;
  Input::ConsumeBack();
  ClosePanel();
}

// --- The button

bool DropDownPanel::CanEnable(const NotifiableBase& entry) {
  const Arena* arenas = Arena::instance.Get();
  switch (entry.GetNotifyOption()) {
    case NotifyOption::BattleHistory:
      return arenas && arenas->showBattleHistory;
    case NotifyOption::Leaderboard:
      return arenas && arenas->showLeaderboard;
    case NotifyOption::UpdateNotes:
      return arenas && arenas->showUpdateNotes;
    case NotifyOption::PromoCodes:
      return arenas && arenas->showPromoCodes;
    case NotifyOption::DailyCheckIn:
      return DailyCheckInController::IsEnabled();
    default:  // always available
      return true;
  }
}

void DropDownPanel::SetupGamePanelOptions() {
  bool anyAvailable = false;
  for (const Ref<NotifiableBase>& entry : panelOptions) {
    const bool available = entry && CanEnable(*entry);
    ShowPart(entry, available);
    anyAvailable |= available;
  }
  if (anyAvailable) return;
  settingsOnly = true;
  if (dropDownIcon) dropDownIcon->icon = settingsSprite;
}

void DropDownPanel::PanelOptionNotifyChanged() {
  if (settingsOnly || panelOptions.empty()) return;
  SetNotify(std::ranges::any_of(panelOptions, [](const Ref<NotifiableBase>& entry) {
    return entry && entry->IsNotified() && CanEnable(*entry);
  }));
}

void DropDownPanel::OnEnable() {
  SetupGamePanelOptions();
  if (settingsOnly) return;
  for (const Ref<NotifiableBase>& entry : panelOptions)
    if (entry) Subscribe(entry->OnNotify, &DropDownPanel::PanelOptionNotifyChanged);
}

void DropDownPanel::OnStart() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && CommunityPopup::ShouldEnableNotification()) menus->SetNotification(NotifyOption::PromoCodes, true);
  PanelOptionNotifyChanged();
}

void DropDownPanel::OpenPanel() {
  if (!settingsOnly) return ShowPart(dropDownPanel, true);
  // Without its sound, because the gear button has just made the same one.
  if (settingsButton) settingsButton->Button::Press();
}

void DropDownPanel::OpenSettings() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->playerProfileForm && menus->safeAreaContainer)
    menus->openSettingsWindow = CopyObject(menus->playerProfileForm.Get(), menus->safeAreaContainer.Get());
  if (dropDownPanel) dropDownPanel->ClosePanel();
}

void DropDownPanel::OpenUpdateNotes() { OpenEntry(updateNotes, NotifyOption::UpdateNotes); }
void DropDownPanel::OpenCommunity() { OpenEntry(community, NotifyOption::PromoCodes); }

void DropDownPanel::OpenEntry(const Ref<SceneObject>& window, NotifyOption badge) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && window && menus->safeAreaContainer) {
    CopyObject(window.Get(), menus->safeAreaContainer.Get());
    menus->SetNotification(badge, false);
  }
  if (dropDownPanel) dropDownPanel->ClosePanel();
}

void DropDownPanel::OpenDailyCheckIn() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->OpenDailyCheckInPopup();
  if (dropDownPanel) dropDownPanel->ClosePanel();
}
