#include "game/cards/menus/Notifiable.h"

#include "game/cards/menus/MenuPages.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/store/deals/DailyDeals.h"

REGISTER(NotifiableBase)
REGISTER(DailyCheckInNotifiable)
REGISTER(ShopNotificationListener)

void NotifiableBase::OnCreate() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) Join(*menus);
}

void NotifiableBase::Join(StandardUIController& menus) {
  if (notifyOption == NotifyOption::None) return;
  std::vector<Ref<NotifiableBase>>& known = menus.notifiables;
  if (!Contains(known, Ref<NotifiableBase>(this))) known.emplace_back(this);
}

void NotifiableBase::Notify(bool notify) {
  if (notificationContainer)
    notificationContainer->SetActive(notify);
  else
    LogError("{} doesn't have notification container set ({})", NameOf(notifyOption), object->Path());
  notifyStatus = notify;
  OnNotify.Raise(notify);
}

void DailyCheckInNotifiable::Notify(bool notify) {
  if (DailyCheckInController::IsEnabled()) NotifiableBase::Notify(notify);
}

void ShopNotificationListener::OnEnable() {
  if (PageToggle) Subscribe(PageToggle->OnStateUpdate, &ShopNotificationListener::NotifyIfLive);
  DailyDeals::OnNotifyFreeDeal = {this, &ShopNotificationListener::Notify};
  if (DailyDeals::Instance) DailyDeals::Instance->CheckNotifyFree();
}
