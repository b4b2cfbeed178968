#include "game/cards/arenas/CanvasFindingOpponent.h"

#include "engine/interface/Theme.h"
#include "engine/motion/Tween.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/MatchCard.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/RoomSyncListener.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "services/rooms/RoomClient.h"

REGISTER(CanvasFindingOpponent)

namespace {

// The texts exist only in tools/cards/data/texts.tsv: a tip without a row there stays empty. Co-op matches skip the
// first one, which is about duels.
constexpr const char* searchTips[] = {"txtTipStreets", "txtTipTaste", "txtTipGrow"};
constexpr float rollInDistance = 1100;  // units; the player's trucks come in from the left
constexpr float rollInSeconds = 0.5f;
constexpr float rollInStagger = 0.09f;  // seconds between two trucks
constexpr float firstTruckSeen = 0.2f;  // seconds after the screen opens; the search ends sooner in events
constexpr float dropInDistance = 700;   // units; the opponent's trucks come in from above
constexpr float dropInSeconds = 0.35f;
constexpr float dropInStagger = 0.12f;  // seconds between two trucks
constexpr int64_t ticksPerMillisecond = 10'000;
// Seconds that each avatar is shown: slower once an opponent has joined.
constexpr float flickSeconds = 0.12f, slowFlickSeconds = 0.22f;
constexpr float revealDelay = 0.6f;      // seconds that the avatars keep changing after an opponent was found
constexpr float ignoreTapsFor = 0.5f;    // seconds; a second press of PLAY isn't meant for this screen
constexpr float tapHintDelay = 1;        // seconds of searching before the player is told that a tap starts the match
constexpr float minMeetSeconds = 1;      // even after a tap: all trucks have to come in
constexpr float minTasteSeconds = 1.6f;  // even after a tap: all trucks have to show their taste bonus
constexpr float minPrizeSeconds = 0.6f;  // even after a tap: the prize has to be counted
constexpr float tasteStagger = 0.15f;    // seconds between two types of trucks
constexpr float tasteCountSeconds = 0.4f;
constexpr float growthDelay = 1.1f;  // seconds until all trucks have come in
constexpr float rockSeconds = 1.1f, rockDegrees = 2.5f, rockStagger = 0.17f;
constexpr const char* flickRoutine = "avatars";

// Moves a card to its current position, starting `from` units away.
void SlideIn(const MatchCard& card, vec2 from, float delay, float seconds) {
  Rect* rect = Rect::Of(card.object);
  if (!rect) return;
  const vec2 target = rect->At();
  rect->SetAt(target + from);
  Tween::Of(rect).Wait(delay).Append(seconds, Ease::OutBack, [=](float t) { rect->SetAt(target + from * (1 - t)); });
}

// Rocks a truck as if its engine were running.
void Rock(const MatchCard& card, float delay) {
  if (!card.truck) return;
  Transform* truck = card.truck->transform;
  Tween::Of(truck).Wait(delay).Call([=] {
    Tween::Of(truck)
        .Append(rockSeconds, Ease::Linear,
                [=](float t) { truck->SetAngles({0, 0, rockDegrees * std::sin(2 * pi * t)}); })
        .Loop();
  });
}

void ShowCards(const VersusSide& side, const MatchupList& lineUp) {
  for (size_t i = 0; i < side.cards.size(); ++i) {
    const Ref<MatchCard>& card = side.cards[i];
    const bool hasCard = i < lineUp.size() && lineUp[i].first;
    ShowPart(card, hasCard);
    if (!hasCard || !card) continue;
    card->Show(lineUp[i].first, lineUp[i].second.cardLevel);
    Rock(*card, rockStagger * float(i));
  }
}

// Scales a part from `startScale` back to 1.
void ScaleBackFrom(const Component* part, float startScale) {
  constexpr float seconds = 0.5f;
  if (!part) return;
  Transform* shown = part->transform;
  Tween::Of(shown).Append(seconds, Ease::OutBack, [=](float t) { shown->SetScale(vec3(Lerp(startScale, 1, t))); });
}

// Shows a truck that was upgraded since the last match with its old pull first, and then with the new one.
void ShowGrowth(const Ref<MatchCard>& card, float delay) {
  Inventory* inventory = Inventory::IfAvailable();
  if (!inventory || !card || !card->Card()) return;
  const PlayerInfoStatic& grown = *card->Card();
  const auto lastSeen = inventory->lastSeenLevels.find(grown.id);
  if (lastSeen == inventory->lastSeenLevels.end()) return;
  const int oldPull = grown.OverallAt(lastSeen->second), newPull = card->Pull();
  if (oldPull >= newPull) return;
  card->ShowPull(oldPull);
  Tween::Of(card.Get()).Wait(delay).Call([=, id = grown.id] {
    inventory->lastSeenLevels.erase(id);
    card->ShowPull(newPull);
    ScaleBackFrom(card->pull.Get(), 1.9f);
    ScaleBackFrom(card->truck.Get(), 0.6f);
  });
}

void ShowProfile(const VersusSide& side, const std::string& name, bool isVip, int trophies) {
  SetText(side.nickname, StandardUI::Scripts::Utils::TextStyles::ApplyUsernameStyle(name, isVip));
  SetText(side.trophies, Format("<sprite=trophy> {0:N0}", trophies));
}

}  // namespace

