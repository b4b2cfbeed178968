#include "game/cards/arenas/CanvasFindingOpponent.h"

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
#include "game/cards/windows/TextStyles.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "services/rooms/RoomClient.h"

REGISTER(CanvasFindingOpponent)

namespace {

// Their words are in tools/cards/data/texts.tsv alone: a tip without a row there stays empty.
constexpr const char* searchTips[] = {"txtTipStreets", "txtTipTaste", "txtTipGrow"};  // the first one is about duels
constexpr float rollFrom = 1100, rollSeconds = 0.5f, rollApart = 0.09f;               // units to the left, seconds
constexpr float dropFrom = 700, dropSeconds = 0.35f, dropApart = 0.12f;               // units above, seconds
constexpr int64_t ticksPerMillisecond = 10'000;
constexpr float flickSeconds = 0.12f, slowFlickSeconds = 0.22f;  // that each avatar is seen
constexpr float flicksAfterwards = 0.6f;                         // seconds after the opponent was found
constexpr float tapsFrom = 0.5f;                   // seconds: a second press of PLAY is not meant for this screen
constexpr float searchedFor = 1;                   // seconds until he may take whoever is free
constexpr float trucksSeen = 1, tasteSeen = 1.6f;  // seconds until all of them, and then their new numbers, are there
constexpr float prizeSeen = 0.6f;                  // seconds until it is counted
constexpr float tasteApart = 0.15f, tasteCounts = 0.4f;  // seconds
constexpr float growsAfter = 1.1f;                       // seconds, when all have rolled in
constexpr float rockSeconds = 1.1f, rockDegrees = 2.5f, rockApart = 0.17f;
constexpr const char* flicking = "avatars";  // the routine that shows them

// Lets a card glide to its present place. It starts `from` units away from there.
void ComeIn(const MatchCard& card, vec2 from, float delay, float seconds) {
  Rect* rect = Rect::Of(card.object);
  if (!rect) return;
  const vec2 place = rect->At();
  rect->SetAt(place + from);
  Tween::Of(rect).Wait(delay).Append(seconds, Ease::OutBack, [=](float t) { rect->SetAt(place + from * (1 - t)); });
}

// Their engines run while they wait.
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
    const bool there = i < lineUp.size() && lineUp[i].first;
    ShowPart(card, there);
    if (!there || !card) continue;
    card->Show(lineUp[i].first, lineUp[i].second.cardLevel);
    Rock(*card, rockApart * float(i));
  }
}

// To its own size, from that share of it.
void JumpFrom(const Component* part, float share) {
  constexpr float seconds = 0.5f;
  if (!part) return;
  Transform* shown = part->transform;
  Tween::Of(shown).Append(seconds, Ease::OutBack, [=](float t) { shown->SetScale(vec3(Lerp(share, 1, t))); });
}

// A truck that has grown since the last match comes as it was, and then jumps to its new strength.
void ShowGrowth(const Ref<MatchCard>& card, float delay) {
  Inventory* inventory = Inventory::IfAvailable();
  if (!inventory || !card || !card->Card()) return;
  const PlayerInfoStatic& grown = *card->Card();
  const auto before = inventory->levelsBefore.find(grown.id);
  const int now = card->Pull();
  if (before == inventory->levelsBefore.end() || grown.OverallAt(before->second) >= now) return;
  card->ShowPull(grown.OverallAt(before->second));
  Tween::Of(card.Get()).Wait(delay).Call([=, id = grown.id] {
    inventory->levelsBefore.erase(id);
    card->ShowPull(now);
    JumpFrom(card->pull.Get(), 1.9f);
    JumpFrom(card->truck.Get(), 0.6f);
  });
}

void ShowWho(const VersusSide& side, const std::string& name, bool isVip, int trophies) {
  Write(side.nickname, StandardUI::Scripts::Utils::TextStyles::ApplyUsernameStyle(name, isVip));
  Write(side.trophies, Format("<sprite=trophy> {0:N0}", trophies));
}

}  // namespace

int64_t CanvasFindingOpponent::Now() { return GameClock::UtcNowTicks(true) / ticksPerMillisecond; }

void CanvasFindingOpponent::ContinueFrom(const CanvasFindingOpponent& earlier) {
  continues = true;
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
  Run(FlickAvatars(), flicking);
  searching = isFinding;
  openedAt = Time::now;
  if (LocalizedText* words = hurryWords ? hurryWords->Get<LocalizedText>() : nullptr; words && isFinding)
    words->ShowTag("txtTapForAnybody", "Tap to play whoever is free!");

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
  const services::rooms::RoomClient::CurrentRoom* room =
      QvPhotonManager::Instance ? QvPhotonManager::Instance->Rooms().Room() : nullptr;
  ShowPart(searchingText, customGame);
  if (customGame) ShowPart(tip, false);  // the room's code is in its place
  if (customGame) Write(searchingText, room ? Say("Room Code: {0}", room->name) : Say("Connecting..."));
  const bool looksAround = searching && Time::now - openedAt < searchedFor;
  ShowPart(hurryWords, MayHurry() && !looksAround);
  if (cancelButton && cancelButton->Active() && ClosePress()) CancelMatchmaking();
}

