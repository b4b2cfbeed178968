#include "game/cards/friends/SocialPageController.h"

#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"

REGISTER(SocialPageController)
REGISTER(SocialSubPage)

namespace {

// The tabs that can have a badge.
constexpr std::pair<NotifyOption, bool*> flags[] = {{NotifyOption::Referral, &SocialPageController::notifyReferral},
                                                    {NotifyOption::Guild, &SocialPageController::notifyGuild},
                                                    {NotifyOption::Friends, &SocialPageController::notifyFriends}};

bool* FlagOf(NotifyOption option) {
  for (const auto& [tab, flag] : flags)
    if (tab == option) return flag;
  return nullptr;
}

// The badge of the whole page, on its tab in the menu.
void UpdatePageBadge() {
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    menus->SetNotification(NotifyOption::Social,
                           std::ranges::any_of(flags, [](const auto& tab) { return *tab.second; }));
}

}  // namespace

// --- One tab

void SocialPageController::SocialPageContainer::OpenContainer() const { ShowPart(categoryContainer, true); }

void SocialPageController::SocialPageContainer::CloseContainer() const { ShowPart(categoryContainer, false); }

bool SocialPageController::SocialPageContainer::IsNotified() const {
  return tabNotification && tabNotification->ActiveSelf();
}

bool SocialPageController::SocialPageContainer::IsSeen() const {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  const bool pageShown = !menus || menus->CurrentPage() == StandardMenuPage::Social;
  return pageShown && containerToggle && containerToggle->On();
}

void SocialPageController::SocialPageContainer::Notify(bool notify) const {
  if (!tabNotification) return LogError("Missing tab notification for {}", NameOf(notifyOption));
  tabNotification->SetActive(notify);
}

// --- The page

void SocialPageController::OnCreate() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->socialPageController = this;
}

void SocialPageController::OnEnable() {
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    Subscribe(menus->OnPageChanged, &SocialPageController::NotifySubpages);
}

void SocialPageController::OnStart() { SetToggleCallbacks(); }

void SocialPageController::SetToggleCallbacks() {
  for (const SocialPageContainer& tab : socialPageContainers) {
    if (!tab.containerToggle) {
      LogError("Missing container toggle");
      continue;
    }
    tab.containerToggle->onChanged.Clear();
    tab.containerToggle->onChanged.Add(this, &SocialPageController::TabToggleChanged);
  }
  if (startingPage >= 0 && size_t(startingPage) < socialPageContainers.size())
    if (const Ref<Toggle>& first = socialPageContainers[startingPage].containerToggle) first->SetOn(true);
  TabToggleChanged();
}

void SocialPageController::TabToggleChanged() {
  for (const SocialPageContainer& tab : socialPageContainers) {
    if (!tab.containerToggle)
      LogError("Missing container toggle");
    else if (tab.containerToggle->On())
      tab.OpenContainer();
    else
      tab.CloseContainer();
  }
  NotifySubpages();
}

void SocialPageController::NotifyContainer(NotifyOption container, bool notify) {
  bool* const flag = FlagOf(container);
  if (!flag) return LogError("[SocialPageController] {} has no dot: it is missing among the flags", NameOf(container));
  *flag = notify;
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && menus->socialPageController)
    menus->socialPageController->NotifySubpages();
  else
    UpdatePageBadge();
}

// Updates the badges of all tabs. The tab that the player is looking at doesn't need one.
void SocialPageController::NotifySubpages() {
  for (const SocialPageContainer& tab : socialPageContainers)
    if (bool* flag = FlagOf(tab.notifyOption)) {
      *flag = *flag && !tab.IsSeen();
      tab.Notify(*flag);
    }
  UpdatePageBadge();
}

// --- Pages within a page

void SocialSubPage::ShowPage(const std::string& targetPage) {
  if (std::ranges::none_of(childPages, [&](const auto& page) { return page && page->name == targetPage; }))
    return LogError("[SocialSubPage] There is no page {}", targetPage);
  for (const Ref<SceneObject>& page : childPages) ShowPart(page, page && page->name == targetPage);
  ShowPart(topPage, false);
}

void SocialSubPage::ShowTopLevel() {
  ShowParts(childPages, false);
  ShowPart(topPage, true);
}
