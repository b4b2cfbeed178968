#include "game/cards/matches/ArenaPlace.h"

#include "engine/assets/Content.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/matches/MatchRules.h"
#include "game/cards/record/player/UserData.h"

REGISTER(ArenaPlace)

namespace {

// Suffixes of the pictures, see content/cards/art/arenas.json
constexpr std::array<std::string_view, 3> hours{"noon", "sunset", "night"};

// How many matches the player had finished when this one began. The current count already includes this match while its
// result is shown, but the backdrop must not change yet.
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

std::string_view ArenaPlace::TimeOfDay() {
  const GameController* game = GameController::Instance.Get();
  if (!game || !UserData::FinishedLoading()) return hours.front();
  return hours[size_t(MatchNumber(*game)) % hours.size()];
}

std::string ArenaPlace::WithTimeOfDay(const std::string& name) {
  const std::string atHour = fmt::format("{}_{}", name, TimeOfDay());
  return Content::Has("pictures/" + atHour + ".webp") ? atHour : name;
}

void ArenaPlace::OnUpdate() {
  const Arena* arenas = Arena::instance.Get();
  if (!arenas || arenas->arenas.empty() || !UserData::FinishedLoading()) return;
  int id = arena == playersOwn ? UserData::Instance->Arena() : arena;
  const GameController* game = ofMatch ? GameController::Instance.Get() : nullptr;
  // Matches that cost no coins have no arena, or still hold that of the previous match.
  if (game && game->currentArena && MatchRules::Of(game->matchType).entry == MatchRules::Entry::Coins &&
      !game->currentArena->image.empty())
    id = game->currentArena->id;
  id = std::clamp(id, 0, int(arenas->arenas.size()) - 1);
  const int match = game && varies ? MatchNumber(*game) : -1;
  const std::pair now(id, match);
  if (std::exchange(shown, now) == now) return;
  std::string image = "cards/arenas/" + arenas->arenas[size_t(id)].image;
  if (match >= 0) {
    image = WithTimeOfDay(image);
    transform->SetScale({match % 2 ? -1 : 1, 1, 1});
  }
  Guard("ArenaPlace", [&] { picture = Texture::Load(image); });
}

void ArenaPlace::Draw(const Brush& brush) {
  if (picture) Image::Draw(brush);
}
