#include "game/cards/matches/streets/MatchScreen.h"

#include <set>

#include "engine/draw/Texture.h"
#include "engine/play/PlayScript.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/controller/LosingStreak.h"
#include "game/cards/matches/emotes/EmoteDisplayManager.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/matches/streets/PostGameUIController.h"
#include "game/cards/matches/streets/StreetMusic.h"
#include "game/cards/matches/streets/StreetWire.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/events/EventID.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/GenericPopup.h"
#include "game/cards/windows/SceneChange.h"
#include "game/cards/windows/texts/TextStyles.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/ui/Fader.h"

REGISTER(MatchScreen)

namespace {

constexpr size_t remembered = 6;  // opponents learn the player's habits from this many matches
constexpr int habitCount = 2;     // an order of trucks that was used in this many of these matches is a habit
// Where the orders are stored: by the number of guests in the streets, and by the streets' positions
constexpr const char *byGuestsKey = "MatchOrders", *byStreetKey = "MatchOrdersByStreet";
constexpr float beginnerMistakes = 0.65f;  // fraction of the streets that an opponent misjudges against a new player
constexpr int beginnerTrophies = 60;       // number of trophies from which opponents don't misjudge any
constexpr float betweenStreets = 28;       // canvas units
constexpr int alarmSeconds = 3;            // at the end of a street, in which the clock ticks and turns red
constexpr Colour alarmColour{0.95f, 0.16f, 0.25f};
constexpr Colour trailingPlate{0.07f, 0.1f, 0.19f}, leadingText{0.08f, 0.07f, 0.02f};
constexpr float mixDuration = 1;     // seconds
constexpr float mixPause = 0.3f;     // seconds
constexpr float resultAfter = 0.2f;  // seconds, once the last street is over
// In co-op, seconds until the last truck is sent automatically, as there is nothing left to choose.
constexpr float lastTruckDelay = 0.6f;
constexpr int showdownGap = 1;          // the last trucks' pull differs by no more than this
constexpr float shakeDuration = 0.35f;  // seconds
constexpr float firstHopDelay = 1.5f;   // seconds until the trucks start to hop, on the first street of the first match
constexpr float hopDelay = 4;           // seconds, on other streets
constexpr float scoreJump = 0.2f;       // extra scale of a score when a guest arrives
constexpr float scoreJumpSeconds = 0.22f;

StreetMatch::Kind KindOfMatch(const GameController& game) {
  const MatchType type = game.matchType;
  if (type == MatchType::Tutorial) return StreetMatch::Kind::First;
  if (type == MatchType::SpecialEvent && EventID(game.SpecialEventID) == EventID::Mirror)
    return StreetMatch::Kind::Mirror;
  return GameController::MatchIsCoop(type) ? StreetMatch::Kind::Together : StreetMatch::Kind::Duel;
}

StreetMatch::LineUp LineUpOf(const MatchupList& roster, float strength) {
  StreetMatch::LineUp trucks;
  for (size_t i = 0; i < std::min(roster.size(), trucks.size()); ++i)
    trucks[i] = StreetMatch::Make(*roster[i].first, roster[i].second.cardLevel, strength);
  return trucks;
}

// Each order is stored as a number, with the ranks as digits.
void AddToHistory(const char* key, const StreetComputer::Order& order) {
  std::vector<int> orders = QvPrefs::GetIntArr(key);
  int digits = 0;
  for (const int rank : order) digits = 10 * digits + rank;
  orders.insert(orders.begin(), digits);
  orders.resize(std::min(orders.size(), remembered));
  QvPrefs::SetIntArr(key, orders);
}

std::vector<StreetComputer::Order> LoadHabits(const char* key) {
  const std::vector<int> orders = QvPrefs::GetIntArr(key);
  std::vector<StreetComputer::Order> habits;
  for (int digits : std::set(orders.begin(), orders.end())) {
    if (std::ranges::count(orders, digits) < habitCount) continue;
    StreetComputer::Order& order = habits.emplace_back();
    for (size_t i = order.size(); i-- > 0; digits /= 10) order[i] = digits % 10;
  }
  return habits;
}

std::string ScoreText(int guests) {
  const std::string goal = guests < StreetMatch::guestsToWin ? fmt::format("/{}", StreetMatch::guestsToWin) : "";
  return fmt::format("{}<size=40>{} <sprite=people></size>", guests, goal);
}

}  // namespace

