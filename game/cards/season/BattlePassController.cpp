#include "game/cards/season/BattlePassController.h"

#include "engine/base/Format.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/BattlePassTierVis.h"
#include "game/cards/store/popups/CollectRewardsParticles.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(BattlePassController)

namespace {

constexpr int visibleTiersBefore = 3;  // to the left of the tier scrolled to

}  // namespace

// Opening

void BattlePassController::OnEnable() {
  QvWindow::OnEnable();
  Subscribe(UserData::OnBattlePassChange, &BattlePassController::UpdateTiers);
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    Subscribe(menu->OnPageChanged, &BattlePassController::CloseWindow);
  if (scrollSnap) Subscribe(scrollSnap->onScrollEnded, &BattlePassController::OnScroll);
  if (featureBar) Subscribe(featureBar->OnFeatureBarClicked, &BattlePassController::OnFeatureBarClicked);
  CollectRewardsParticles::skipParticles = true;
  if (columnState == Columns::Building) return StartBuild();  // the window was closed before all columns were built
  if (columnState == Columns::NotStarted || loadedSeason == 0) return;
  ShowPart(tierUnlockedAnimation, false);
  ShowPart(passUnlockedAnimation, false);
  UpdateTiers();
  SendPassOpenEvent();
}

void BattlePassController::OnStart() { StartBuild(); }

void BattlePassController::OnDisable() {
  QvWindow::OnDisable();
  scrollSeq.Kill();
  CollectRewardsParticles::skipParticles = false;
}

void BattlePassController::StartBuild() {
  columnState = Columns::Building;
  Run(Build());
}

Routine BattlePassController::Build() {
  LoadTiers();
  ShowSeason();
  SetProgressBar();
  ShowOwnership();
  UpdateSeasonRemainingTime();
  SetDailyLimitDisplay();
  OnScroll(0);  // the columns begin at the first tier
  co_await Run(ShowColumns());
  SendPassOpenEvent();
  columnState = Columns::Built;
  PassOrTierUnlockedCheck();
}

void BattlePassController::ShowSeason() {
  const BattlePassData* pass = PassData();
  const int season = shownSeason = Season();
  SetText(seasonName, pass && pass->displaySeasonName ? SeasonCalendar::Name(season) : "");
  SetText(seasonNumber, pass && pass->displaySeasonNumber ? SayTagged("txtSeasonNumber", "Season {0}", season) : "");
  if (const Sprite banner = battlePassBanner ? BattlePassBanner() : nullptr) battlePassBanner->picture = banner;
  if (featureBar) featureBar->SetFeatureRewards(featureRewards);
  if (!pointPips.empty() && BattlePassTierLength() > int(pointPips.size()))
    LogError("[BattlePassController] a tier takes {} hearts, but the window has places for only {}",
             BattlePassTierLength(), pointPips.size());
}

Sprite BattlePassController::BattlePassBanner() {
  const int season = Season();
  AssetManager* assets = AssetManager::IfAvailable();
  Sprite banner = assets ? assets->LoadBattlePassBanner(SeasonCalendar::PassNumber(season)) : nullptr;
  if (!banner) LogError("No banner found for season {}", season);
  return banner;
}

// Builds a few columns per frame, so that the window opens smoothly.
Routine BattlePassController::ShowColumns() {
  constexpr size_t columnsPerFrame = 3;
  if (!tierContainer || !PassData()) co_return;
  for (const auto& column : columns)
    if (column) Destroy(column->object);
  columns.clear();
  if (endColumn) Destroy(endColumn->object);
  for (size_t i = 0; i < battlePassTiers.size(); ++i) {
    const BattlePassTier& tier = battlePassTiers[i];
    Ref<BattlePassTierVis> prefab = sharedTierPrefab;
    if (tier.type == TierType::Free) prefab = freeTierPrefab;
    if (tier.type == TierType::Premium) prefab = premiumTierPrefab;
    if (!prefab) continue;
    columns.emplace_back(Copy(prefab.Get(), tierContainer.Get()));
    columns.back()->SetTier(*this, tier, int(i), i + 1 == battlePassTiers.size());
    if (i % columnsPerFrame == columnsPerFrame - 1) co_await EndOfFrame();
  }
  const Ref<BattlePassEnd>& last = PassData()->coinsPerBonusTier < 1 ? passEndPrefab : passEndBonusBankPrefab;
  if (last) {
    endColumn = Copy(last.Get(), tierContainer.Get());
    endColumn->Init(*this);
  }
  if (scrollSnap) scrollSnap->Setup();
}

void BattlePassController::SendPassOpenEvent() {
  const UserData* player = UserData::Instance.Get();
  CardReport::Send(
      "Tutorial Complete",
      {.counter = "menu", .type = "battle_pass", .game_mode = std::to_string(player ? player->BattlePassTier() : 0)});
}

// Updating

