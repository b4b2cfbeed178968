#include "game/cards/matches/ArenaPlace.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/UserData.h"

REGISTER(ArenaPlace)

namespace {

// Noon, sunset, dusk.
constexpr Colour lights[] = {{1, 1, 1}, {1, 0.87f, 0.84f}, {0.84f, 0.8f, 1}};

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
  if (game && varies) {
    const uint64_t seed = game->matchType == MatchType::Tutorial ? 0 : game->MatchSeed();
    colour = lights[seed % std::size(lights)];
    transform->SetScale({seed / std::size(lights) % 2 ? -1 : 1, 1, 1});
  }
  const std::string& image = arenas->arenas[size_t(std::clamp(id, 0, int(arenas->arenas.size()) - 1))].image;
  if (image == shown) return;
  shown = image;
  Guard("ArenaPlace", [&] { picture = Texture::Load("cards/arenas/" + image); });
}

void ArenaPlace::Draw(const Brush& brush) {
  if (picture) Image::Draw(brush);
}