StreetMatch MatchScreen::NewMatch(const GameController& game) {
  StreetMatch::LineUp first = LineUpOf(game.GetMatchupRoster(true), 1);
  StreetMatch::LineUp second = LineUpOf(game.GetMatchupRoster(false), game.StrengthOfOpponent());
  if (!GameController::IsPlayerHost()) std::swap(first, second);
  return {KindOfMatch(game), first, second, game.MatchSeed(), game.matchType == MatchType::Tutorial2};
}

StreetComputer::Manner MatchScreen::OpponentManner(const GameController& game) {
  StreetComputer::Manner manner;
  if (const UserData* user = UserData::Instance.Get())
    manner.mistakeChance = beginnerMistakes * Clamp01(1 - float(user->TotalTrophies()) / beginnerTrophies);
  const bool ignoresHabits =
      game.matchType == MatchType::Tutorial2 || (game.matchType == MatchType::New && LosingStreak::IsOpponentEasy());
  if (!ignoresHabits) manner.habits = {LoadHabits(byGuestsKey), LoadHabits(byStreetKey)};
  return manner;
}

void MatchScreen::RememberOrder(const StreetMatch& match, int side) {
  StreetComputer::Order byGuests, byStreet;
  // The last truck may not have been sent. Its rank is what remains after subtracting those of the other four.
  int lastRank = 0 + 1 + 2 + 3 + 4;
  for (size_t i = 0; i < byStreet.size(); ++i) {
    const StreetMatch::Street& street = match.Streets()[i];
    const int rank = i + 1 < byStreet.size() ? match.Rank(side, street.picks[side]) : lastRank;
    byStreet[i] = byGuests[street.OwnGuests() - 1] = rank;
    lastRank -= rank;
  }
  AddToHistory(byGuestsKey, byGuests);
  AddToHistory(byStreetKey, byStreet);
}

void MatchScreen::OnStart() {
  const GameController* game = GameController::Instance.Get();
  if (!game || game->Matchup().size() < 2 * size_t(StreetMatch::size)) return;  // the screen is shown without a match
  Prepare();
  Run(Play());
}

void MatchScreen::Prepare() {
  const GameController& game = *GameController::Instance;
  const UserData* user = UserData::Instance.Get();
  const MatchType type = game.matchType;
  me = GameController::IsPlayerHost() ? 0 : 1;

  match = std::make_unique<StreetMatch>(NewMatch(game));
  const StreetComputer::Manner manner = OpponentManner(game);
  if (GameController::IsMultiplayerMatchtype(type))
    opponent = std::make_unique<RemoteOpponent>(me, *match);
  else if (CassettePlayer::UseAndReady())
    opponent = std::make_unique<RecordedOpponent>(Other(), manner, Random::Next());
  else
    opponent = std::make_unique<ComputerOpponent>(Other(), manner, Random::Next());

  for (size_t i = 0; i < hand.size(); ++i) {
    const auto [card, state] = game.GetMatchupRoster(true)[i];
    hand[i]->card->Show(card, state.cardLevel);
    hand[i]->onClick.Add(this, [this, i] { Send(int(i)); });
  }
  for (size_t i = 0; i < theirCards.size(); ++i) {
    const auto [card, state] = game.GetMatchupRoster(false)[i];
    theirCards[i]->Show(card, state.cardLevel);
    const StreetMatch::Truck& truck = match->Trucks(Other())[i];  // the first match changes their pull
    theirCards[i]->ShowPull(truck.pull - match->TasteOf(truck.kind));
  }
  for (size_t kind = 0; kind < tasteChips.size(); ++kind)
    SetText(tasteChips[kind], fmt::format("+{}", match->TasteOf(int(kind))));
  ShowOpponent();
  if (IsOrderNew()) mixed = 0;
  ShowStreets();
  ShowCrowds();
  if (game.tasteShown || type == MatchType::Tutorial) PlaceTaste();
  if (type == MatchType::Tutorial) {  // the taste is only explained in the second match
    for (const Ref<Text>& chip : tasteChips) ShowPart(chip->object->Parent(), false);
    SortByPull(0);
  }
  ShowPart(hintPlate, false);
  ShowPart(leaveButton, type != MatchType::Tutorial);
  ShowPart(clock, type != MatchType::Tutorial);  // the first match has no time limit
  if (clock) clockColour = clock->Get<Image>()->colour;
  SetText(myCaption, SayTagged("txtMatchYou", "You"));
  if (IsCoop()) {
    SetText(myCaption, SayTagged("txtStreetsFed", "Fed"));
    SetText(theirCaption, SayTagged("txtStreetsHungry", "Hungry"));
    if (Image* plate = opponentAvatar->object->Parent()->Get<Image>()) plate->border = tiles.front()->partnerColour;
  }
  if (emotes && user) emotes->InitializeEmoteButtons(user->CurrentEmotes());
  for (const Ref<StreetTile>& tile : tiles)
    tile->guestLanded.Add(this, [this, tile] {
      if (IsCoop()) return;
      if (lastArrival != Time::now) AudioManager::PlaySFX("Match_Hop");
      lastArrival = Time::now;
      const bool isMine = tile->Winner() > 0;
      (isMine ? shownMine : shownTheirs) += 1;
      (isMine ? myJump : theirJump) = 1;
      ShowCrowds();
    });
}