void BattlePassController::UpdateTiers() {
  if (!UserData::Instance) return;
  const bool isBuilt = columnState == Columns::Built;
  if (isBuilt && (shownSeason != Season() || columns.size() != battlePassTiers.size())) {
    EndCelebration();  // of the previous season
    return StartBuild();
  }
  for (size_t i = 0; i < std::min(columns.size(), battlePassTiers.size()); ++i)
    columns[i]->SetTier(*this, battlePassTiers[i], int(i), i + 1 == battlePassTiers.size());
  if (!isBuilt) return;  // the remaining columns are still being built
  SetProgressBar();
  SetDailyLimitDisplay();
  FirstClaimableIndex(true);  // searches again
  PassOrTierUnlockedCheck();
}

// Shows one pip per heart of a tier. The last pip is for the last heart; any spare ones before it are hidden.
void BattlePassController::SetProgressBar() {
  const UserData* player = UserData::Instance.Get();
  if (!player) return;
  const int length = BattlePassTierLength(), hearts = player->BattlePassCurrentTierPoints(),
            pips = int(pointPips.size());
  for (int i = 0; i < pips; ++i) {
    const Ref<Image>& pip = pointPips[i];
    if (!pip) continue;
    const bool isLast = i == pips - 1;
    const int heart = isLast ? length - 1 : i;  // the one that fills this pip
    pip->object->SetActive(i == 0 || isLast || heart < length - 1);
    pip->colour = heart < hearts ? fullPip : emptyPip;
  }
  // Beyond the last tier, hearts fill the bonus bank.
  const int lastTier = BattlePassTierCount(), tier = player->BattlePassTier();
  if (presentTier) presentTier->SetTier(std::min(tier, lastTier));
  if (nextTier) nextTier->SetTier(tier + 1);
  ShowPart(nextTier, tier < lastTier);
  SetText(tierProgressText, fmt::format("{} / {}", hearts, length));
}

void BattlePassController::SetDailyLimitDisplay() {
  UserData* player = UserData::Instance.Get();
  if (!player) return;
  player->UpdateBattlePassTimeStamp();
  const int limit = BattlePassDailyLimit();
  ShowPart(dailyLimitBG, limit > 0);
  const bool hit = player->HasHitBattlePassDailyLimit();
  ShowPart(dailyLimitResetContainer, hit);
  if (hit) {
    SetText(dailyLimitText, SayTagged("txtDailyLimitReached", "<color=#FF2828>Daily Limit Reached"));
    SetText(dailyLimitResetText,
            SayTagged("txtDailyLimitResetIn", "Daily Limit Reset In {0}", SeasonCalendar::TimeLeftToday()));
  } else if (player->IsBattlePassUnlocked()) {
    SetText(dailyLimitText, SayTagged("txtDailyLimitedRemoved", "Daily Limit Removed!"));
  } else {
    SetText(dailyLimitText,
            SayTagged("txtDailyLimit", "Daily Limit {0}/{1}", player->userDataInfo.battlePassPointsToday, limit));
  }
}

void BattlePassController::OnUpdate() {
  UpdateSeasonRemainingTime();
  SetDailyLimitDisplay();
  QvWindow::OnUpdate();
}

void BattlePassController::UpdateSeasonRemainingTime() {
  const TimeSpan left = SeasonCalendar::TimeLeft();
  if (left.ticks >= 0)
    return SetText(seasonRemainingText, SayTagged("txtSeasonEndsIn", "Season ends in {0}",
                                                  StandardModule::ExtensionMethods::ToCustomString(left)));
  SetText(seasonRemainingText, SayTagged("txtSeasonOver", "Season Over"));
  ShowPart(purchasePassContainer, false);
}

void BattlePassController::ShowOwnership() {
  const bool owned = UserData::Instance && UserData::Instance->IsBattlePassUnlocked();
  ShowPart(purchasePassContainer, !owned);
  ShowPart(passUnlockedContainer, owned);
  ShowPart(premiumLock, !owned);
  if (premiumTierPurchaseButton) premiumTierPurchaseButton->interactable = !owned;
}

// Celebrations and scrolling

void BattlePassController::PassOrTierUnlockedCheck() {
  ShowOwnership();
  if (!UserData::Instance) return;
  if (UserData::Instance->IsBattlePassUnlocked() && !PlayerPrefsHandler::Instance()->SeenPassUnlockAnim())
    return Celebrate(passUnlockedAnimation, passUnlockedAnimationLength, [this] {
      PlayerPrefsHandler::Instance()->SetSeenPassUnlockAnim(true);
      ScrollToTier(FirstClaimableIndex(true));
    });
  const int reached = std::min(UserData::Instance->BattlePassTier(), BattlePassTierCount());
  if (QvPrefs::GetInt(celebratedTier) >= reached) return ScrollToClaimable();
  TierUnlocked();
}

void BattlePassController::TierUnlocked() {
  Celebrate(tierUnlockedAnimation, tierUnlockedAnimationLength, [this] {
    const int tier = UserData::Instance ? UserData::Instance->BattlePassTier() : 0;
    QvPrefs::SetInt(celebratedTier, tier);
    const int firstClaimable = FirstClaimableIndex(false);
    const int furthest = firstClaimable + visibleTiersBefore - 1;  // keeps the claimable reward in view
    ScrollToTier(firstClaimable > 0 ? std::min(tier, furthest) : tier);
  });
}

