#include "game/cards/arenas/road/ArenaRoad.h"

#include <cmath>
#include <numeric>

#include "engine/base/Format.h"
#include "game/cards/arenas/road/ArenaRoadSection.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/RewardPopup.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/rewards/ClaimAll.h"
#include "game/cards/store/popups/CollectRewardsParticles.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/ui/ExtensionMethods.h"

REGISTER(ArenaRoad)

namespace {

constexpr float animationSeconds = 0.5f;
constexpr const char* scrollRoutine = "Scroll";

}  // namespace

int ArenaRoad::GetNextClaimableRewardIndex() {
  if (!UserData::Instance) return -1;
  const auto& rewards = ArenaRoadData().Rewards();
  const auto next = std::ranges::find_if(rewards, ::ArenaRoadData::Claimable);
  return next == rewards.end() ? -1 : int(next - rewards.begin());
}

void ArenaRoad::OnRewardBtnClicked(int rewardIndex) {
  const auto& rewards = ArenaRoadData().Rewards();
  if (!UserData::Instance || rewardIndex >= int(rewards.size())) return;
  const int claimed = ClaimAll(
      int(rewards.size()), [&](int i) { return ::ArenaRoadData::Claimable(rewards[i]); },
      [&](int i) { UserData::Instance->RequestReward(i, rewards[i]); });
  UpdateRoad();
  if (claimed > 0 && GetNextClaimableRewardIndex() < 0) Run(CloseAfterRewards());
}

Routine ArenaRoad::CloseAfterRewards() {
  co_await NextFrame();  // the popup only opens at the end of this frame
  while (RewardPopup::popupActive) co_await NextFrame();
  CloseWindow();
}

ArenaRoadSection* ArenaRoad::FindReward(int uniqueID) const {
  for (const auto& section : sections)
    if (section && section->GetRewardUniqueID() == uniqueID) return section.Get();
  return nullptr;
}

// The window

void ArenaRoad::OnEnable() {
  QvWindow::OnEnable();
  Subscribe(UserData::OnTrophyChange, &ArenaRoad::UpdateRoad);
  Subscribe(UserData::OnNewSeason, &ArenaRoad::UpdateRoad);  // the upper rewards can be earned again
  if (!firstLaunch) {
    UpdateRoad();
    if (building)  // the window was closed before all steps were created
      Run(BuildSections());
    else
      NotifyGuides();
  }
  CollectRewardsParticles::skipParticles = true;
}

void ArenaRoad::OnStart() {
  LayOutRoad();
  UpdateProgressBar();
  firstLaunch = false;
}

void ArenaRoad::NotifyGuides() const {
  if (MenuTutorialController* tutorial = MenuTutorialController::IfAvailable())
    tutorial->CheckContinueAction(MenuTutorialStep::ArenaRoadOpened);
}

void ArenaRoad::OnDisable() {
  QvWindow::OnDisable();
  StopRoutine(scrollRoutine);
  scrolling = false;
  CollectRewardsParticles::skipParticles = false;
}

// Measures the steps, and sets the height of the road. Neither changes afterwards.
void ArenaRoad::LayOutRoad() {
  if (!arenaContainer || !rewardPrefab || !thresholdPrefab) return;
  const float reward = Rect::Of(rewardPrefab->object)->Size().y, arena = Rect::Of(thresholdPrefab->object)->Size().y;
  for (const ArenaRoadSectionInfo& info : ArenaRoadData().SectionInfos())
    sectionHeights.push_back(info.IsReward() ? reward : arena);
  const float height = std::accumulate(sectionHeights.begin(), sectionHeights.end(), 0.f);
  arenaContainer->SetSize({arenaContainer->Size().x, height});
  if (scrollRect) scrollRect->SetScrollFraction({0, 0});  // to the start of the road
  building = true;
  Run(BuildSections());
}