void MatchScreen::ShowOpponent() {
  const OpponentProfile* profile = OpponentProfile::Instance.Get();
  if (!profile) return;
  const std::string name =
      StandardUI::Scripts::Utils::TextStyles::ApplyUsernameStyle(profile->nickname, profile->isVip);
  SetText(opponentName, name);
  SetText(theirCaption, profile->nickname);
  SetText(opponentTrophies, Format("<sprite=trophy> {0:N0}", profile->trophies));
  PostGameUIController::ShowAvatar(opponentAvatar, profile->avatar);
}

// The five streets of the current round.
void MatchScreen::ShowStreets() {
  const int first = match->StreetIndex() / StreetMatch::size * StreetMatch::size;
  for (int i = 0; i < StreetMatch::size; ++i) TileOf(i).Wait(match->Streets()[first + i], IsCoop());
  PlaceStreets();
}

void MatchScreen::PlaceStreets() {
  float width = betweenStreets * float(tiles.size() - 1);
  for (const Ref<StreetTile>& tile : tiles) width += tile->Width();
  const vec2 jolt = shake * vec2(std::sin(float(Time::now) * 71), std::sin(float(Time::now) * 53));
  float left = -width / 2;
  for (size_t i = 0; i < tiles.size(); ++i) {
    const float step = tiles[i]->Width() + betweenStreets;
    float centre = left + tiles[i]->Width() / 2;
    // In the order of the first matches, the street with 3 guests is in the middle.
    if (mixed < 1) centre = glm::mix(step * float(match->Streets()[i].worth - 3), centre, mixed);
    static_cast<Rect&>(*tiles[i]->transform).SetAt(vec2(centre, streetsHeight) + jolt);
    left += step;
  }
}

void MatchScreen::ShowCrowds() {
  if (IsCoop()) {
    SetText(myCrowds, fmt::format("{} <size=40><sprite=together></size>", match->FedStreets()));
    return SetText(theirCrowds, fmt::format("{}/{}", match->HungryStreets(), StreetMatch::maxHungryStreets));
  }
  SetText(myCrowds, ScoreText(shownMine));
  SetText(theirCrowds, ScoreText(shownTheirs));
  ShowLead(myCaption, myCrowds, 1, shownMine > shownTheirs);
  ShowLead(theirCaption, theirCrowds, -1, shownTheirs > shownMine);
}

// Fills the plate of the leading side with its colour.
void MatchScreen::ShowLead(const Ref<Text>& caption, const Ref<Text>& guests, int who, bool leads) {
  Image* plate = guests ? guests->object->Parent()->Get<Image>() : nullptr;
  if (!plate || tiles.empty()) return;
  const Tint own = tiles.front()->ColourOf(who);
  plate->colour = leads ? own : Tint(trailingPlate);
  for (const Ref<Text>& words : {caption, guests})
    if (words) words->colour = leads ? Tint(leadingText) : own;
}

std::shared_ptr<Texture> MatchScreen::TruckPicture(int side, int truck) const {
  const PlayerInfoStatic* card = match->Trucks(side)[truck].card;
  return card ? Texture::Load(card->Picture()) : nullptr;
}

StreetMatch::PerSide MatchScreen::AsSeen(const StreetMatch::PerSide& bySide) const {
  return {bySide[me], bySide[Other()]};
}