// Shows an animation, then calls `then`. Meanwhile the back key does nothing, unless the window was still opening.
void BattlePassController::Celebrate(const Ref<SceneObject>& animation, float seconds, std::function<void()> then) {
  EndCelebration();  // the pass may be unlocked while a tier is being celebrated
  ShowPart(animation, true);
  OverrideCanNativeClose(false);
  scrollSeq = Tween::Of(this).Unscaled();
  scrollSeq.Wait(seconds).Call([this, animation, then] {
    ShowPart(animation, false);
    OverrideCanNativeClose(true);
    then();
  });
}

void BattlePassController::EndCelebration() {
  scrollSeq.Kill();
  ShowPart(tierUnlockedAnimation, false);
  ShowPart(passUnlockedAnimation, false);
  OverrideCanNativeClose(true);
}

void BattlePassController::ScrollToClaimable() {
  constexpr float delay = 0.1f;  // seconds, until the columns are laid out
  scrollSeq.Kill();
  scrollSeq = Tween::Of(this).Unscaled();
  scrollSeq.Wait(delay).Call([this] {
    const int claimable = FirstClaimableIndex(false);
    if (claimable >= 1) return ScrollToTier(claimable);
    if (IsAccumulatingBank(false)) return ScrollToEnd();
    ScrollToTier(UserData::Instance ? UserData::Instance->BattlePassTier() : 0);
  });
}

// Keeps a few earlier tiers in view, to show unclaimed rewards and the player's progress.
void BattlePassController::ScrollToTier(int tier) {
  if (scrollSnap) scrollSnap->LerpToPage(std::max(0, tier - visibleTiersBefore));
}

void BattlePassController::ScrollToEnd() {
  if (scrollSnap) scrollSnap->LerpToMaxPosition();
}

void BattlePassController::OnScroll(int page) {
  constexpr int farAhead = 3;  // tiers
  const int tier = page + visibleTiersBefore;
  ShowPart(scrollUpContainer, UserData::Instance && tier > UserData::Instance->BattlePassTier() + farAhead);
  if (featureBar) featureBar->UpdateFeatureBar(tier);
}

// Buttons

void BattlePassController::OnFeatureBarClicked(int tier) {
  if (UserData::Instance && UserData::Instance->HasHitBattlePassDailyLimit()) return PurchasePassClicked();
  ScrollToTier(tier);
}

void BattlePassController::PurchasePassClicked() {
  if (StandardUIController* menu = StandardUIController::IfAvailable()) menu->ShowBattlePassPurchasePopup();
}

// The English fallbacks are outdated: the text tables say that hearts come from quests, not from matches.
void BattlePassController::InfoClicked() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  std::vector<GenericPopupMessage> messages;
  const auto add = [&](const std::string& words) {
    messages.emplace_back(words, "", std::vector<std::string>(), true);  // true: already localised
  };
  add(SayTagged("txtBPDesc1", "Gain hearts by playing PvP"));
  add(SayTagged("txtBPDesc2", "You gain 1 heart for every win!"));
  add(SayTagged("txtBPDesc3", "You can also gain hearts by completing Quests! New Quests will be unlocked each week."));
  if (BattlePassDailyLimit() > 0)
    add(UserData::Instance && UserData::Instance->IsBattlePassUnlocked()
            ? SayTagged("txtBPDesc4", "There is no limit on the amount of Hearts earned from Battles per day")
            : SayTagged("txtBPDesc5",
                        "You can collect up to {0} Hearts from Battles per day. Unlimited with Vexel Pass.",
                        BattlePassDailyLimit()));
  menu->ShowGenericPopup({.title = SayTagged("txtBattlePass", "Battle Pass"),
                          .messages = std::move(messages),
                          .ok = SayTagged("txtGotIt", "Got it!"),
                          .alreadyLocalized = true});
}

bool BattlePassController::BuyTier(int season) {
  UserData* player = UserData::Instance.Get();
  const int price = UnlockedTierPrice();
  if (!player || !ConnectionCheck()) return false;
  if (!OfferCheck(season == Season() && !player->IsNewSeason())) return false;
  if (!player->Pay(UserData::Currency::Gems, price)) {
    if (StandardUIController* menu = StandardUIController::IfAvailable())
      menu->ShowPinchPopup(true, {this, &BattlePassController::CloseWindow});
    CardReport::Send("Registration Complete",
                     {.counter = "pinch", .type = "pass_buytier", .game_mode = fmt::format("0_{}_0_0_0", price)});
    return false;
  }
  player->UnlockNextTier();
  CardReport::Send(
      "Search", {.counter = "currency_grant", .type = "pass_buytier", .game_mode = fmt::format("0_{}_0_0_0", -price)});
  return true;
}