// Somebody who plays elsewhere has to be waited for.
bool CanvasFindingOpponent::MayHurry() const {
  const bool settled = continues || Time::now - openedAt >= tapsFrom;
  return settled && !hurried && !customGame && !QvPhotonManager::OtherPlayer();
}

void CanvasFindingOpponent::Hurry() {
  if (!MayHurry()) return;
  hurried = true;
  if (!searching) return;
  StopRoutines();
  QvPhotonManager::LeaveRoom();
  StartBackupGameDueToNoMatchFound();
}

Routine CanvasFindingOpponent::FindOpponent(MatchType) {
  // Who has tapped waits only until he has seen what is new.
  const auto wait = [this](float seconds, float seen) {
    return Until([=, this, from = Time::now] { return Time::now - from >= (hurried ? seen : seconds); });
  };
  Later(hurried ? 0 : flicksAfterwards, &CanvasFindingOpponent::ShowOpponent);
  co_await wait(meetSeconds, trucksSeen);

  const GameController* game = GameController::Instance.Get();
  const int prize = game && game->currentArena ? Arena::Prize(game->currentArena->betAmount) : 0;
  ShowPart(canvasOpponentFound, true);
  ShowPart(canvasFindingOpponent, false);
  Tween::Of(this).Append(0.5f, Ease::OutCubic, [this, prize](float t) {
    Write(prizeAmount, Format("<sprite=1> {0:N0}", int(std::lround(float(prize) * t))));
  });
  const bool told = !hurried;  // else the match begins with it
  if (told) ShowTaste();
  co_await wait(planSeconds, told ? tasteSeen : prizeSeen);
  hurried = true;  // nothing is left to shorten

  // The screen stays until the match covers it, or the menu comes back: both take it away.
  if (!GameController::Instance) co_return;
  GameController::Instance->searchTime = TotalMatchSearchTime;  // the match is reported after this screen is destroyed
  GameController::Instance->StartGame("Main");
}

Routine CanvasFindingOpponent::CheckMatchFound(MatchType matchType) {
  const MenuTutorialController* guides = MenuTutorialController::IfAvailable();
  float patience = searchSeconds;
  if (guides && guides->OverrideMatchmakingTime()) patience = guides->GetMatchmakingTimeOverride();
  if (matchType == MatchType::SpecialEvent) patience = 0;  // events are played against the computer only
  co_await Seconds(patience);
  if (QvPhotonManager::OtherPlayer()) co_return;  // the match is under way
  QvPhotonManager::LeaveRoom();
  StartBackupGameDueToNoMatchFound();
}

void CanvasFindingOpponent::StartBackupGameDueToNoMatchFound() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  const GameController* game = GameController::Instance.Get();
  if (!menus || !game) return;
  const MatchRules rules = MatchRules::Of(game->matchType);
  if (rules.online) return menus->StartMatchmaking(rules.together ? MatchType::Coop : MatchType::New, -1);
  if (game->matchType == MatchType::SpecialEvent)
    return menus->StartMatchmaking(MatchType::SpecialEvent, game->SpecialEventID);
  ShowPart(menus->canvasMenu, true);
  menus->CloseWindow(object);
}

void CanvasFindingOpponent::CancelMatchmaking() {
  LogWarning("Cancelling matchmaking");
  customGame = false;  // else the code would be written again
  hurried = true;      // a tap can't bring the match any more
  StopRoutines();
  ShowPart(searchingText, true);
  Write(searchingText, Say("Cancelling search"));
  QvPhotonManager::LeaveRoom();
  ShowPart(cancelButton, false);
  CassettePlayer::Instance().Init();
  if (RoomSyncListener::Instance) RoomSyncListener::Instance->Cleanup();
  Scene::Load("StandardMenu");
}

void CanvasFindingOpponent::GiveUp(const std::string& why) {
  if (QvPhotonManager::Instance) QvPhotonManager::Instance->TellInMenu(why);
  CancelMatchmaking();
}

void CanvasFindingOpponent::ShowPlayer(bool isFinding) {
  const UserData* user = UserData::Instance.Get();
  if (user && UserData::FinishedLoading()) {
    ShowWho(player, user->Nickname(), user->IsBattlePassUnlocked(), user->TotalTrophies());
    CosmeticResources::ShowAvatar(player.avatar, user->CurrentAvatar());
  }
  const GameController* game = GameController::Instance.Get();
  // While nobody is found, the match knows only one side.
  if (isFinding && LineUps::Instance)
    ShowCards(player, LineUps::Instance->GetUserRoster());
  else if (game)
    ShowCards(player, game->GetMatchupRoster(true));
  ShowParts(opponent.cards, false);
  Write(opponent.nickname, Say("Looking for somebody..."));
  if (game && game->matchType != MatchType::SpecialEvent)  // which lends him trucks at other levels
    for (const Ref<MatchCard>& card : player.cards) ShowGrowth(card, continues ? 0 : growsAfter);
  if (continues) return;
  float delay = 0.1f;
  for (auto card = player.cards.rbegin(); card != player.cards.rend(); ++card, delay += rollApart)
    if (*card) ComeIn(**card, {-rollFrom, 0}, delay, rollSeconds);
}