Routine MatchScreen::Play() {
  co_await Until([] { return !Fader::Covering(); });
  for (Fader* fader : FindAll<Fader>())
    if (fader->plain) fader->plain->blocksPointer = false;  // taps work while the cover fades out
  if (music) music->Play(1);
  if (match->GetKind() != StreetMatch::Kind::First) {
    if (!GameController::Instance->tasteShown) co_await ShowTaste();
    co_await ShowSorting();
    if (IsOrderNew()) co_await MixStreets();
  }
  while (!match->Over() && !over) co_await PlayStreet();
  if (over) co_return;  // somebody left

  co_await Seconds(resultAfter);
  Finish(Outcome());
}

// A co-op match always counts as lost, however many streets were fed. That costs nothing, since there is no stake.
MatchResult MatchScreen::Outcome() const { return match->Winner() == me ? MatchResult::Win : MatchResult::Lose; }

void MatchScreen::SettleNow() {
  if (match && (match->Over() || IsCoop())) Finish(Outcome());
}

Routine MatchScreen::WaitUnlessHurried(float seconds) {
  const double end = Time::now + seconds;
  co_await Until([this, end] { return hurried || Time::now >= end; });
}

bool MatchScreen::IsShowdown() const {
  if (IsCoop() || !LastTruck()) return false;
  const auto last = [this](int side) { return match->Trucks(side)[match->Weakest(side)].pull; };
  return std::abs(last(0) - last(1)) <= showdownGap;
}

bool MatchScreen::LastTruck() const { return match->StreetIndex() % StreetMatch::size == StreetMatch::size - 1; }

// Both sides send a truck, and the guests run to the winner.
Routine MatchScreen::PlayStreet() {
  StreetTile& tile = TileOf(match->StreetIndex());
  const bool coop = IsCoop(), showdown = IsShowdown();
  OpenStreet(showdown);
  bool otherChosen = false;
  while (!myPick || !theirPick || !opponent->Ready()) {
    co_await NextFrame();
    if (!myPick && Time::now >= deadline) {
      tooLate = !LastTruck();
      Send(AutomaticTruck());
    }
    if (!otherChosen && opponent->Chosen()) {
      otherChosen = true;
      tile.ShowReady();
      if (!myPick) AudioManager::PlaySFX("Match_Ready");
    }
    if (!theirPick && (myPick || coop)) {
      theirPick = opponent->Pick();
      if (theirPick && coop) {
        ShowTheirTruck(tile, *theirPick);
        if (!myPick) ShowHint();
      }
    }
    if (const auto end = opponent->Ended(); end != StreetOpponent::End::None) co_return FinishEarly(end);
  }
  open = false;
  ShowPart(hintPlate, false);

  StreetMatch::PerSide picks;
  picks[me] = *myPick;
  picks[Other()] = *theirPick;
  const StreetMatch::Street played = match->Send(picks, opponent->Luck());
  if (!coop) ShowTheirTruck(tile, *theirPick);
  co_await Reveal(Ref(&tile), played, showdown);

  tile.Settle(played, me);
  if (coop) ShowCrowds();
  // Adds an instrument with each street. After the fifth one, only the first instrument goes on.
  if (music && !over) music->Play(match->StreetIndex() % StreetMatch::size + 1);
}

void MatchScreen::OpenStreet(bool showdown) {
  const int street = match->StreetIndex();
  if (street > 0 && street % StreetMatch::size == 0) {  // the next round of a co-op match
    ShowStreets();
    for (const Ref<HandCard>& card : hand) card->SetSent(false);
    for (const Ref<MatchCard>& card : theirCards) card->Get<Group>()->alpha = 1;
  }
  TileOf(street).Open(showdown);
  myPick.reset();
  theirPick.reset();
  const bool firstMatch = GameController::Instance->matchType == MatchType::Tutorial;
  deadline = Time::now + (LastTruck() ? lastTruckDelay : streetLasts);
  if (firstMatch) deadline = std::numeric_limits<double>::infinity();
  if (showdown) AudioManager::PlaySFX("Match_Drums");
  hopsFrom = Time::now + (firstMatch && street == 0 ? firstHopDelay : hopDelay);
  lastTick = 0;
  open = true;
  opponent->OnStreetOpened(*match);
  ShowHint();  // may say that the player was too late for the previous street
  ShowBeats();
  tooLate = false;

  std::optional<int> truck;  // to send at once
  for (size_t i = 0; i < hand.size(); ++i)
    if (hand[i]->queued) truck = int(i);
  QueueTruck(std::nullopt);
  if (LastTruck()) truck = IsCoop() ? std::nullopt : std::optional(AutomaticTruck());  // co-op waits for `deadline`
  if (truck) Send(*truck);
}

