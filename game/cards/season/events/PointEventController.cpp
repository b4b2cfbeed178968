#include "game/cards/season/events/PointEventController.h"

#include "engine/base/Format.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/rewards/RewardRow.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(PointEventController)
REGISTER(PointEventRewardPrefab)
REGISTER(PointEventButtonPrefab)
REGISTER(PointEventProgressBar)

namespace {

std::optional<PointEventInfoHandler>& SharedPointEvent() {
  static std::optional<PointEventInfoHandler> handler;
  return handler;
}

std::string SeenPointsKey(const PointEventInfo& info) { return "last" + info.eventName + "points"; }

std::string PointEventTimeLeft(const PointEventInfo& info) {
  return StandardModule::ExtensionMethods::ToCustomString(TimeSpan{info.eventEndTimeTicks - GameClock::UtcNowTicks()});
}

}  // namespace

// The current event

PointEventInfoHandler& PointEventController::InfoHandler() {
  if (!SharedPointEvent()) LoadInfo();
  return *SharedPointEvent();
}

void PointEventController::LoadInfo() { SharedPointEvent().emplace(); }

int PointEventController::LastPoints() {
  const PointEventInfo* info = InfoHandler().Info();
  return info ? QvPrefs::GetInt(SeenPointsKey(*info)) : 0;
}

void PointEventController::SetLastPoints(int points) {
  if (const PointEventInfo* info = InfoHandler().Info()) QvPrefs::SetInt(SeenPointsKey(*info), points);
}

// A reward is reached in the middle of its tile, so the first one is only half a tile away.
std::pair<float, float> PointEventController::BarValue(const PointEventInfoHandler& event) {
  const PointEventRewardInfo* next = event.NextReward();
  if (!next) return {1, 1};
  const int count = int(event.Rewards().size()), reachedIndex = event.HighestRewardIndex();
  const float from = std::max(0.f, (float(reachedIndex) + 0.5f) / float(count));
  const float distanceToNext = (reachedIndex < 0 ? 0.5f : 1.f) / float(count);
  const int reachedPoints = event.HighestReward().points;
  const float gained = float(event.Points() - reachedPoints), needed = float(next->points - reachedPoints);
  return {from, glm::clamp(from + distanceToNext * gained / needed, 0.f, 1.f)};
}

// The window

void PointEventController::OnEnable() {
  QvWindow::OnEnable();
  Subscribe(UserData::OnPointEventChange, &PointEventController::ShowRewards);
  CardReport::Send(
      "Tutorial Complete",
      {.counter = "menu", .type = "point_event", .game_mode = std::to_string(InfoHandler().HighestRewardIndex())});
}

void PointEventController::OnStart() {
  if (!InfoHandler().IsEventActive()) return CloseWindow();
  ShowRewards();
  ShowTexts();
  SetAllRewardsProgress();
  if (scrollSnap) {
    scrollSnap->OnSetupComplete.Add(this, &PointEventController::ScrollToProgress);
    scrollSnap->Setup();
  }
  SetLastPoints(InfoHandler().Points());
}

// Scrolls only once: later, the player may be looking at other rewards.
void PointEventController::ScrollToProgress() {
  scrollSnap->OnSetupComplete.Remove(this, &PointEventController::ScrollToProgress);
  scrollSnap->LerpToPage(std::max(0, InfoHandler().HighestRewardIndex() - 1));
}

void PointEventController::ShowRewards() {
  const PointEventInfoHandler& event = InfoHandler();
  if (!event.IsEventActive() || !UserData::Instance || !rewardPrefab || !rewardContainer) return;
  int index = 0;
  ShowRows(tiles, event.Rewards(), rewardPrefab.Get(), rewardContainer->object,
           [&](PointEventRewardPrefab& tile, const PointEventRewardInfo& reward) {
             const bool received =
                 UserData::Instance->HasReceivedPointEventReward(event.Info()->eventName, reward.uniqueID);
             tile.SetRewardInfo(reward, received, event.Points() >= reward.points,
                                {this, &PointEventController::OnRewardBtnClicked}, index);
             ++index;
           });
}

void PointEventController::ShowTexts() {
  const PointEventInfoHandler& event = InfoHandler();
  const PointEventInfo& info = *event.Info();
  if (const Sprite banner = eventBanner ? event.BannerSprite() : nullptr) eventBanner->picture = banner;
  if (const Sprite icon = eventIcon ? event.IconSprite() : nullptr) eventIcon->picture = icon;
  SetText(eventName, info.EventName());
  SetText(descriptionText, info.EventDescription());
  SetText(pointsText, Format("{0:N0}", event.Points()));
  SetText(eventEndsInText,
          "<sprite=timer> " + SayTagged("EventEndsInText", "Event ends in {0}", PointEventTimeLeft(info)));
  std::vector<std::string> values = event.RewardFormatValues();
  values.resize(2);  // the text has up to two
  SetText(totalRewardsText, LocalizationManager::IsActive() ? SayTagged(event.RewardLocTag(), "", values[0], values[1])
                                                            : event.RewardString());
}

