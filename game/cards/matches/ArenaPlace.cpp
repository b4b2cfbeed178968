#include "game/cards/matches/ArenaPlace.h"

#include "engine/assets/Content.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/UserData.h"

REGISTER(ArenaPlace)

namespace {

// Suffixes of the pictures, see content/cards/art/arenas.json
constexpr std::array<std::string_view, 3> timesOfDay{"noon", "sunset", "night"};

// The number of matches that the player had won or lost before this one, which decides how the arena looks. If two
// players share the match, the number comes from its seed instead, so that both see the same. Remembered for each
// match: while its result is shown the counts already include it, but the backdrop must not change yet.
int MatchNumber(const GameController& game) {
  constexpr uint64_t looks = 2 * timesOfDay.size();  // each one also mirrored
  static uint64_t seed = 0;
  static int number = 0;
  if (seed != game.MatchSeed()) {
    seed = game.MatchSeed();
    number = GameController::IsMultiplayerGame() ? int(seed % looks)
                                                 : UserData::Instance->WinCount() + UserData::Instance->LossCount();
  }
  return number;
}

}  // namespace

std::string_view ArenaPlace::TimeOfDay() {
  const GameController* game = GameController::Instance.Get();
  if (!game || !UserData::FinishedLoading()) return timesOfDay.front();
  return timesOfDay[size_t(MatchNumber(*game)) % timesOfDay.size()];
}

std::string ArenaPlace::WithTimeOfDay(const std::string& name) {
  const std::string variant = fmt::format("{}_{}", name, TimeOfDay());
  return Content::Has("pictures/" + variant + ".webp") ? variant : name;
}

void ArenaPlace::OnUpdate() {
  const Arena* arenas = Arena::instance.Get();
  if (!arenas || arenas->arenas.empty() || !UserData::FinishedLoading()) return;
  int id = arena == playersOwn ? UserData::Instance->Arena() : arena;
  const GameController* game = ofMatch ? GameController::Instance.Get() : nullptr;
  // Matches that cost no coins don't take place in an arena, whatever `currentArena` says.
  if (game && game->currentArena && MatchRules::Of(game->matchType).entry == MatchRules::Entry::Coins &&
      !game->currentArena->image.empty())
    id = game->currentArena->id;
  id = std::clamp(id, 0, int(arenas->arenas.size()) - 1);
  const int matchNumber = game && varies ? MatchNumber(*game) : -1;
  const std::pair wanted(id, matchNumber);
  if (shown == wanted) return;
  shown = wanted;
  std::string image = "cards/arenas/" + arenas->arenas[id].image;
  if (matchNumber >= 0) {
    image = WithTimeOfDay(image);
    transform->SetScale({matchNumber % 2 ? -1 : 1, 1, 1});
  }
  Guard("ArenaPlace", [&] { picture = Texture::Load(image); });
}

void ArenaPlace::Draw(const Brush& brush) {
  if (picture) Image::Draw(brush);
}