void MatchScreen::FinishEarly(StreetOpponent::End end) {
  Finish(end == StreetOpponent::End::ConnectionLost ? MatchResult::Lose : MatchResult::None);
  if (end == StreetOpponent::End::ServiceLost && result)
    SetText(result->resultHeader, SayTagged("txtMatchServiceLost", "The server has restarted"));
  if (end == StreetOpponent::End::ConnectionLost && result) {
    // The connection was lost, or the game was minimised. Only duels have room for a tip.
    SetText(IsCoop() ? result->resultHeader : result->lostTip,
            SayTagged("txtMatchAway", "You were out of reach for too long"));
    ShowPart(result->opponentPlusMinus, false);  // the other player wins nothing
  }
}

// Shows on each truck how many of the opponent's remaining trucks it would beat here.
void MatchScreen::ShowBeats() {
  const std::vector<int> others = match->UnsentTrucks(Other());
  const bool hasChoice = CanSend() && !LastTruck() && !IsCoop();
  for (size_t i = 0; i < hand.size(); ++i) {
    const int own = match->Trucks(me)[i].pull;
    const auto pull = [this](int truck) { return match->Trucks(Other())[truck].pull; };
    const auto beaten = std::ranges::count_if(others, [&](int truck) { return own > pull(truck); });
    hand[i]->ShowBeats(int(beaten), hasChoice ? int(others.size()) : 0);
  }
}

// Drives the other side's truck to the street.
void MatchScreen::ShowTheirTruck(StreetTile& tile, int truck) {
  MatchCard& card = *theirCards[truck];
  tile.Send(false, TruckPicture(Other(), truck), card.transform->WorldPosition());
  card.Get<Group>()->alpha = HandCard::sentAlpha;
}

// Remembers a truck that the player taps while a street is still being shown: it is sent to the next one.
void MatchScreen::QueueTruck(std::optional<int> truck) {
  for (size_t i = 0; i < hand.size(); ++i) hand[i]->queued = truck == int(i);
}

void MatchScreen::Send(int truck) {
  if (!open) {
    // Until the first hint appears, a tap on a truck only skips the introduction.
    const bool introOver = match->StreetIndex() > 0 || (hintPlate && hintPlate->ActiveSelf());
    // After the last street of a co-op round, `match` has all trucks back before the player sees them again.
    if (introOver && match->CanSend(me, truck) && !hand[truck]->Sent()) QueueTruck(truck);
    return Hurry();
  }
  if (!CanSend() || !match->CanSend(me, truck)) return;
  myPick = truck;
  hand[truck]->SetSent(true);
  ShowBeats();
  StreetTile& tile = TileOf(match->StreetIndex());
  tile.Send(true, TruckPicture(me, truck), hand[truck]->transform->WorldPosition());
  AudioManager::PlaySFX("Match_Horn");
  opponent->OnPlayerSent(*match, truck, tooLate);
  ShowPart(hintPlate, false);
}

std::string MatchScreen::CoopHint() const {
  static_assert(StreetMatch::maxHungryStreets == 3,
                "txtMatchHungry says in every language which street is the last one");
  const int street = match->StreetIndex(), target = match->CurrentStreet().worth;
  StreetMatch::PerSide picks = {-1, -1};
  if (theirPick) picks[Other()] = *theirPick;
  picks = StreetComputer::BestPair(*match, picks);
  const auto brings = [&](int side) { return match->Trucks(side)[picks[side]].pull; };
  if (brings(me) + brings(Other()) < target && match->HungryStreets() + 1 < StreetMatch::maxHungryStreets)
    return SayTagged("txtMatchSpare", "This one stays hungry. Save your strong trucks!");
  if (theirPick)
    return SayTagged("txtMatchMissing", "{0} so far. Bring {1} more!", brings(Other()),
                     std::max(target - brings(Other()), 0));
  if (street > 0 && !match->Streets()[street - 1].fed)
    return SayTagged("txtMatchHungry", "Reach {0} together! The third hungry street ends the feast.", target);
  return SayTagged("txtMatchTogether", "Reach {0} together!", target);
}

