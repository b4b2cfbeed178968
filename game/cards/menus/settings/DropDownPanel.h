#pragma once
#include "engine/interface/Image.h"
#include "game/cards/windows/QvButton.h"
#include "game/shared/ui/QvModal.h"

class NotifiableBase;
enum class NotifyOption : int;
enum class StandardMenuPage : int;

// The list that opens below the menu's gear button. It closes with the back key and when the page changes.
class DropDownPanelContentContainer : public QvModal {
 public:
  void PageChanged(StandardMenuPage page);
  void ClosePanel() { object->SetActive(false); }

  void OnEnable() override;
  void OnUpdate() override;
  MEMBERS(DropDownPanelContentContainer, QvModal, ClosePanel)
};

// The gear button of the menu. It opens a list of windows that have no button elsewhere, and has a badge if there is
// something new in one of them. If none of them is available, it opens the settings directly.
class DropDownPanel : public Component {
 public:
  Ref<SceneObject> dropDownNotification;  // the badge on the button
  Ref<DropDownPanelContentContainer> dropDownPanel;
  std::vector<Ref<NotifiableBase>> panelOptions;  // the entries of the list, each with a badge
  Ref<Pressable> dropDownIcon;                    // the button, whose icon shows what it opens
  std::string settingsSprite = "settings";        // an icon of the theme
  Ref<QvButton> settingsButton;
  Ref<SceneObject> updateNotes, community;  // templates of the windows What's new and Community
  bool settingsOnly = false;

  bool Notify() const { return dropDownNotification && dropDownNotification->ActiveSelf(); }
  void SetNotify(bool notify) { ShowPart(dropDownNotification, notify); }
  void PanelOptionNotifyChanged();
  static bool CanEnable(const NotifiableBase& entry);
  void SetupGamePanelOptions();
  void OpenPanel();
  void OpenSettings();
  void OpenUpdateNotes();
  void OpenCommunity();
  void OpenDailyCheckIn();

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(DropDownPanel, Component, dropDownNotification, dropDownPanel, panelOptions, dropDownIcon, settingsSprite,
          settingsButton, updateNotes, community, OpenPanel, OpenSettings, OpenUpdateNotes, OpenCommunity,
          OpenDailyCheckIn)

 private:
  void OpenEntry(const Ref<SceneObject>& window, NotifyOption badge);  // and removes its badge
};
