#include "game/cards/matches/streets/PostGameUIController.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/matches/streets/StreetMatch.h"
#include "game/cards/matches/streets/StreetTile.h"
#include "game/cards/menus/StandardUIController.h"  // up: starts the rematch
#include "game/cards/record/Inventory.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/ChestSlotInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/SceneChange.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(PostGameUIController)

using StandardUI::Scripts::Utils::TextStyles;

namespace {

constexpr float optionsDelay = 2;  // seconds
constexpr Colour gainColour{0.24f, 0.9f, 0.56f}, lossColour{1, 0.36f, 0.44f};
constexpr Colour lostTitleColour{0.5f, 0.6f, 0.85f}, lostTruckColour{0.55f, 0.6f, 0.8f};
constexpr const char* menuScene = "StandardMenu";

void WriteChange(const Ref<Text>& text, const std::string& words, Colour colour) {
  SetText(text, words);
  if (text) text->colour = colour;
}

// Whether any card has enough copies for its next level.
bool AnyCardUpgradable() { return Inventory::FinishedLoading() && !Inventory::Instance()->upgradeableCards.empty(); }

// The last tip is about upgrades. It is left out if no card can be upgraded, and in events, which lend the player their
// trucks.
std::string TipForNextTime() {
  constexpr const char* tips[] = {"txtTipTaste", "txtTipStreets", "txtTipGrow"};  // keep the one about upgrades last
  const GameController* game = GameController::Instance.Get();
  const bool lent = game && game->matchType == MatchType::SpecialEvent;
  const int losses = UserData::Instance ? UserData::Instance->LossCount() : 0;
  const size_t tipCount = std::size(tips) - (lent || !AnyCardUpgradable() ? 1 : 0);
  return SayTagged(tips[size_t(losses) % tipCount], "");
}

// 0 if nothing was staked, as in events and in practice.
int Stake() {
  const GameController* game = GameController::Instance.Get();
  if (!game || !game->currentArena || game->IsPractice()) return 0;
  return MatchRules::Of(game->matchType).entry == MatchRules::Entry::Coins ? game->currentArena->betAmount : 0;
}

std::string LostStake() {
  return Stake() > 0 ? SayTagged("txtMatchStake", "Stake: {0}", fmt::format("<sprite=1>-{}", Stake())) : "";
}

// Splits the coins of a won match into the returned stake, a prize and tips. A boost that was active before the match
// doesn't multiply the stake; one that was added afterwards multiplies everything.
std::string SplitCoins(const GameController& game) {
  const int coins = game.currencyGrant, stake = Stake(), prize = ArenaInfo::prizePerStake * stake;
  const int unboosted = GameController::IsBoostedGame() ? stake : 0;
  const int earned = unboosted + (coins - unboosted) / game.coinBoost;
  const int tips = earned - stake - prize, boost = coins - earned;
  if (stake == 0 || tips < 0) return "";
  if (boost == 0) return SayTagged("txtMatchMadeOf", "Stake {0} + prize {1} + tips {2}", stake, prize, tips);
  return SayTagged("txtMatchMadeOfBoost", "Stake {0} + prize {1} + tips {2} + boost {3}", stake, prize, tips, boost);
}

// In an event every match that is not won counts as a loss.
std::string EventLoss(bool tied, int losses, int maxLosses) {
  const bool last = losses >= maxLosses;
  if (tied && last)
    return SayTagged("txtMatchEventTieOver", "A tie counts as a loss: {0} of {1}. You're out!", losses, maxLosses);
  if (tied)
    return SayTagged("txtMatchEventTie", "A tie counts as a loss: {0} of {1}. You're still in!", losses, maxLosses);
  if (last) return SayTagged("txtMatchEventOver", "Loss {0} of {1}. You're out!", losses, maxLosses);
  return SayTagged("txtMatchEventLoss", "Loss {0} of {1}. You're still in!", losses, maxLosses);
}

// Explains a loss that no swap of two trucks would have prevented. Empty if the player made the best of it.
std::string ExplainLesson(const StreetMatch& match, int me) {
  using Lesson = StreetMatch::Lesson;
  const auto [lesson, lostStreet] = match.LessonOfLoss(me);
  if (lesson == Lesson::None) return "";
  if (lesson == Lesson::BestUnsent) {
    const StreetMatch::Truck& best = *std::ranges::max_element(match.Trucks(me), {}, &StreetMatch::Truck::pull);
    return SayTagged("txtLostUnsent", "{0} never had a turn. Send your best truck before the match is decided!",
                     best.card->Name());
  }

  const StreetMatch::Street& street = match.Streets()[lostStreet];
  const std::string theirs = StreetTile::Drawn(street, 1 - me), mine = StreetTile::Drawn(street, me);
  if (lesson == Lesson::BestBeaten)
    return SayTagged("txtLostBest",
                     "Your best truck lost the street with {0} <sprite=people>, {1} to {2}. Send your weakest truck "
                     "against their best!",
                     street.worth, theirs, mine);
  if (lesson == Lesson::GiveUp)
    return SayTagged("txtLostAnyway",
                     "None of your trucks could win the street with {0} <sprite=people>, {1} to {2}. Give up such a "
                     "street with your weakest one!",
                     street.worth, theirs, mine);
  return SayTagged(
      "txtLostFullest",
      "You lost the street with {0} <sprite=people>, {1} to {2}. Save a stronger truck for a crowd like that!",
      street.worth, theirs, mine);
}

}  // namespace