void MatchScreen::ShowHint() {
  const GameController& game = *GameController::Instance;
  const bool first = game.matchType == MatchType::Tutorial;
  const bool coop = IsCoop();
  if (LastTruck() && !coop) {  // the trucks are sent automatically
    SetText(hint, SayTagged("txtMatchDecides", "It's {0} to {1}, and this street decides it!", match->GuestsWon(me),
                            match->GuestsWon(Other())));
    return ShowPart(hintPlate, IsShowdown());
  }
  if (first && match->StreetIndex() == 0)
    SetText(hint,
            SayTagged("txtTipFirstTruck", "Tap a truck to send it. The stronger truck wins the street's guests!"));
  else if (tooLate && !coop)
    SetText(hint, SayTagged("txtMatchLate", "Too slow! Your weakest truck drove off. Send the next one!"));
  else if (match->StreetIndex() <= 2 && (game.matchType == MatchType::Tutorial2 || first))
    SetText(hint,
            SayTagged("txtTipStreets", "Streets full of guests decide the match. Which truck will you save for them?"));
  else if (coop)
    SetText(hint, CoopHint());
  else if (IsOrderNew())
    SetText(hint, SayTagged("txtTipOrder", "Send a truck! The streets are in a new order."));
  else
    SetText(hint, SayTagged("txtMatchSend", "Send a truck!"));
  ShowPart(hintPlate, true);
}

bool MatchScreen::IsOrderNew() const {
  const bool asBefore = std::ranges::is_sorted(match->Streets(), {}, &StreetMatch::Street::worth);
  return match->StreetIndex() == 0 && !asBefore && !IsCoop() && UserData::Instance && UserData::Instance->IsNewcomer();
}

// Moves the streets from the order of the first matches to the new one, before the clock starts.
Routine MatchScreen::MixStreets() {
  hurried = false;
  ShowHint();
  Tween movement = Tween::Of(this);
  movement.Append(mixDuration, Ease::InOutCubic, [this](float t) { mixed = t; });
  co_await WaitUnlessHurried(mixDuration + mixPause);
  movement.Complete();
}

// The match pauses while the game's window isn't in front, just as it does while it is minimised.
void MatchScreen::PauseWhileAway() {
  if (App::Focused() || over || PlayScript::playing || GameController::IsMultiplayerGame()) return whileAway.Release();
  whileAway.Hold();
}

void MatchScreen::OnUpdate() {
  if (!match) return;
  PauseWhileAway();
  if (board) board->interactable = !open && !over;
  ShowClock();
  AnimateScores();
  Hop();
}

// Shows a hesitating player that the trucks can be sent. All of them hop together, since a single one would look like a
// recommendation.
void MatchScreen::Hop() {
  const float since = CanSend() ? float(Time::now - hopsFrom) : -1;
  for (const Ref<HandCard>& card : hand) card->Hop(since);
}

void MatchScreen::AnimateScores() {
  shake = std::max(shake - hardestShake * Time::unscaledDelta / shakeDuration, 0.f);
  for (const auto& [score, jump] : {std::pair(&myCrowds, &myJump), std::pair(&theirCrowds, &theirJump)}) {
    if (!*score || *jump <= 0) continue;
    *jump = std::max(*jump - Time::unscaledDelta / scoreJumpSeconds, 0.f);
    (*score)->transform->SetScale(vec3(1 + scoreJump * *jump));
  }
}

void MatchScreen::OnLateUpdate() {
  if (match) PlaceStreets();
}

void MatchScreen::ShowClock() {
  if (clock && !clock->ActiveSelf()) return;
  const int left = open ? std::max(int(std::ceil(deadline - Time::now)), 0) : 0;
  const bool counting = CanSend() && !LastTruck();
  const bool runningOut = counting && left <= alarmSeconds;
  if (clock) {
    const float beat = runningOut ? float(deadline - Time::now) - float(left - 1) : 0;  // from 1 to 0 in each second
    clock->Get<Group>()->alpha = counting ? 1 : 0;
    clock->Get<Image>()->colour = runningOut ? Tint(alarmColour) : clockColour;
    clock->transform->SetScale(vec3(runningOut ? 1.1f + 0.2f * beat : 1));
  }
  if (!counting) return;
  SetText(clockText, fmt::format("<sprite=timer> {}", left));
  if (!runningOut || left == lastTick) return;
  if (lastTick == 0 && !IsCoop())  // in co-op the hint says how much is missing
    SetText(hint, SayTagged("txtMatchLeaving", "Hurry! {0} is about to drive off by itself.",
                            match->Trucks(me)[AutomaticTruck()].card->Name()));
  lastTick = left;
  AudioManager::PlaySFX("Match_Tick");
}