int64_t CanvasFindingOpponent::Now() { return GameClock::UtcNowTicks() / ticksPerMillisecond; }

void CanvasFindingOpponent::ContinueFrom(const CanvasFindingOpponent& earlier) {
  isContinuation = Time::now - earlier.openedAt > firstTruckSeen;
  tipNumber = earlier.tipNumber;
  TotalMatchSearchTime = earlier.TotalMatchSearchTime;
  startCheckMatchFoundTime = earlier.startCheckMatchFoundTime;
  hurried = earlier.hurried;
}

void CanvasFindingOpponent::Initialize(MatchType matchType, bool isFinding, bool custom, int) {
  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  customGame = custom;
  ShowPart(cancelButton, isFinding && !(guides && guides->HideCancelButton()));
  ShowPart(canvasFindingOpponent, true);
  ShowPart(canvasOpponentFound, false);
  ShowPlayer(isFinding);
  ShowArena(matchType);
  ShowTip(GameController::MatchIsCoop(matchType));
  if (!custom) Run(FlickAvatars(), flickRoutine);
  phase = isFinding ? Phase::Searching : Phase::ShowingOpponent;
  openedAt = Time::now;
  LocalizedText* words = hurryWords ? hurryWords->Get<LocalizedText>() : nullptr;
  if (words && isFinding) words->ShowTag("txtTapForAnybody", "Tap to play whoever is free!");

  if (!isFinding) {
    Run(FindOpponent(matchType));
    return;
  }
  if (GameController* game = GameController::Instance.Get()) {
    game->ClearMatchData();
    game->SetOtherPlayerJoinedMultiplayerRoom(false);
  }
  startCheckMatchFoundTime = Now();
  if (!custom) Run(CheckMatchFound(matchType));
}

void CanvasFindingOpponent::OnUpdate() {
  // Once the phase is Done, this text may say "Cancelling search".
  if (phase != Phase::Done) ShowPart(searchingText, customGame);
  if (customGame) {
    ShowPart(tip, false);  // the room code takes its place
    const auto* room = QvPhotonManager::Instance ? QvPhotonManager::Instance->Rooms().Room() : nullptr;
    SetText(searchingText, room ? Say("Room Code: {0}", room->name) : Say("Connecting..."));
  }
  const bool tooEarly = phase == Phase::Searching && Time::now - openedAt < tapHintDelay;
  ShowPart(hurryWords, MayHurry() && !tooEarly);
  if (cancelButton && cancelButton->Active() && ClosePress()) CancelMatchmaking();
}

// A tap can't cut short the wait for a friend, or for a player who has already joined.
bool CanvasFindingOpponent::MayHurry() const {
  const bool acceptsTaps = isContinuation || Time::now - openedAt >= ignoreTapsFor;
  return acceptsTaps && !hurried && phase != Phase::Done && !customGame && !QvPhotonManager::OtherPlayer();
}

void CanvasFindingOpponent::Hurry() {
  if (!MayHurry()) return;
  hurried = true;
  if (phase != Phase::Searching) return;
  StopRoutines();
  QvPhotonManager::LeaveRoom();
  StartBackupGameDueToNoMatchFound();
}

Routine CanvasFindingOpponent::FindOpponent(MatchType) {
  const auto wait = [this](float seconds, float minSeconds) {
    return Until([=, this, from = Time::now] { return Time::now - from >= (hurried ? minSeconds : seconds); });
  };
  const bool atOnce = hurried || GameController::IsInCustomMatch();  // a friend wasn't searched for
  Later(atOnce ? 0 : revealDelay, &CanvasFindingOpponent::ShowOpponent);
  co_await wait(meetSeconds, minMeetSeconds);

  const GameController* game = GameController::Instance.Get();
  const int prize = game && game->currentArena ? Arena::Prize(game->currentArena->betAmount) : 0;
  ShowPart(canvasOpponentFound, true);
  ShowPart(canvasFindingOpponent, false);
  Tween::Of(this).Append(0.5f, Ease::OutCubic, [this, prize](float t) {
    SetText(prizeAmount, Format("<sprite=1> {0:N0}", int(std::lround(float(prize) * t))));
  });
  const bool showsTaste = !hurried;  // otherwise the match shows it when it starts
  if (showsTaste) ShowTaste();
  co_await wait(planSeconds, showsTaste ? minTasteSeconds : minPrizeSeconds);
  phase = Phase::Done;

  // This screen stays open until the match or the menu replaces it.
  if (!GameController::Instance) co_return;
  GameController::Instance->searchTime = TotalMatchSearchTime;  // the match is reported after this screen is destroyed
  GameController::Instance->StartGame("Main");
}