void PostGameUIController::ShowAvatar(const Ref<Image>& image, int avatarId) {
  if (image) image->SetEnabled(CosmeticResources::ShowAvatar(image, avatarId));
}

void PostGameUIController::ShowCrowds(int mine, int theirs) {
  const auto withIcon = [](int crowds) { return fmt::format("{} <size=34><sprite=people></size>", crowds); };
  SetText(myCrowds, withIcon(mine));
  SetText(theirCrowds, withIcon(theirs));
  ShowGuests(mine);
  constexpr int narrowLead = 1, landslideLead = 9, largestLead = 11;  // in guests
  const int lead = mine - theirs;
  clearness = Clamp01(float(std::abs(lead) - narrowLead) / (largestLead - narrowLead));
  if (lead == narrowLead) howWon = SayTagged("txtWonNarrowly", "By a whisker: {0} to {1}!", mine, theirs);
  if (lead >= landslideLead) howWon = SayTagged("txtMatchLandslide", "Landslide!");
}

void PostGameUIController::ShowTrucks(const StreetMatch& match, int me) {
  std::array<int, StreetMatch::size> guests{}, order;
  for (const StreetMatch::Street& street : match.Streets())
    if (street.winner == me || street.fed) guests[street.picks[me]] += street.worth;
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, std::greater(), [&](int truck) { return guests[truck]; });
  for (size_t i = 0; i < std::min(trucks.size(), order.size()); ++i)
    trucks[i]->picture = Texture::Load(match.Trucks(me)[order[i]].card->Picture());
}

// Places the guests in front of the trucks, in one or two rows.
void PostGameUIController::ShowGuests(int count) {
  if (!guestPrefab) return;
  constexpr int mostInRow = 9;
  constexpr float guestGap = 108;           // canvas units
  constexpr float rowGap = 56;              // canvas units
  constexpr float entranceStagger = 0.04f;  // seconds
  const int shown = std::min(count, 2 * mostInRow), front = shown > mostInRow ? shown / 2 : shown;
  for (int i = shown - 1; i >= 0; --i) {  // the front row last, so that it is on top
    const bool behind = i >= front;
    const int place = behind ? i - front : i, inRow = behind ? shown - front : front;
    const float shift = behind && inRow == front ? 0.5f : 0;  // between two guests of the front row
    SceneObject* guest = CopyObject(guestPrefab->object, guestPrefab->object->Parent());
    guest->Get<Image>()->picture = StreetTile::GuestPicture();
    guest->Get<Image>()->GetRect().SetAt(
        {guestGap * (float(place) - float(inRow - 1) / 2 + shift), behind ? rowGap : 0});
    guest->Get<Entrance>()->delay += entranceStagger * float(place);
    guest->SetActive(true);
  }
}

