// Shows the taste bonuses of the match, and then sorts the trucks by their total pull.
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/shared/core/audio/AudioManager.h"

namespace {

constexpr float toTruckDuration = 0.35f;   // seconds in which a type's bonus flies to its truck
constexpr float toBoardDuration = 0.5f;    // seconds from there to the board
constexpr float chipInterval = 0.22f;      // seconds between two types
constexpr float sortDuration = 0.9f;       // seconds
constexpr float quickSortDuration = 0.3f;  // seconds, if the player has tapped
constexpr int highlightedTrucks = 2;       // number of trucks to highlight: those with the highest taste bonus

// Positions of the types in the banner and on the board. Rank 0 has the highest bonus.
vec2 InBanner(int rank, float height) {
  return vec2(0, height) + (rank == 0 ? vec2(-380, 0) : vec2(-305 + 190 * float(rank), -22));
}
float ScaleInBanner(int rank) { return rank == 0 ? 1.25f : 0.82f; }
vec2 OnBoard(int rank) { return {92 * (float(rank) - 2), 0}; }
constexpr float scaleOnTruck = 0.7f, scaleOnBoard = 0.42f;

}  // namespace

// Opens the match with today's taste, unless the player has already seen it during the search. Then each type, starting
// with the highest bonus, flies to the player's truck, whose number counts up, and on to its position on the board.
Routine MatchScreen::ShowTaste() {
  AudioManager::PlaySFX("Match_Taste");
  hurried = false;
  ShowPart(board, false);
  ShowPart(tasteBanner, true);
  for (const Ref<Text>& word : tasteWords) ShowPart(word, true);
  for (size_t kind = 0; kind < tasteChips.size(); ++kind) {
    Transform& chip = *tasteChips[kind]->object->Parent()->transform;
    const int rank = TasteRank(int(kind));
    chip.SetWorldPosition(transform->ToWorld(vec3(InBanner(rank, streetsHeight), 0)));
    chip.SetScale(vec3(ScaleInBanner(rank)));
    chip.object->SetActive(true);
  }
  co_await WaitUnlessHurried(tasteLasts);

  std::vector<Tween> movements;
  for (size_t kind = 0; kind < tasteChips.size(); ++kind) {
    const Ref<Transform> chip(tasteChips[kind]->object->Parent()->transform);
    const int rank = TasteRank(int(kind));
    const vec3 from = chip->WorldPosition(), onBoard = tastePlace->ToWorld(vec3(OnBoard(rank), 0));
    const float large = ScaleInBanner(rank), delay = chipInterval * float(rank);
    const auto truck = std::ranges::find(match->Trucks(me), int(kind), &StreetMatch::Truck::kind);
    const size_t index = size_t(truck - match->Trucks(me).begin());
    const vec3 atTruck = index < hand.size() ? hand[index]->card->transform->WorldPosition() : onBoard;
    movements.push_back(Tween::Of(chip.Get()));
    movements.back()
        .Wait(delay)
        .Append(toTruckDuration, Ease::InCubic,
                [=](float t) {
                  chip->SetWorldPosition(Lerp(from, atTruck, t));
                  chip->SetScale(vec3(Lerp(large, scaleOnTruck, t)));
                })
        .Call([=, this] {
          if (index < hand.size()) hand[index]->favourite = rank < highlightedTrucks;
        })
        .Append(toBoardDuration, Ease::InOutCubic, [=](float t) {
          chip->SetWorldPosition(Lerp(atTruck, onBoard, t));
          chip->SetScale(vec3(Lerp(scaleOnTruck, scaleOnBoard, t)));
        });
  }
  for (size_t i = 0; i < hand.size(); ++i)
    for (const auto& [side, card] : {std::pair(me, hand[i]->card), std::pair(Other(), theirCards[i])}) {
      const int kind = match->Trucks(side)[i].kind;
      movements.push_back(card->CountUpTaste(match->TasteOf(kind), toBoardDuration,
                                             toTruckDuration + chipInterval * float(TasteRank(kind))));
    }
  for (const Ref<Text>& word : tasteWords) ShowPart(word, false);
  ShowPart(tasteBanner, false);
  ShowPart(board, true);
  co_await WaitUnlessHurried(chipInterval * float(tasteChips.size() - 1) + toTruckDuration + toBoardDuration);
  for (Tween& movement : movements) movement.Complete();
  PlaceTaste();
}

// 0 = highest bonus.
int MatchScreen::TasteRank(int kind) const {
  int rank = 0;
  for (int other = 0; other < StreetMatch::size; ++other) rank += match->TasteOf(other) > match->TasteOf(kind);
  return rank;
}

// Puts the taste where it stays: on the board, and into the numbers on all cards.
void MatchScreen::PlaceTaste() {
  for (size_t kind = 0; kind < tasteChips.size(); ++kind) {
    Rect& chip = static_cast<Rect&>(*tasteChips[kind]->object->Parent()->transform);
    chip.SetAt(OnBoard(TasteRank(int(kind))));
    chip.SetScale(vec3(scaleOnBoard));
    chip.object->SetActive(true);
  }
  for (size_t i = 0; i < hand.size(); ++i) {
    hand[i]->card->ShowTaste(match->TasteOf(match->Trucks(me)[i].kind));
    theirCards[i]->ShowTaste(match->TasteOf(match->Trucks(Other())[i].kind));
  }
}

Routine MatchScreen::ShowSorting() {
  for (size_t i = 0; i < hand.size(); ++i)
    hand[i]->favourite = TasteRank(match->Trucks(me)[i].kind) < highlightedTrucks;
  SortByPull(hurried ? quickSortDuration : sortDuration);
  co_await WaitUnlessHurried(sortDuration);
  for (const Ref<HandCard>& card : hand) card->favourite = false;
}

// The strongest truck ends up on the right.
void MatchScreen::SortByPull(float seconds) {
  const auto arrange = [this, seconds](int side, const std::vector<Rect*>& cards) {
    const StreetMatch::LineUp& trucks = match->Trucks(side);
    std::vector<size_t> order(cards.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](size_t truck) { return trucks[truck].pull; });
    std::vector<vec2> positions;
    for (const Rect* card : cards) positions.push_back(card->At());
    for (size_t i = 0; i < order.size(); ++i) {
      Rect* card = cards[order[i]];
      Tween movement = Tween::Of(card);
      movement.Append(seconds, Ease::InOutCubic,
                      [card, from = card->At(), to = positions[i]](float t) { card->SetAt(glm::mix(from, to, t)); });
    }
    return order;
  };
  std::vector<Rect*> mine, theirs;
  for (const Ref<HandCard>& card : hand) mine.push_back(&card->GetRect());
  for (const Ref<MatchCard>& card : theirCards) theirs.push_back(static_cast<Rect*>(card->transform));
  arrange(Other(), theirs);
  const std::vector<size_t> order = arrange(me, mine);
  for (size_t i = 0; i < order.size(); ++i) hand[order[i]]->keys = {std::to_string(i + 1)};
}