void CanvasFindingOpponent::ShowArena(MatchType matchType) {
  const bool together = GameController::MatchIsCoop(matchType);
  const GameController* game = GameController::Instance.Get();
  // Friends, those who play together, and events have no stake. The arena may still be that of the match before.
  const bool staked = MatchRules::Of(matchType).entry == MatchRules::Entry::Coins && !customGame;
  const bool known = staked && game && game->currentArena && !game->currentArena->image.empty();
  ShowPart(prize, known);
  Write(versus, together ? "+" : "VS");
  ShowPart(arenaPicture, known);
  ShowPart(arenaName, known);
  if (!known) return;
  Write(arenaName, game->currentArena->Name());
  if (arenaPicture)
    Guard("CanvasFindingOpponent",
          [&] { arenaPicture->picture = Texture::Load("Sprites/Arenas/" + game->currentArena->image); });
}

void CanvasFindingOpponent::ShowTip(bool together) {
  constexpr const char* shownTips = "SearchTips";
  if (tipNumber < 0) {
    tipNumber = QvPrefs::GetInt(shownTips);
    QvPrefs::SetInt(shownTips, (tipNumber + 1) % int(std::size(searchTips)));
  }
  if (together) tipNumber = std::max(tipNumber, 1);
  Write(tip, LocalizationManager::Translate(searchTips[size_t(tipNumber) % std::size(searchTips)], ""));
}

// Until the opponent is known, avatars change quickly in his place.
Routine CanvasFindingOpponent::FlickAvatars() {
  const AvatarDB* all = CosmeticResources::Avatars();
  if (!all || all->avatarCosmetics.empty() || !opponent.avatar) co_return;
  ShowPart(unknownMark, false);
  for (size_t last = 0;;) {
    const size_t next = size_t(Random::Range(0, int(all->avatarCosmetics.size())));
    last = next == last ? (next + 1) % all->avatarCosmetics.size() : next;
    CosmeticResources::ShowAvatar(opponent.avatar, all->avatarCosmetics[last].avatarId);
    co_await Seconds(GameController::Instance && GameController::Instance->OtherPlayerJoinedMultiplayerRoom()
                         ? slowFlickSeconds
                         : flickSeconds);
  }
}

void CanvasFindingOpponent::Expect(const std::string& nickname, int avatar, int trophies) {
  StopRoutine(flicking);
  ShowPart(unknownMark, false);
  ShowWho(opponent, nickname, false, trophies);
  CosmeticResources::ShowAvatar(opponent.avatar, avatar);
}

void CanvasFindingOpponent::ShowOpponent() {
  StopRoutine(flicking);
  const OpponentProfile* profile = OpponentProfile::Instance.Get();
  const GameController* game = GameController::Instance.Get();
  if (!profile || !game) return;
  ShowPart(unknownMark, false);
  ShowWho(opponent, profile->nickname, profile->isVip, profile->trophies);
  CosmeticResources::ShowAvatar(opponent.avatar, profile->avatar);
  if (opponent.avatar) {
    Transform* face = opponent.avatar->transform;
    Tween::Of(face).Append(0.3f, Ease::OutBack, [=](float t) { face->SetScale(vec3(Lerp(1.3f, 1, t))); });
  }
  ShowCards(opponent, game->GetMatchupRoster(false));
  for (const Ref<MatchCard>& card : opponent.cards)
    if (card) card->ShowPull(int(std::lround(float(card->Pull()) * game->StrengthOfOpponent())));
  float delay = 0.15f;
  for (const Ref<MatchCard>& card : opponent.cards) {
    if (card) ComeIn(*card, {0, dropFrom}, delay, dropSeconds);
    delay += dropApart;
  }
}

// One kind of truck after the other gets its new number, on both sides at once.
void CanvasFindingOpponent::ShowTaste() {
  GameController* game = GameController::Instance.Get();
  if (!game) return;
  game->tasteShown = true;
  AudioManager::PlaySFX("Match_Taste");
  std::map<int, std::string, std::greater<>> loved;  // the most loved first, as the match shows it
  float delay = 0;
  for (size_t i = 0; i < player.cards.size(); ++i) {
    for (const VersusSide* side : {&player, &opponent}) {
      const Ref<MatchCard> card = i < side->cards.size() ? side->cards[i] : nullptr;
      if (!card || !card->Card()) continue;
      const int taste = game->TasteOf(card->Card()->type);
      card->RunUp(taste, tasteCounts, delay);
      if (taste > 0 && side == &player)
        loved[taste] = fmt::format("   <sprite={}> +{}", card->kindIcons[card->Card()->type], taste);
    }
    delay += tasteApart;
  }
  std::string line = LocalizationManager::Translate("txtMatchTaste", "This time the bay loves");
  for (const auto& [taste, words] : loved) line += words;
  Write(tip, fmt::format("<style=D4><color=#FFFFFF>{}</color></style>", line));
}
