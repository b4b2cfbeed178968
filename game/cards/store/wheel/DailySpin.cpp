#include "game/cards/store/wheel/DailySpin.h"

#include "engine/assets/Resources.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/core/text/Say.h"

REGISTER(DailySpin)
REGISTER(DailySpinButton)

namespace {

// UserData has other names for rewards. Prizes that are missing here give nothing.
std::string RewardWord(const std::string& type) {
  const std::map<std::string, std::string> words = {
      {"coin", "Coins"}, {"gem", "Gems"},        {"eventticket", "EventTicket"},
      {"card", "Card"},  {"cardrandom", "Card"}, {"chest", "Chest"}};
  const std::string* word = Lookup(words, type);
  return word ? *word : "";
}
std::string RewardId(const RouletteEntry& entry) {
  std::string id = entry.id;
  if (entry.type == "cardrandom" && !id.empty()) id[0] = char(std::toupper(id[0]));  // a rarity, as in cardRarities
  return id;
}

// A seed for the wheel and the strength of its spin. It is the same all day, so that a player can't improve the result
// by closing the window or the game.
uint64_t SeedOfToday() {
  std::string key = GameClock::UtcNow().Text("yyyyMMdd");
  if (UserData::FinishedLoading()) {
    UserData& player = *UserData::Instance;
    key += player.FirebaseIDExists() ? *player.userDataInfo.firebaseUniqueId : player.PhotonUserID();
  }
  return std::hash<std::string>()(key);
}

}  // namespace

bool DailySpin::IsFree() {
  return Remote().AllowDailySpin && UserData::FinishedLoading() &&
         Renewal::NextDay(UserData::Instance->userDataInfo.lastDailySpinTicks).Due();
}

void DailySpin::PrepareWheel() {
  DailySpinPrizes prizes;
  const auto text = Resources::Text("Data/dailySpin");
  if (text) Guard("[DailySpin] prizes", [&] { FromText(*text, "dailySpin", prizes); });
  if (!wheel) return;
  wheel->Configure(std::move(prizes.entries), {this, &DailySpin::Won}, SeedOfToday());
  if (wheel->spinButton) wheel->spinButton->interactable = IsFree() && wheel->UnderPointer();
}

void DailySpin::OnUpdate() {
  QvWindow::OnUpdate();
  const bool spinning = wheel && wheel->Spinning();
  OverrideCanNativeClose(!spinning);
  if (!spinning) spinStart = GameClock::UtcNowTicks();
  const bool free = IsFree();
  if (free && !wasFree) PrepareWheel();  // a new day has begun
  wasFree = free;
  const bool timeKnown = GameClock::IsTrusted();
  const std::string next = timeKnown ? Say("Next spin in {0}", SeasonCalendar::TimeLeftToday()) : Renewal::WhenOnline();
  SetText(nextSpinText, free ? Say("Free today") : next);
}

// The prize and the day are saved together.
void DailySpin::Won(const RouletteEntry& entry) {
  if (!IsFree()) return;
  UserData& user = *UserData::Instance;
  user.userDataInfo.lastDailySpinTicks = spinStart;
  wasFree = false;  // if midnight has passed during the spin, OnUpdate() prepares the next one
  int card = -1;    // set by AddReward(), but not needed here
  user.AddReward(RewardWord(entry.type), entry.amount, user.Arena(), RewardId(entry), ChestOrigin::DailySpin, card,
                 /*cardPool*/ "");
  user.SaveUserData(true);
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "daily_spin",
                              .type_2 = entry.type + "_" + entry.id,
                              .game_mode = fmt::format("{}_{}_0_0_0", entry.type == "coin" ? entry.amount : 0,
                                                       entry.type == "gem" ? entry.amount : 0)});
}

void DailySpinButton::OnStart() { object->SetActive(Remote().AllowDailySpin); }

void DailySpinButton::Open() {
  const StandardUIController* menus = StandardUIController::IfAvailable();
  if (ConnectionCheck() && menus && menus->safeAreaContainer && spinWindow)
    CopyObject(spinWindow.Get(), menus->safeAreaContainer.Get());
}