void PointEventController::SetAllRewardsProgress() {
  if (!allRewardProgressImage) return;
  const auto [from, to] = BarValue(InfoHandler());
  Tween::Of(allRewardProgressImage.Get())
      .Unscaled()
      .Append(1, Ease::OutCubic,
              [bar = allRewardProgressImage, from = from, to = to](float t) { bar->amount = Lerp(from, to, t); });
}

void PointEventController::OnLateUpdate() {
  if (rewardProgressBarContainer && rewardContainer && !tiles.empty())
    AlignBarWithRow(*rewardProgressBarContainer, *rewardContainer, *Rect::Of(tiles.front()->object));
}

void PointEventController::OnRewardBtnClicked(int) {
  if (UserData::Instance && InfoHandler().IsEventActive()) InfoHandler().ClaimReached();
}

// One reward

void PointEventRewardPrefab::SetRewardInfo(const PointEventRewardInfo& rewardInfo, bool received, bool receivable,
                                           PointEventController::RequestRewardHandler requestListener, int index) {
  rewardHandler = std::move(requestListener);
  uniqueID = rewardInfo.uniqueID;
  const bool free = rewardInfo.points <= 0;
  SetText(pointsRequiredText, free ? SayTagged("txtEventPointsFree", "Free!") : Format("{0:N0}", rewardInfo.points));
  ShowPart(eventIcon, !free);
  if (const Sprite icon = eventIcon && !free ? PointEventController::InfoHandler().IconSprite() : nullptr)
    eventIcon->picture = icon;
  if (pointsRequiredText) pointsRequiredText->colour = receivable ? reachedText : aheadText;
  if (pointsMark) pointsMark->colour = receivable ? reachedMark : aheadMark;
  SetRewardDisplay(rewardInfo.rewardType, rewardInfo.amount, rewardInfo.rewardId, rewardInfo.rewardArena, received,
                   receivable, index, /*showState*/ true);
  UpdateButtonLook();
}

std::string PointEventRewardPrefab::CannotReceive() const {
  return SayTagged("PointEventCannotReceive", "Collect more to unlock this reward!");
}

bool PointEventRewardPrefab::IsClaimSaved() const {
  const PointEventInfo* info = PointEventController::InfoHandler().Info();
  return info && UserData::Instance && UserData::Instance->HasReceivedPointEventReward(info->eventName, uniqueID);
}

// The event's button

void PointEventButtonPrefab::OnEnable() {
  Subscribe(UserData::OnPointEventChange, &PointEventButtonPrefab::SetNotification);
}

void PointEventButtonPrefab::OnStart() {
  // Not with Subscribe(), because an event may begin while the button is hidden.
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->OnPageChanged.Add(this, &PointEventButtonPrefab::Show);
  Show();
}

void PointEventButtonPrefab::Show() {
  PointEventController::LoadInfo();  // the event may have ended, or a new one begun
  const PointEventInfo* info = PointEventController::InfoHandler().Info();
  object->SetActive(info);
  if (!info) return;
  SetNotification();
  SetText(eventNameText, capitals ? UpperCase(info->EventName()) : info->EventName());
  SetText(eventEndsInText, "<sprite=timer> " + PointEventTimeLeft(*info));
}

void PointEventButtonPrefab::SetNotification() {
  const bool available = PointEventController::InfoHandler().IsRewardAvailable();
  ShowPart(claimContainer, available);
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->SetNotification(NotifyOption::Events, available);
}

void PointEventButtonPrefab::OnButtonClick() {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->OpenPointEventPopup();
}

// The next reward

void PointEventProgressBar::OnEnable() {
  Subscribe(UserData::OnPointEventChange, &PointEventProgressBar::SetNextRewardProgress);
  if (const Sprite icon = eventIcon ? PointEventController::InfoHandler().IconSprite() : nullptr)
    eventIcon->picture = icon;
  SetNextRewardProgress();
}

void PointEventProgressBar::SetNextRewardProgress() {
  const PointEventInfoHandler& event = PointEventController::InfoHandler();
  const PointEventRewardInfo* next = event.NextReward();
  ShowPart(nextRewardPrefab, next);
  if (!next) {
    if (nextRewardProgressImage) nextRewardProgressImage->amount = 1;
    return SetText(nextRewardProgressText, SayTagged("txtEventComplete", "Event Complete!"));
  }
  const int reachedPoints = event.HighestReward().points;
  if (nextRewardProgressImage)
    nextRewardProgressImage->amount = float(event.Points() - reachedPoints) / float(next->points - reachedPoints);
  SetText(nextRewardProgressText, Format("{0:N0}/{1:N0}", event.Points(), next->points));
  if (nextRewardPrefab)
    nextRewardPrefab->SetRewardInfo(*next, /*received*/ false, /*receivable*/ false, {}, /*index*/ -1);
}