// MatchWatch.cpp looks for ", 81 to 54" in the English sentences. If you reword them, it no longer notices wrong
// numbers.
void PostGameUIController::ExplainLoss(const StreetMatch& match, int me) {
  // Events lend both sides their trucks, so none of them can be upgraded.
  const GameController* game = GameController::Instance.Get();
  const bool lent = game && game->matchType == MatchType::SpecialEvent;
  if (const auto missed = match.MissedChance(me)) {
    const StreetMatch::Street& street = match.Streets()[missed->street];
    const std::string truck = match.Trucks(me)[missed->truck].card->Name();
    whyLost =
        street.numbers[0] == street.numbers[1]
            ? SayTagged("txtLostTie", "The street with {0} <sprite=people> was a tie. You'd have won with {1} there!",
                        street.worth, truck)
            : SayTagged("txtLostStreet",
                        "The street with {0} <sprite=people> decided it, {1} to {2}. You'd have won with {3} there!",
                        street.worth, StreetTile::Drawn(street, 1 - me), StreetTile::Drawn(street, me), truck);
  } else if (match.Outclassed(me) && !lent) {
    whyLost =
        AnyCardUpgradable()
            ? SayTagged("txtLostTrucks",
                        "Their trucks were stronger, {0} to {1}. You can upgrade cards with a lime bar.",
                        match.Strength(1 - me), match.Strength(me))
            : SayTagged("txtLostTrucksForNow", "Their trucks were stronger, {0} to {1}. Open chests to upgrade yours.",
                        match.Strength(1 - me), match.Strength(me));
  } else {
    whyLost = ExplainLesson(match, me);
  }
}

void PostGameUIController::MultiplayerGameOver(int endState, int playerTrophyChange, int playerTrophyStreakBonus,
                                               int opponentTrophyChange,
                                               const std::shared_ptr<const ChestSlotInfo>& chestSlotInfo,
                                               bool slotsFull) {
  ShowPart(postGameOptions, false);
  ShowPart(canvasMultiplayerGameOver, true);
  ShowPart(rematchButton, false);
  ShowPart(trophyPlayerWin, false);
  ShowPart(trophyPlayerLose, false);
  endStateResult = endState;
  isAlreadyBoosted = GameController::IsBoostedGame();
  ShowSides();

  const GameController* game = GameController::Instance.Get();
  if (endState == Tutorial) return ShowTutorial(chestSlotInfo);
  ShowParts(party, endState == Won || endState == Together);
  switch (EndState(endState)) {
    case Won:
      ShowWon(playerTrophyChange, playerTrophyStreakBonus, opponentTrophyChange, chestSlotInfo, slotsFull);
      break;
    case Tie:
      SetText(playerPlusMinus, "");
      SetText(opponentPlusMinus, "");
      SetText(resultHeader, Say("Tie"));
      SetText(resultAmount, Stake() > 0 ? fmt::format("<sprite=1>{}", Stake()) : "");
      if (game && game->matchData.result == int(MatchResult::None)) ShowOpponentLeft();
      ShowPart(chestRewardSlot, false);
      ShowPart(canvasMultiplayer, true);
      ShowPart(canvasMultiplayerTie, true);
      break;
    case Lost:
      trophyChange = playerTrophyChange;
      WriteChange(playerPlusMinus, std::to_string(playerTrophyChange), lossColour);
      WriteChange(opponentPlusMinus, fmt::format("+{}", opponentTrophyChange), gainColour);
      SetText(resultHeader, Say("Lost"));
      DriveHome();
      SetText(resultAmount, LostStake());
      SetText(lostTip, whyLost.empty() ? TipForNextTime() : whyLost);
      ShowPart(trophyPlayerLose, opponentTrophyChange >= 1);
      ShowPart(chestRewardSlot, false);
      ShowPart(canvasMultiplayer, true);
      ShowPart(canvasMultiplayerLose, true);
      break;
    case Together:
      SetText(resultHeader, Say("Co-op"));
      if (game && game->matchData.result == int(MatchResult::None)) ShowOpponentLeft();
      SetText(fedStreets, SayTagged("txtMatchFed", "Streets fed: {0}", game ? game->streetsFed : 0));
      ShowPart(canvasTogether, true);
      ShowPart(crowdChest, !game || !game->IsPractice());
      // Nobody has won guests, so there is no number below the names.
      for (Rect* part : {&myAvatar->GetRect(), &theirAvatar->GetRect(), &myName->GetRect(), &theirName->GetRect()})
        part->SetAt(part->At() - vec2(0, 36));
      break;
    case Tutorial:  // shown above
      break;
  }
  if (resultAmount) ShowPart(Ref(resultAmount->object->Parent()), !resultAmount->Words().empty());
  ShowCoins();
  ShowTrophiesOrEvent();
  Run(WaitForPostGameAnimations());
}