Routine CanvasFindingOpponent::CheckMatchFound(MatchType matchType) {
  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  float timeout = searchSeconds;
  if (guides && guides->OverrideMatchmakingTime()) timeout = guides->GetMatchmakingTimeOverride();
  if (matchType == MatchType::SpecialEvent) timeout = 0;  // the opponent is always the computer
  co_await Seconds(timeout);
  if (QvPhotonManager::OtherPlayer()) co_return;  // another player has joined
  QvPhotonManager::LeaveRoom();
  StartBackupGameDueToNoMatchFound();
}

// Lets the computer play instead, or returns to the menu if matches of this type never search for opponents.
void CanvasFindingOpponent::StartBackupGameDueToNoMatchFound() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  const GameController* game = GameController::Instance.Get();
  if (!menus || !game) return;
  const MatchRules rules = MatchRules::Of(game->matchType);
  constexpr int noEvent = -1;
  if (rules.online) return menus->StartMatchmaking(rules.coop ? MatchType::Coop : MatchType::New, noEvent);
  if (game->matchType == MatchType::SpecialEvent)
    return menus->StartMatchmaking(MatchType::SpecialEvent, game->SpecialEventID);
  ShowPart(menus->canvasMenu, true);
  menus->CloseWindow(object);
}

void CanvasFindingOpponent::CancelMatchmaking() {
  LogWarning("Cancelling matchmaking");
  customGame = false;  // otherwise OnUpdate() would overwrite the text below
  phase = Phase::Done;
  StopRoutines();
  ShowPart(searchingText, true);
  SetText(searchingText, Say("Cancelling search"));
  QvPhotonManager::LeaveRoom();
  ShowPart(cancelButton, false);
  CassettePlayer::Instance().Init();
  if (RoomSyncListener::Instance) RoomSyncListener::Instance->Cleanup();
  Scene::Load("StandardMenu");
}

void CanvasFindingOpponent::GiveUp(const std::string& why) {
  if (QvPhotonManager::Instance) QvPhotonManager::Instance->ToastInNextMenu(why);
  CancelMatchmaking();
}

void CanvasFindingOpponent::ShowPlayer(bool isFinding) {
  const UserData* user = UserData::Instance.Get();
  if (user && UserData::FinishedLoading()) {
    ShowProfile(player, user->Nickname(), user->IsBattlePassUnlocked(), user->TotalTrophies());
    CosmeticResources::ShowAvatar(player.avatar, user->CurrentAvatar());
  }
  const GameController* game = GameController::Instance.Get();
  // The match has no line-ups until an opponent is found.
  if (isFinding && LineUps::Instance)
    ShowCards(player, LineUps::Instance->GetUserRoster());
  else if (game)
    ShowCards(player, game->GetMatchupRoster(/*isPlayer*/ true));
  ShowParts(opponent.cards, false);
  SetText(opponent.nickname, customGame ? Say("Waiting for your friend...") : Say("Looking for players..."));
  if (game && game->matchType != MatchType::SpecialEvent)  // events lend the player trucks at other levels
    for (const Ref<MatchCard>& card : player.cards) ShowGrowth(card, isContinuation ? 0 : growthDelay);
  if (isContinuation) return;
  float delay = 0.1f;
  for (auto card = player.cards.rbegin(); card != player.cards.rend(); ++card, delay += rollInStagger)
    if (*card) SlideIn(**card, {-rollInDistance, 0}, delay, rollInSeconds);
}

void CanvasFindingOpponent::ShowArena(MatchType matchType) {
  const bool coop = GameController::MatchIsCoop(matchType);
  const GameController* game = GameController::Instance.Get();
  // Only matches that cost coins have an arena. In others, `currentArena` may still be that of the last match.
  const bool staked = MatchRules::Of(matchType).entry == MatchRules::Entry::Coins && !customGame;
  const bool hasArena = staked && game && game->currentArena && !game->currentArena->image.empty();
  ShowPart(prize, hasArena);
  SetText(versus, coop ? "+" : "VS");
  if (coop && opponent.nickname) opponent.nickname->colour = Theme::ColourNamed("level");  // as in the match
  ShowPart(arenaPicture, hasArena);
  ShowPart(arenaName, hasArena);
  if (!hasArena) return;
  SetText(arenaName, game->currentArena->Name());
  if (arenaPicture)
    Guard("CanvasFindingOpponent",
          [&] { arenaPicture->picture = Texture::Load("Sprites/Arenas/" + game->currentArena->image); });
}