// Creates the steps from the bottom up, a few per frame, since creating all of them at once would take too long.
// Continues after the last existing step.
Routine ArenaRoad::BuildSections() {
  constexpr size_t stepsPerFrame = 6;
  const auto& infos = ArenaRoadData().SectionInfos();
  float height = std::accumulate(sectionHeights.begin(), sectionHeights.begin() + ptrdiff_t(sections.size()), 0.f);
  for (size_t i = sections.size(); i < infos.size(); ++i) {
    if (i > 0 && i % stepsPerFrame == 0) co_await NextFrame();
    ArenaRoadSection* section = infos[i].IsReward()
                                    ? static_cast<ArenaRoadSection*>(Copy(rewardPrefab.Get(), arenaContainer->object))
                                    : Copy(thresholdPrefab.Get(), arenaContainer->object);
    Rect& rect = *Rect::Of(section->object);
    rect.SetAnchor({0.5f, 0});
    rect.SetAt({0, height});
    height += sectionHeights[i];
    sections.push_back(section);
    section->SetSectionInfo(infos[i], *this);
  }
  if (scrollRectOcclusion) {
    scrollRectOcclusion->Init();
    for (const auto& section : sections) section->Follow(*scrollRectOcclusion);
  }
  building = false;
  NotifyGuides();  // may point at a reward, so all steps have to exist
}

void ArenaRoad::UpdateRoad() {
  UpdateSections();
  UpdateProgressBar();
}

void ArenaRoad::UpdateSections() {
  const auto& infos = ArenaRoadData().SectionInfos();
  for (size_t i = 0; i < std::min(sections.size(), infos.size()); ++i) sections[i]->SetSectionInfo(infos[i], *this);
}

void ArenaRoad::OnLateUpdate() {
  for (const auto& bar : {progressBar, progressBar2}) {  // they scroll with the steps
    if (!bar || !arenaContainer) continue;
    if (bar->At() != arenaContainer->At()) bar->SetAt(arenaContainer->At());
    if (bar->Size().y != arenaContainer->Size().y) bar->SetSize({bar->Size().x, arenaContainer->Size().y});
  }
  const float position = scrollRect ? scrollRect->ScrollFraction().y : 0;
  const bool idle = savedScrollPos >= 0 && !scrolling;
  ShowPart(scrollUpContainer, idle && position < savedScrollPos - showScrollButtonBuffer);
  ShowPart(scrollDownContainer, idle && position > savedScrollPos + showScrollButtonBuffer);
}

// Progress

float ArenaRoad::BarFraction(const std::vector<float>& heights, int level, int value, int from, int to) {
  const float totalHeight = std::accumulate(heights.begin(), heights.end(), 0.f);
  if (level < 0 || totalHeight <= 0) return 0;
  if (level + 1 >= int(heights.size())) return 1;
  const size_t step = size_t(level);
  const float reachedHeight = std::accumulate(heights.begin(), heights.begin() + level, 0.f) + heights[step] / 2;
  const float toNext = heights[step] / 2 + heights[step + 1] / 2;
  const float fraction = to > from ? float(value - from) / float(to - from) : 0;
  return (reachedHeight + fraction * toNext) / totalHeight;
}