void PostGameUIController::Celebrate() {
  constexpr float arrivalDelay = 1.1f;  // seconds until the trucks have arrived
  constexpr float jumpSeconds = 0.55f;
  constexpr float minJump = 6;          // canvas units
  constexpr float maxJump = 70;         // canvas units
  constexpr float confettiFrom = 0.4f;  // `clearness` from which on there is confetti
  constexpr float smallTitle = 150;     // font size after the narrowest win
  constexpr float smallBurst = 0.55f;   // scale of the decorations after the narrowest win
  constexpr float largeBurst = 1.2f;    // and after the clearest one
  if (resultHeader) resultHeader->fontSize = Lerp(smallTitle, resultHeader->fontSize, clearness);
  if (!party.empty()) party.front()->transform->SetScale(vec3(Lerp(smallBurst, largeBurst, clearness)));
  ShowPart(confetti, clearness >= confettiFrom);
  for (size_t i = 0; i < trucks.size(); ++i) {
    Rect* truck = &trucks[i]->GetRect();
    const float jumpHeight = Lerp(minJump, maxJump, clearness);
    Tween::Of(truck).Wait(arrivalDelay + 0.13f * float(i)).Call([truck, jumpHeight] {
      const vec2 position = truck->At();
      const auto jump = [truck, position, jumpHeight](float t) {
        truck->SetAt(position + vec2(0, jumpHeight * std::sin(pi * t)));
      };
      Tween::Of(truck).Append(jumpSeconds, Ease::Linear, jump).Wait(jumpSeconds / 2).Loop();
    });
  }
}

// After a loss the trucks drive off at dusk. The clearer the loss, the darker it is, and the further away they are.
void PostGameUIController::DriveHome() {
  constexpr float dusk = 0.35f;           // how dark it is after the narrowest loss, 0 to 1
  constexpr float smallestScale = 0.62f;  // scale of the trucks after the clearest loss
  constexpr float entranceScale = 0.1f;   // fraction of the distance that they drive in from after a win
  if (resultHeader) resultHeader->lower = lostTitleColour;
  ShowPart(night, true);
  if (night) night->GetOrAdd<Group>()->alpha = Lerp(dusk, 1, clearness);
  for (const Ref<Image>& truck : trucks) truck->colour = Lerp(Colour(), lostTruckColour, Lerp(dusk, 1, clearness));
  if (trucks.empty()) return;
  const float size = Lerp(1, smallestScale, clearness);
  SceneObject* truckGroup = trucks.front()->object->Parent();
  truckGroup->transform->SetScale({-size, size, 1});  // they all face the other way
  for (Entrance* truck : truckGroup->AllInChildren<Entrance>()) {
    truck->from *= entranceScale;
    truck->OnEnable();  // it has already started from the full distance
  }
}

// The other player has left: trophies are returned, the stake is not.
void PostGameUIController::ShowOpponentLeft() {
  const std::string name = OpponentProfile::Instance ? OpponentProfile::Instance->nickname : "";
  SetText(resultHeader, SayTagged("txtMatchGone", "{0} has gone home", name));
  SetText(resultAmount, LostStake());
}

void PostGameUIController::ShowWon(int playerTrophyChange, int playerTrophyStreakBonus, int opponentTrophyChange,
                                   const std::shared_ptr<const ChestSlotInfo>& chest, bool slotsFull) {
  trophyChange = playerTrophyChange;
  WriteChange(playerPlusMinus, fmt::format("+{}", playerTrophyChange - playerTrophyStreakBonus), gainColour);
  WriteChange(opponentPlusMinus, std::to_string(opponentTrophyChange), lossColour);
  SetText(resultHeader, Say("Won"));
  Celebrate();
  ShowPart(trophyPlayerWin, playerTrophyChange >= 1);
  ShowPart(canvasMultiplayer, true);
  ShowPart(canvasMultiplayerWin, true);
  const GameController* game = GameController::Instance.Get();
  if (!game) return;

  SetText(resultAmount, howWon);  // the stake is part of the coins
  ShowPart(chestAdded, chest != nullptr);
  if (chest) {
    ShowChest(*chest, chestImage, chestName, chestRewardSlot);
  } else if (slotsFull && !GameController::IsInCustomMatch()) {
    ShowPart(chestRewardSlot, true);
    Chests::SetChestSprite(ChestType::SilverChest, chestImage.Get());
    ShowPart(chestSlotsFullBanner, true);
    SetText(chestName, Say("Slots Full"));
  } else {
    ShowPart(chestRewardSlot, false);
  }

  ShowPart(streakTrophiesContainer, playerTrophyStreakBonus >= 1);
  SetText(streakTrophies, fmt::format("+{}", playerTrophyStreakBonus));
  if (!GameController::IsBoostedGame()) return;
  SetText(gemsGranted, fmt::format("+{}", game->gemBoost));
  ShowPart(gemGrantContainer, true);
  ShowParts(boostedRewards, true);
}