void CanvasFindingOpponent::ShowTip(bool coop) {
  constexpr const char* shownTips = "SearchTips";
  if (tipNumber < 0) {
    tipNumber = QvPrefs::GetInt(shownTips);
    QvPrefs::SetInt(shownTips, (tipNumber + 1) % int(std::size(searchTips)));
  }
  if (coop) tipNumber = std::max(tipNumber, 1);
  SetText(tip, SayTagged(searchTips[size_t(tipNumber) % std::size(searchTips)], ""));
}

// Flicks through random avatars until the opponent is known.
Routine CanvasFindingOpponent::FlickAvatars() {
  const AvatarDB* avatars = CosmeticResources::Avatars();
  if (!avatars || avatars->avatarCosmetics.empty() || !opponent.avatar) co_return;
  ShowPart(unknownMark, false);
  size_t shown = 0;
  for (;;) {
    const size_t next = size_t(Random::Range(0, int(avatars->avatarCosmetics.size())));
    shown = next == shown ? (next + 1) % avatars->avatarCosmetics.size() : next;  // never the same twice in a row
    CosmeticResources::ShowAvatar(opponent.avatar, avatars->avatarCosmetics[shown].avatarId);
    const GameController* game = GameController::Instance.Get();
    co_await Seconds(game && game->OtherPlayerJoinedMultiplayerRoom() ? slowFlickSeconds : flickSeconds);
  }
}

void CanvasFindingOpponent::Expect(const std::string& nickname, int avatar, int trophies) {
  StopRoutine(flickRoutine);
  ShowPart(unknownMark, false);
  ShowProfile(opponent, nickname, /*isVip*/ false, trophies);
  CosmeticResources::ShowAvatar(opponent.avatar, avatar);
}

void CanvasFindingOpponent::ShowOpponent() {
  StopRoutine(flickRoutine);
  const OpponentProfile* profile = OpponentProfile::Instance.Get();
  const GameController* game = GameController::Instance.Get();
  if (!profile || !game) return;
  ShowPart(unknownMark, false);
  ShowProfile(opponent, profile->nickname, profile->isVip, profile->trophies);
  CosmeticResources::ShowAvatar(opponent.avatar, profile->avatar);
  if (opponent.avatar) {
    Transform* face = opponent.avatar->transform;
    Tween::Of(face).Append(0.3f, Ease::OutBack, [=](float t) { face->SetScale(vec3(Lerp(1.3f, 1, t))); });
  }
  ShowCards(opponent, game->GetMatchupRoster(/*isPlayer*/ false));
  for (const Ref<MatchCard>& card : opponent.cards)
    if (card) card->ShowPull(int(std::lround(float(card->Pull()) * game->StrengthOfOpponent())));
  float delay = 0.15f;
  for (const Ref<MatchCard>& card : opponent.cards) {
    if (card) SlideIn(*card, {0, dropInDistance}, delay, dropInSeconds);
    delay += dropInStagger;
  }
}

// Adds the taste bonus to one type of truck after the other, on both sides at once.
void CanvasFindingOpponent::ShowTaste() {
  GameController* game = GameController::Instance.Get();
  if (!game) return;
  game->tasteShown = true;
  AudioManager::PlaySFX("Match_Taste");
  std::map<int, std::string, std::greater<>> bonusTexts;  // highest bonus first, as in the match
  float delay = 0;
  for (size_t i = 0; i < player.cards.size(); ++i) {
    for (const VersusSide* side : {&player, &opponent}) {
      const Ref<MatchCard> card = i < side->cards.size() ? side->cards[i] : nullptr;
      if (!card || !card->Card()) continue;
      const int taste = game->TasteOf(card->Card()->type);
      card->CountUpTaste(taste, tasteCountSeconds, delay);
      if (taste > 0 && side == &player)
        bonusTexts[taste] = fmt::format("   <sprite={}> +{}", card->kindIcons[card->Card()->type], taste);
    }
    delay += tasteStagger;
  }
  std::string line = SayTagged("txtMatchTaste", "The bay's in the mood for");
  for (const auto& [taste, words] : bonusTexts) line += words;
  SetText(tip, fmt::format("<style=D4><color=#FFFFFF>{}</color></style>", line));
}
