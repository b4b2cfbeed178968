#include "game/cards/arenas/GameModeBoosts.h"

#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/QvGameManager.h"

REGISTER(GameModeBoosts)
REGISTER(GameModeButton)
REGISTER(PvpModeButton)

namespace {

constexpr BoostMode allModes[] = {BoostMode::PVP, BoostMode::Coop};
static_assert(std::size(allModes) == CountUpTo<BoostMode::Coop>());  // the functions below only distinguish these two

}  // namespace

bool GameModeBoosts::ShouldShowButtonFor(BoostMode mode) {
  if (mode == BoostMode::Coop) return false;  // not offered so far
  const auto* guides = MenuTutorialController::IfAvailable();
  if ((guides && guides->TutorialActive()) || showingAd) return false;
  return UserData::Instance && UserData::Instance->Arena() >= MIN_BOOST_ARENA && !GetGameModeBoosted(mode);
}

void GameModeBoosts::OnEnable() {
  for (BoostMode mode : allModes) UpdateBoostButton(mode, false);
}

void GameModeBoosts::OnUpdate() {
  for (BoostMode mode : allModes) {
    const bool offered = ShouldShowButtonFor(mode);
    if (offered != activeBoostButtons.contains(mode)) UpdateBoostButton(mode, offered);
  }
}

void GameModeBoosts::UpdateBoostButton(BoostMode mode, bool shouldDisplay) {
  if (shouldDisplay)
    activeBoostButtons.insert(mode);
  else
    activeBoostButtons.erase(mode);
  const Ref<Button>& button = mode == BoostMode::PVP ? pvpBoostButton : coopBoostButton;
  if (!button) return;
  button->object->SetActive(shouldDisplay);
  // Match reports still count a boost as offered after the player has accepted it.
  if (shouldDisplay || !GetGameModeBoosted(mode)) UserData::isBoostAvailable = shouldDisplay;
}

void GameModeBoosts::ShowBoostPopup(BoostMode mode) {
  auto* menu = StandardUIController::IfAvailable();
  QvGameManager* manager = QvGameManager::IfAvailable();
  if (!menu || (manager && !manager->ConnectionCheck()) || !ShouldShowButtonFor(mode)) return;
  GenericPopup::Question question;
  const std::string name(NameOf(mode));
  question.title =
      mode == BoostMode::PVP ? SayTagged("PVPBoost", "2x " + name + " Boost") : SayTagged("CoopBoost", name + " Boost");
  const std::string gains =
      Arena::NextWinPays()
          ? SayTagged("BoostMessage",
                      "You will earn 2x Coins, Gems, and Trophies when you win the Battle while Boosted!")
          : SayTagged("BoostMessageNoCoins", "Win a boosted match for more trophies and a gem!");
  question.messages.emplace_back(gains, boostRewardsSprite);
  question.ok = SayTagged("txtBoost", "Boost");
  question.onOk = Action<>(this, [this, mode] { StartBoostRewarded(mode); });
  question.okAdIcon = question.showExitButton = question.alreadyLocalized = true;
  menu->ShowGenericPopup(question);
}

// The callbacks must not use `this`: the menu may have been destroyed by the time the ad ends.
void GameModeBoosts::StartBoostRewarded(BoostMode mode) {
  const auto onWatched = [mode] {
    showingAd = false;
    Boost(mode);
    GameStatTracker::AdRewarded();
  };
  if (GameAdManager::Available()) {
    showingAd = true;
    const bool started = GameAdManager::Instance()->ShowRewardedVideo(onWatched, [] { showingAd = false; });
    if (started) return;
  }
  if (auto* menu = StandardUIController::IfAvailable()) menu->ShowAdNotReady();
}

void GameModeBoosts::Boost(BoostMode mode) {
  if (GetGameModeBoosted(mode)) return;
  if (UserData::Instance) UserData::Instance->SetBoostCount(UserData::Instance->BoostCount() + 1);
  SetGameModeBoosted(mode, true);
}

void GameModeButton::OnEnable() {
  Subscribe(GameModeBoosts::OnGameModeBoosted, &GameModeButton::ShowBoostVisuals);
  const BoostMode mode = isPVP ? BoostMode::PVP : BoostMode::Coop;
  ShowBoostVisuals(mode, GameModeBoosts::GetGameModeBoosted(mode));
  if (entryFee) entryFee->object->SetActive(false);
}

// Ignores boosts of the other type of match.
void GameModeButton::ShowBoostVisuals(BoostMode mode, bool show) {
  if (boostedVisuals && (mode == BoostMode::PVP) == isPVP) boostedVisuals->SetActive(show);
}