void PostGameUIController::ShowChest(const ChestSlotInfo& chest, const Ref<Image>& image, const Ref<Text>& name,
                                     const Ref<SceneObject>& place) {
  const ChestInfo* info = Chests::Instance()->GetChestInfo(ChestType(chest.chestId), chest.arenaId);
  ShowPart(place, info != nullptr);
  if (!info) return;
  Chests::SetChestSprite(ChestType(chest.chestId), image.Get());
  SetText(name, Chests::ChestName(*info));
}

// The first matches: a chest, perhaps coins, and one button.
void PostGameUIController::ShowTutorial(const std::shared_ptr<const ChestSlotInfo>& chest) {
  const GameController* game = GameController::Instance.Get();
  const bool won = game && game->matchData.result == int(MatchResult::Win);
  const int coins = game ? game->currencyGrant : 0;
  ShowPart(canvasMultiplayerTutorial, true);
  ShowParts(party, won);
  SetText(resultHeader, won ? Say("Won") : Say("Lost"));
  if (won)
    Celebrate();
  else
    DriveHome();
  ShowPart(tutorialCoinsContainer, coins > 0);
  SetText(tutorialCoins, fmt::format("+{}", coins));
  const int trophies = won ? game->matchData.trophyDiff : 0;
  ShowPart(tutorialTrophiesContainer, trophies > 0);
  SetText(tutorialTrophies, fmt::format("+{}", trophies));
  for (const auto& part : {canvasMultiplayer, canvasMultiplayerLose}) ShowPart(part, !won);  // explains the loss
  for (const auto& part : {trophiesContainer, rewardsContainer}) ShowPart(part, false);
  SetText(lostTip, whyLost.empty() ? TipForNextTime() : whyLost);
  ShowPart(tutorialChest, chest != nullptr);
  if (chest) ShowChest(*chest, tutorialChestImage, tutorialChestName, tutorialChest);
}

void PostGameUIController::ShowSides() {
  if (const UserData* user = UserData::Instance.Get()) {
    const std::string name = user->Nickname().empty() ? SayTagged("txtMatchYou", "You") : user->Nickname();
    SetText(myName, TextStyles::ApplyUsernameStyle(name, user->IsBattlePassUnlocked()));
    ShowAvatar(myAvatar, user->CurrentAvatar());
  }
  if (const OpponentProfile* opponent = OpponentProfile::Instance.Get()) {
    SetText(theirName, TextStyles::ApplyUsernameStyle(opponent->nickname, opponent->isVip));
    ShowAvatar(theirAvatar, opponent->avatar);
  }
  ShowPart(reportButton, GameController::IsMultiplayerGame());
}

// An event has rewards of its own, so its matches show only how far the player has come in it.
void PostGameUIController::ShowTrophiesOrEvent() {
  const GameController* game = GameController::Instance.Get();
  const bool inEvent = game && game->matchType == MatchType::SpecialEvent && UserData::Instance;
  const bool ranked = game && GameController::IsPVPGame() && !GameController::IsInCustomMatch() && !game->IsPractice();
  ShowPart(trophiesContainer, ranked && endStateResult != Tie);
  ShowPart(opponentPlusMinus, ranked && endStateResult != Tie);
  ShowPart(eventContainer, inEvent);
  if (!inEvent) return;

  const UserData& player = *UserData::Instance;
  const EventID kind = EventID(game->SpecialEventID);
  const int losses = player.SpecialEventLoses(kind), maxLosses = player.SpecialEventMaxLoses(kind);
  if (endStateResult == Won)
    SetText(eventProgress, SayTagged("txtMatchEventWin", "Win {0} of {1}. Your reward is waiting!",
                                     player.SpecialEventWins(kind), player.SpecialEventMaxWins(kind)));
  else
    SetText(eventProgress, EventLoss(endStateResult == Tie, losses, maxLosses));

  const Sprite picture = endStateResult != Lost && AssetManager::Available()
                             ? AssetManager::Instance()->LoadSpecialEventImage(player.SpecialEventUniqueEventID(kind))
                             : nullptr;
  if (eventPicture && picture) eventPicture->picture = picture;
  ShowPart(eventPicture, picture != nullptr);
}