void MatchScreen::Leave() {
  if (!match || over || !question) return;
  GenericPopup::Question leave;
  leave.title = SayTagged("txtMatchLeave", "Leave the match?");
  // In co-op, and once the match is decided, leaving costs nothing.
  if (!IsCoop() && !match->Over()) leave.message = SayTagged("txtMatchLeaveMsg", "If you leave, you lose the match.");
  leave.ok = SayTagged("txtYes", "Yes");
  leave.cancel = SayTagged("txtNo", "No");
  leave.okColour = GenericPopup::Red;
  leave.cancelColour = GenericPopup::Green;
  leave.alreadyLocalized = true;
  leave.onOk = Action<>(this, [this] {
    if (over) return;
    const bool decided = match->Over();
    if (!decided) opponent->Leave();
    Finish(decided ? Outcome() : MatchResult::Lose);
    GoHome();
  });
  question->Show(leave);
}

void MatchScreen::GoHome() { FadeToNewScene("StandardMenu", {0, 0, 0, 1}, 2); }

// Settles the match, and then shows the result.
void MatchScreen::Finish(MatchResult outcome) {
  if (over) return;
  over = true;
  open = false;
  if (question) question->CloseWindow();  // the one about leaving
  if (music) music->Stop();
  if (emotes) emotes->SetEnabled(false);  // they would be hidden behind the result
  GameController& game = *GameController::Instance;
  if (match->Over() && !IsCoop()) RememberOrder(*match, me);
  // Set before GameOverEconomyGrant(), which reads these values.
  game.guestsWon = IsCoop() ? 0 : match->FinalGuests(me);
  game.streetsFed = match->FedStreets();
  if (outcome == MatchResult::Lose) game.matchData.SetTrophyDiff(game.gameStartTrophyDeduct);
  constexpr int noBonus = 0, playersArena = -1;
  game.GameOverEconomyGrant(outcome, noBonus, playersArena);
  game.SendEventLevelComplete(outcome, game.Event_Type(), "", game.Event_Game_Mode_2(), game.Event_Type_2());
  // Declare() has already announced the winner of a finished duel.
  if (!match->Over() || IsCoop())
    AudioManager::PlaySFX(outcome == MatchResult::Win || IsCoop() ? "Match_Won" : "Match_Lost");
  if (result) ShowResult(outcome);
}

void MatchScreen::ShowResult(MatchResult outcome) {
  const GameController& game = *GameController::Instance;
  const MatchType type = game.matchType;
  const ArenaInfo arena = game.currentArena.value_or(ArenaInfo());
  const bool ranked = GameController::MatchIsPvP(type) && !GameController::IsInCustomMatch();
  int theirTrophyChange = 0, streakBonus = 0, state = PostGameUIController::Tie;
  if (outcome == MatchResult::Win) {
    state = PostGameUIController::Won;
    const int theirTrophies = OpponentProfile::Instance ? OpponentProfile::Instance->trophies : 0;
    theirTrophyChange = ranked ? std::max(arena.trophyLose, -theirTrophies) : 0;
    if (ranked) streakBonus = GameController::TrophiesForPresentStreak();
  } else if (outcome == MatchResult::Lose) {
    state = PostGameUIController::Lost;
    theirTrophyChange = ranked ? arena.trophyWin : 0;
  }
  if (type == MatchType::Tutorial || type == MatchType::Tutorial2) state = PostGameUIController::Tutorial;
  if (IsCoop()) {
    state = PostGameUIController::Together;
    int fedGuests = 0;
    for (const StreetMatch::Street& street : match->Streets())
      if (street.fed) fedGuests += StreetTile::GuestsOf(street, true);
    result->ShowGuests(fedGuests);
  } else {
    result->ShowCrowds(match->GuestsWon(me), match->GuestsWon(Other()));
  }
  result->ShowTrucks(*match, me);
  if (!IsCoop() && match->Over() && outcome == MatchResult::Lose) result->ExplainLoss(*match, me);
  result->MultiplayerGameOver(state, game.matchData.trophyDiff, streakBonus, theirTrophyChange, game.latestGrantedChest,
                              game.latestSlotsFull);
}
