#include "game/driving/progression/racepass/RacePassScreen.h"

#include "game/driving/progression/quests/QuestsScreen.h"
#include "game/driving/progression/racepass/PassProgress.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/progression/racepass/RacePassSalePopup.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/ui/PopupMessage.h"

REGISTER(RacePassScreen)

namespace {

constexpr float hiddenX = 1e10f;     // far beyond the end of the track
constexpr float seasonRefresh = 60;  // seconds
const char* const hintShownKey = "_hasShownRacePassTutorialPopup";

Rect& RectOf(const Ref<Transform>& part) { return static_cast<Rect&>(*part); }
void PlaceAtX(const Ref<Transform>& part, float x) { RectOf(part).SetAt({x, RectOf(part).At().y}); }

struct Level {
  int number;
  std::vector<const RacePassReward*> free, premium;
  size_t Columns() const { return std::max(free.size(), premium.size()); }
};

// Returns the levels that have rewards, in ascending order. By design this sorts the manager's own list, in which the
// last premium reward must be the season's car.
std::vector<Level> LevelsOf(std::vector<RacePassReward>* rewards) {
  std::vector<Level> levels;
  if (!rewards) return levels;
  std::stable_sort(rewards->begin(), rewards->end(),
                   [](const RacePassReward& a, const RacePassReward& b) { return a.UnlocksAt < b.UnlocksAt; });
  for (const RacePassReward& reward : *rewards) {
    if (levels.empty() || levels.back().number != reward.UnlocksAt) levels.push_back({reward.UnlocksAt, {}, {}});
    const bool free = reward.RacePassItemTier == RacePassItemTier::Free;
    auto& row = free ? levels.back().free : levels.back().premium;
    row.push_back(&reward);
  }
  return levels;
}

}  // namespace

void RacePassScreen::OnEnable() {
  if (PlayerInfo* player = PlayerInfo::IfAvailable()) {
    Subscribe(player->OnSkinUnlocked, &RacePassScreen::OnSkinUnlocked);
    Subscribe(player->OnCarBonusPartObtained, &RacePassScreen::OnBonusPartObtained);
    Subscribe(player->OnRacePassExperienceValueChanged, &RacePassScreen::PopulateRacePassItems);
  }
  if (RacePassDataManager* pass = RacePassDataManager::IfAvailable())
    Subscribe(pass->OnRacePassPremiumToggled, &RacePassScreen::PopulateRacePassItems);
  SetSeasonTextElements();
  Later(1, &RacePassScreen::TryShowRacePassTutorialPopup);
}

void RacePassScreen::OnSkinUnlocked(const std::string& skinGuid) {
  CanvasManager::Instance()->ShowSkinObtainedPopup(skinGuid);
}
void RacePassScreen::OnBonusPartObtained(const CarBonusPart& part) {
  CanvasManager::Instance()->ShowBonusPartsObtainedPopup({part});
}

// Opening and closing

void RacePassScreen::OpenRacePassScreenFrom(UIState) {
  object->SetActive(true);
  PopulateRacePassItems();
  if (animator) animator->Play("Quests_Window");
  OnRacePassScreenOpened.Raise();
}

void RacePassScreen::OnCloseButtonClicked() {
  if (animator) animator->Play("Quest_Window_Close");
  OnRacePassScreenClosed.Raise();
}

void RacePassScreen::OnQuestsScreenButtonClicked() {
  OnCloseButtonClicked();
  if (questsScreen) questsScreen->OpenQuestsMenu();
}

// Explains the season pass once, in a popup. Waits while a message or the sale popup is open, which would cover it.
void RacePassScreen::TryShowRacePassTutorialPopup() {
  if (QvPrefs::GetBool(hintShownKey) || !racePassTutorialPopupAnimator) return;
  if (Find<PopupMessage>() || Find<RacePassSalePopup>()) {
    Later(1, &RacePassScreen::TryShowRacePassTutorialPopup);
    return;
  }
  QvPrefs::SetBool(hintShownKey, true);
  racePassTutorialPopupAnimator->object->SetActive(true);
  racePassTutorialPopupAnimator->Play("Quests_Window");
}
void RacePassScreen::CloseTutorialPopup() { racePassTutorialPopupAnimator->Play("Quest_Window_Close"); }

// The season

void RacePassScreen::ShowSeason() {
  SetText(seasonText, RacePassDataManager::SeasonName());
  SetText(seasonResetTimer, RacePassDataManager::TimeLeftText());
}

void RacePassScreen::SetSeasonTextElements() {
  RacePassDataManager* pass = RacePassDataManager::IfAvailable();
  ShowSeason();
  if (!pass) return;
  if (pass->StartNewSeasonIfDue()) {
    if (QuestsRacePassScreen* window = object->GetInParents<QuestsRacePassScreen>()) window->CloseScreen();
    object->SetActive(false);
    return CanvasManager::Instance()->ShowOKMessagePopup(Say("Race pass season has reset."), false, Say("Ok"));
  }
  seasonTimer.Stop();
  seasonTimer = Run(UpdateSeasonLater());
}

Routine RacePassScreen::UpdateSeasonLater() {
  co_await RealSeconds(seasonRefresh);
  SetSeasonTextElements();
}

// The track