void PostGameUIController::ShowCoins() {
  const GameController* game = GameController::Instance.Get();
  if (!game) return;
  SetText(currencyGranted, fmt::format("+{}", game->currencyGrant));
  SetText(currencyMadeOf, endStateResult == Won ? SplitCoins(*game) : "");
  ShowPart(currencyGrantContainer, game->currencyGrant > 0);
  ShowPart(rewardsContainer, game->matchType != MatchType::SpecialEvent);
  const UserData* user = UserData::Instance.Get();
  const bool forCoins = endStateResult == Won && Stake() > 0;
  ShowPart(paidOut, forCoins && user && user->DailyWinCount() > UserData::maxDailyWinCount);
}

Routine PostGameUIController::WaitForPostGameAnimations() {
  co_await Seconds(optionsDelay);
  ShowPart(postGameOptions, true);
  const GameController* game = GameController::Instance.Get();
  const bool canWatch = GameAdManager::Available() && GameAdManager::Instance()->IsRewardedLoaded();
  ShowPart(boostButton, canWatch && game && game->CanBoostAfterwards());
}

void PostGameUIController::ShowMainMenu() {
  QvPrefs::SetInt("tutChestcomplete", 1);  // nothing reads it so far
  FadeToNewScene(menuScene, {0, 0, 0, 1}, 2);
}

void PostGameUIController::StartTutorial2() {
  QvPrefs::SetInt("tut2complete", 0);
  FadeToNewScene(menuScene, {0, 0, 0, 1}, 1);
}

void PostGameUIController::StartRematch() {
  auto* menu = StandardUIController::IfAvailable();
  if (GameController::Instance && menu) menu->StartMatchmaking(MatchType::Rematch, -1);  // −1 = no event
}

// The player may have left this screen by the time the ad ends.
void PostGameUIController::Boost() {
  GameController* game = GameController::Instance.Get();
  if (!game || !GameAdManager::Available()) return;
  const auto watched = [game, boost = game->BoostOfLastMatch(), screen = Ref(this)] {
    game->PostgameBoostGameOverEconomy(boost);
    if (screen) screen->ShowBoost();
  };
  const auto notWatched = [this] { Run(OfferBoostAgain()); };
  ShowPart(boostButton, false);
  GameAdManager::Instance()->ShowRewardedVideo({game, watched}, {this, notWatched});
}

// Waits for another ad, because the last one was used up even if it couldn't be shown.
Routine PostGameUIController::OfferBoostAgain() {
  co_await Until([] { return GameAdManager::Instance()->IsRewardedLoaded(); });
  ShowPart(boostButton, true);
}

void PostGameUIController::ShowBoost() {
  const GameController& game = *GameController::Instance;
  WriteChange(playerPlusMinus, fmt::format("+{}", game.trophyWin), gainColour);
  SetText(gemsGranted, fmt::format("+{}", game.gemBoost));
  ShowPart(gemGrantContainer, true);
  ShowParts(boostedRewards, true);
  ShowCoins();
}

void PostGameUIController::Report() {
  ShowPart(reportButton, false);
  GameController& game = *GameController::Instance;
  game.SendEventReportComplete(game.Event_Type(), game.Event_Type_2(), game.Event_Game_Mode_2(),
                               OpponentProfile::Instance ? OpponentProfile::Instance->nickname : "", "");
}

void PostGameUIController::OpenCanvas(SceneObject* canvasOpen) {
  if (canvasOpen) canvasOpen->SetActive(true);
}
void PostGameUIController::CloseCanvas(SceneObject* canvasClose) {
  if (canvasClose) canvasClose->SetActive(false);
}
void PostGameUIController::CloseAll() {
  for (const Ref<SceneObject>& canvas :
       {canvasMultiplayerGameOver, canvasMultiplayer, canvasMultiplayerWin, canvasMultiplayerTie, canvasMultiplayerLose,
        canvasMultiplayerTutorial, canvasTogether})
    ShowPart(canvas, false);
}
