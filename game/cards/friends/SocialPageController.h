#pragma once
#include "engine/interface/Toggle.h"
#include "game/Game.h"

enum class NotifyOption : int;

// The social page of the card menu, with its tabs and their badges. Badges can be set before the page exists.
class SocialPageController : public Component {
 public:
  struct SocialPageContainer {
    Ref<SceneObject> categoryContainer;  // what the tab shows
    Ref<Toggle> containerToggle;
    Ref<SceneObject> tabNotification;
    NotifyOption notifyOption{};  // Referral, Guild or Friends

    void OpenContainer() const;
    void CloseContainer() const;
    bool IsNotified() const;
    bool IsSeen() const;  // it is open, and the menu shows this page
    void Notify(bool notify) const;
  };
  std::vector<SocialPageContainer> socialPageContainers;
  int startingPage = 2;  // index of the tab that is open at first
  static inline bool notifyGuild = false, notifyFriends = false, notifyReferral = false;

  static void NotifyContainer(NotifyOption container, bool notify);
  void NotifySubpages();
  void SetToggleCallbacks();  // and opens the starting tab
  void TabToggleChanged();

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  MEMBERS(SocialPageController, Component, socialPageContainers, startingPage)
};
FIELDS(SocialPageController::SocialPageContainer, categoryContainer, containerToggle, tabNotification, notifyOption)

// Shows one of several subpages in place of the page that leads to them.
class SocialSubPage : public Component {
 public:
  Ref<SceneObject> topPage;
  std::vector<Ref<SceneObject>> childPages;

  void ShowPage(const std::string& targetPage);  // by the name of its object
  void ShowTopLevel();
  MEMBERS(SocialSubPage, Component, topPage, childPages, ShowPage, ShowTopLevel)
};