void RacePassScreen::PopulateRacePassItems() {
  ShowSeason();
  Discard(_instantiatedItems);
  RacePassDataManager* pass = RacePassDataManager::IfAvailable();
  const std::vector<Level> levels = LevelsOf(pass ? pass->GetAllRacePassRewards() : nullptr);
  KeepCopies(_instantiatedProgressDots, levels.size(), levelProgressDot.Get(), progressDotContainer.Get());
  if (levels.empty()) return LogError("Cannot get rewards data when loading race pass items.");
  for (const Level& level : levels)
    for (size_t i = 0; i < level.Columns(); ++i) {
      AddCell(freeRacePassItemsParent, level.free, i);
      AddCell(vipRacePassItemsParent, level.premium, i);
    }

  const PlayerInfo& player = *PlayerInfo::Instance();
  const int reached = player.GetNumRacePassLevelsCompleted();
  const float cellWidth = static_cast<const Rect&>(*racePassListItemPrefab->transform).Size().x;
  const float columnWidth = cellWidth + vipLayoutGroup->gap.x, leftPadding = vipLayoutGroup->padding.x;
  float x = 0;  // where the next level begins, without the padding
  float tierLineX = hiddenX;
  for (size_t i = 0; i < levels.size(); ++i) {
    const int level = levels[i].number;
    RacePassLevelProgressDot& dot = *_instantiatedProgressDots[i];
    dot.Populate(reached >= level, level);
    PlaceAtX(dot.transform, leftPadding + x + cellWidth / 2);
    // In the middle of the gap before this level, provided that gaps are as wide as the padding on the left.
    if (i > 0 && reached >= levels[i - 1].number && reached < level) tierLineX = x + leftPadding / 2;
    x += columnWidth * float(levels[i].Columns());
  }
  PlaceAtX(tierLine, tierLineX);

  const float progress = player.GetProgressTowardNextRacePassLevel();
  // The line ends at the player's level, provided that each level has one column.
  const float lineWidth = (float(reached) + progress - 1) * columnWidth + cellWidth / 2 + leftPadding;
  RectOf(progressLine).SetSize({std::max(lineWidth, 0.f), RectOf(progressLine).Size().y});
  RectOf(contentPanel).SetSize({leftPadding + x, RectOf(contentPanel).Size().y});
  ShowLevel();
  StackLayout::ArrangeAll();
  // Shows the player's level and the end of the one before it. Without a tier line, this is the end of the track.
  scrollRect->SetOffset({tierLineX - 1.5f * cellWidth, 0});
}

// If a level has fewer rewards on one track than on the other, the remaining cells stay empty.
void RacePassScreen::AddCell(const Ref<SceneObject>& row, const std::vector<const RacePassReward*>& rewards, size_t i) {
  RacePassListItem* cell = Copy(racePassListItemPrefab.Get(), row.Get());
  cell->object->SetActive(true);
  cell->Populate(i < rewards.size() ? rewards[i] : nullptr);
  _instantiatedItems.emplace_back(cell->object);
}

void RacePassScreen::ShowLevel() {
  const PassProgress now = PassProgress::Now();
  RectOf(currentLevelProgressLine).SetAnchorMax({now.fraction, RectOf(currentLevelProgressLine).AnchorMax().y});
  currentLevelExperienceProgressText->SetWords(now.points);
  currentLevelText->SetWords(std::to_string(now.level));
  const bool hasNextLevel = now.level < RacePassDataManager::Instance()->GetMaxTierOfRacePass();
  for (const Ref<Text>& price : tierPurchasePriceTexts) {
    price->SetWords(fmt::format("<sprite=\"Currency_UI\" index=0>  {}", Remote().RacePassTierPurchaseDiamondCost));
    price->object->Parent()->SetActive(hasNextLevel);
  }
  tierLine->object->SetActive(now.level > 0);
  ShowPart(tierLineTierZero, now.level == 0);
  const bool premium = RacePassDataManager::Instance()->IsRacePassPremium();
  ShowPart(racePassInactiveObject, !premium);
  ShowPart(racepassActiveOverlay, premium);
}

// Buying

void RacePassScreen::OnActivateRacePassClicked() { CanvasManager::Instance()->ShowRacePassPurchasePopup("race_pass"); }

void RacePassScreen::OnRacePassPurchaseTierButtonClicked() {
  RacePassDataManager* pass = RacePassDataManager::IfAvailable();
  CanvasManager& canvas = *CanvasManager::Instance();
  if (!pass || !pass->CanPurchaseRacePassTier())
    return canvas.ShowGenericText(Say("Can't Purchase Tier"), Say("You Don't Have Enough Diamonds!"), /*toast*/ true);
  const auto buy = [this, pass = Ref(pass)] {
    SetSeasonTextElements();  // if the season is over, closes this screen and says so
    if (!object->Active()) return;
    CanvasManager::Instance()->ShowGenericText("", Say("Race Pass Tier Purchased"), /*toast*/ true);
    if (pass) pass->PurchaseRacePassTier();
    OnRacePassTierPurchased.Raise();
  };
  canvas.AskYesNoPopup(Say("Purchase Race Pass Tier for {0} Diamonds?", Remote().RacePassTierPurchaseDiamondCost),
                       Say("Yes"), {this, buy}, Say("No"), {});
}
