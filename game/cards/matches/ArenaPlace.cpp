#include "game/cards/matches/ArenaPlace.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/UserData.h"

REGISTER(ArenaPlace)

namespace {

constexpr uint64_t hours = 3;  // pictures of each arena: its own time of day, and two others with a number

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
    const uint64_t seed = game->matchType == MatchType::Tutorial ? 0 : game->MatchSeed();
    if (const uint64_t hour = seed % hours) image += fmt::format("_{}", hour);
    transform->SetScale({seed / hours % 2 ? -1 : 1, 1, 1});
  }
  if (image == shown) return;
  shown = image;
  Guard("ArenaPlace", [&] { picture = Texture::Load("cards/arenas/" + image); });
}

void ArenaPlace::Draw(const Brush& brush) {
  if (picture) Image::Draw(brush);
}
