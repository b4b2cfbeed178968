// Steps for play scripts that test what is left when the program is killed at a bad moment. tests/killed.sh and
// tests/stories.py play them, and read what these steps log:
//   killed 0.4s     kills the program this long after the step, whatever it is doing then
//   owns            logs what the player has and can still claim
//   choose "This device"    gives this answer if the question "Two saved games" appears, and logs the question
#include <csignal>
#include <thread>

#include "engine/platform/Device.h"
#include "engine/platform/SystemDialog.h"
#include "engine/play/PlayScript.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/progression/crates/CratesSystem.h"
#include "game/driving/progression/quests/RovantaQuestsSystem.h"
#include "game/shared/shop/Purchaser.h"

namespace {

// Kills the program somewhere within a frame, so that this can also interrupt saves that the game starts by itself.
void DieSoon() {
  constexpr int frame = 16000;                                           // microseconds
  const auto now = std::chrono::steady_clock::now().time_since_epoch();  // serves as a random number
  std::thread([delay = std::chrono::microseconds(now / std::chrono::microseconds(1) % frame)] {
    std::this_thread::sleep_for(delay);
    std::raise(SIGKILL);
  }).detach();
}

const PlayVerb killedVerb("killed", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  if (!step.WaitFor(player)) return false;
  Random::Seed(1);  // so that a crate always contains the same
  player->Run([delay = step.Seconds().value_or(0)]() -> Routine {
    co_await RealSeconds(delay);
    DieSoon();
  });
  return true;
});

const PlayVerb ownsVerb("owns", [](PlayStep& step) {
  PlayerInfo* player = PlayerInfo::IfAvailable();
  const auto* quests = dynamic_cast<RovantaQuestsSystem*>(RovantaQuestsSystem::Instance());
  const bool purchasesDelivered = Purchaser::ReadyForPurchase() || !Device::IsOnline();
  if (!step.WaitFor(player && player->userData && quests && purchasesDelivered)) return false;
  const PlayerData& data = *player->userData;
  Log("[Owns] coins {}, diamonds {}, gas {}, event tries {}, keys {} {} {}, cars {}, mods {}, pass {}, payer {}",
      player->Coin(), player->Diamond(), player->Energy(), player->EventAttempts(), player->BronzeKey(),
      player->SilverKey(), player->GoldKey(), data.ownedCars->size(), data.unusedBonusParts->size(),
      RacePassDataManager::PlayerHasPass(), Purchaser::IsPayer());
  Log("[Left] free crate {}, quest to claim {}", CratesSystem::Instance()->IsFreeCrateAvailable(/*bronze*/ 0),
      quests->HasClaimableReward());
  return true;
});

const PlayVerb chooseVerb("choose", [](PlayStep& step) {
  const std::string answer = WithoutQuote(step.Argument(1));
  SystemDialog::changed.Add([answer] {
    const SystemDialog* asked = SystemDialog::Current();
    if (!asked || asked->title != "Two saved games") return;
    Log("[Asked] {}", asked->message);
    const auto chosen = std::ranges::find(asked->buttons, answer, &SystemDialog::Button::text);
    if (chosen == asked->buttons.end()) return LogError("[Play] the question has no answer \"{}\"", answer);
    PostToMain([button = size_t(chosen - asked->buttons.begin())] { SystemDialog::Answer(button); });
  });
  return true;
});

}  // namespace
