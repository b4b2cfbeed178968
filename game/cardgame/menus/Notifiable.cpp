#include "game/cardgame/menus/Notifiable.h"

#include "game/cardgame/menus/MenuPages.h"
#include "game/cardgame/store/season/DailyCheckInController.h"
#include "game/cardgame/store/deals/DailyDeals.h"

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

void DailyCheckInNotifiable::Notify(bool notify) {
  if (DailyCheckInController::IsEnabled()) NotifiableBase::Notify(notify);
}

void ShopNotificationListener::OnEnable() {
  if (PageToggle) Hear(PageToggle->OnStateUpdate, &ShopNotificationListener::NotifyIfLive);
  DailyDeals::OnNotifyFreeDeal = {this, &ShopNotificationListener::Notify};
  if (DailyDeals::Instance) DailyDeals::Instance->CheckNotifyFree();
}
