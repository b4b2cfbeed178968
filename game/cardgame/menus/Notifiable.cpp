#include "game/cardgame/menus/Notifiable.h"

#include "game/cardgame/menus/MenuPages.h"

REGISTER(NotifiableBase)
REGISTER(DailyCheckInNotifiable)
REGISTER(ShopNotificationListener)

void NotifiableBase::Notify(bool notify) {
  if (notificationContainer)
    notificationContainer->SetActive(notify);
  else
    LogError("{} doesn't have notification container set ({})", NameOf(notifyOption), object->Path());
  notifyStatus = notify;
  OnNotify.Raise(notify);
}

void DailyCheckInNotifiable::Notify(bool) { NotBuilt("DailyCheckInController::IsEnabled"); }

void ShopNotificationListener::OnEnable() {
  if (PageToggle) Hear(PageToggle->OnStateUpdate, &ShopNotificationListener::NotifyIfLive);
  NotBuilt("DailyDeals::OnNotifyFreeDeal");
}