void ArenaRoad::UpdateProgressBar() {
  const UserData* player = UserData::Instance.Get();
  const auto& steps = ArenaRoadData().SectionInfos();
  if (!player || steps.empty() || sectionHeights.empty()) return;

  // Upgrades count in whole percent, with halves rounded to even.
  const int trophies = player->TotalTrophies();
  const int upgrades = int(std::nearbyint(ProjectControl::GetPlayerCritMultiplier() * 100));
  const int trophyStep = ArenaRoadData().GetHighestTrophyRewardLevel();
  const int upgradeStep = ArenaRoadData().GetHighestUpgradeRewardLevel();
  const auto progressOf = [&](int level, int value, int ArenaRoadSectionInfo::* need) {
    // BarFraction() needs no values before the first step or at the last one.
    if (level < 0 || level + 1 >= int(steps.size())) return BarFraction(sectionHeights, level, 0, 0, 0);
    return BarFraction(sectionHeights, level, value, steps[level].*need, steps[size_t(level) + 1].*need);
  };
  GrowBar(growth, progressBarSlider, progressOf(trophyStep, trophies, &ArenaRoadSectionInfo::trophy));

  // The bar with less progress is drawn in front, the other one is dimmed.
  const bool twoRoads = ::ArenaRoadData::UseUpgradeRoad();
  ShowPart(progressBar2, twoRoads);
  if (twoRoads) {
    GrowBar(growth2, progressBarSlider2, progressOf(upgradeStep, upgrades, &ArenaRoadSectionInfo::upgradeLevel));
    const auto dim = [](const Ref<Rect>& bar, bool behind) {
      if (Image* fill = bar ? bar->Get<Image>() : nullptr) fill->colour.value.a = behind ? 0.2f : 1;
    };
    const bool trophiesBehind = trophyStep > upgradeStep;
    dim(progressBarSlider, trophiesBehind);
    dim(progressBarSlider2, upgradeStep > trophyStep);
    const Ref<Rect>& front = trophiesBehind ? progressBar2 : progressBar;
    if (upgradeStep != trophyStep && front)
      front->object->SetSiblingIndex(int(front->object->Parent()->Children().size()) - 1);
  }

  SetText(trophyCount, Format("<sprite=trophy> {0:N0}", trophies));
  SetText(upgradeCount, fmt::format("{}%", upgrades));
  ShowArenas();
  ScrollToHighestRewardLevel();
}

void ArenaRoad::GrowBar(Tween& growth, const Ref<Rect>& bar, float fraction) {
  if (!bar) return;
  const float from = bar->AnchorMax().y;
  growth.Kill();
  growth = Tween::Of(bar.Get()).Unscaled();
  growth.Append(animationSeconds, Ease::OutCubic,
                [bar, from, fraction](float t) { bar->SetAnchorMax({bar->AnchorMax().x, Lerp(from, fraction, t)}); });
}

void ArenaRoad::ShowArenas() {
  const Arena* arenas = Arena::instance.Get();
  if (!arenas || arenas->arenas.empty()) return;
  const size_t currentIndex = size_t(std::max(0, arenas->GetCurrentArenaLevel(UserData::Instance->TotalTrophies())));
  const ArenaInfo& arena = arenas->arenas[currentIndex];
  if (arenaPicture) arenaPicture->picture = Arena::GetArenaIcon(arena.id);
  SetText(arenaNumber, SayTagged("txtArenaNumber", "Arena {0}", arena.id + 1));
  SetText(arenaName, arena.Name());
  const bool hasNext = currentIndex + 1 < arenas->arenas.size();
  ShowPart(nextArena, hasNext);
  ShowPart(nextArenaPicture, hasNext);
  if (!hasNext) return;
  const ArenaInfo& next = arenas->arenas[currentIndex + 1];
  if (nextArenaPicture) nextArenaPicture->picture = Arena::GetArenaIcon(next.id);
  SetText(nextArena, next.Name() + "  " + arenas->OpensAt(next));
}

// Scrolling

void ArenaRoad::ScrollToHighestRewardLevel() {
  StopRoutine(scrollRoutine);
  const int level = ArenaRoadData().GetHighestRewardLevel();
  scrolling = level >= 0;
  if (scrolling) Run(ScrollToSection(level, /*savePos*/ true), scrollRoutine);
}

Routine ArenaRoad::ScrollToSection(int index, bool savePos) {
  co_await NextFrame();
  co_await NextFrame();  // the steps have to be laid out first
  while (building) co_await NextFrame();
  if (!scrollRect || index >= int(sections.size())) {
    scrolling = false;
    co_return;
  }
  const Rect& step = *Rect::Of(sections[index]->object);
  using namespace StandardUI::ExtensionMethods;
  const float target = GetNormalizedPositionToCenter(*scrollRect, step, Axis::Vertical);
  if (savePos) savedScrollPos = target;

  float elapsed = 0;
  while (elapsed < animationSeconds) {
    elapsed += Time::unscaledDelta;
    const float position = scrollRect->ScrollFraction().y;
    scrollRect->SetScrollFraction({0, Lerp(position, target, std::min(1.f, elapsed / animationSeconds))});
    co_await NextFrame();
  }
  scrolling = false;
}
