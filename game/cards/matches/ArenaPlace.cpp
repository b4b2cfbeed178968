#include "game/cards/matches/ArenaPlace.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/UserData.h"

REGISTER(ArenaPlace)

namespace {

constexpr int hours = 3;  // pictures of each arena: its own time of day, and two others with a number

// Which of his matches the player is in. It is counted once it has ended, but its result shows the same place.
int MatchNumber(const GameController& game) {
  static uint64_t seed = 0;
  static int number = 0;
  if (seed != game.MatchSeed()) {
    seed = game.MatchSeed();
    number = UserData::Instance->WinCount() + UserData::Instance->LossCount();
  }
  return number;
}

}  // namespace

void ArenaPlace::OnUpdate() {
  const Arena* arenas = Arena::instance.Get();
  if (!arenas || arenas->arenas.empty() || !UserData::FinishedLoading()) return;
  int id = arena == playersOwn ? UserData::Instance->Arena() : arena;
  const GameController* game = ofMatch ? GameController::Instance.Get() : nullptr;
  // Other matches have no arena, or still that of the match before.
  if (game && game->currentArena && MatchRules::Of(game->matchType).entry == MatchRules::Entry::Coins &&
      !game->currentArena->image.empty())
    id = game->currentArena->id;
  std::string image = arenas->arenas[size_t(std::clamp(id, 0, int(arenas->arenas.size()) - 1))].image;
  if (game && varies) {
    const int number = MatchNumber(*game);
    if (const int hour = number % hours) image += fmt::format("_{}", hour);
    transform->SetScale({number % 2 ? -1 : 1, 1, 1});
  }
  if (image == shown) return;
  shown = image;
  Guard("ArenaPlace", [&] { picture = Texture::Load("cards/arenas/" + image); });
}

void ArenaPlace::Draw(const Brush& brush) {
  if (picture) Image::Draw(brush);
}
