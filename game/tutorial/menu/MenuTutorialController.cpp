/*
 * Defines the controller's methods that are not inline in the header. Each body passes its own
 * qualified name to NotBuilt; those with a result then return an empty or zero value, and none of
 * them touches the controller's fields. Questions such as OverrideCoinGain thus answer false,
 * which tells a caller who asks first to leave the matching getter alone. The inline methods of
 * the header work on the fields directly and do not pass through here.
 */
#include "game/tutorial/menu/MenuTutorialController.h"

REGISTER(MenuTutorialController)

void MenuTutorialController::CheckTutorialStart(TriggerTiming, const Texts&) {
  NotBuilt("MenuTutorialController::CheckTutorialStart");
}
// The parameters have no names because the bodies do not read them. Their types must still match
// the header, or the definition belongs to no declared method.
void MenuTutorialController::CheckContinueAction(MenuTutorialStep, const Objects&) {
  NotBuilt("MenuTutorialController::CheckContinueAction");
}
// The completion comes by reference and is neither run nor changed here; the caller still holds it
// as it was.
void MenuTutorialController::CheckSpecificCardTiming(Action<>&, const OrderedMap<const PlayerInfoStatic*, int>&) {
  NotBuilt("MenuTutorialController::CheckSpecificCardTiming");
}
// Static, so it has no controller of its own to look at and can be called without an instance in
// hand.
bool MenuTutorialController::TutorialRunning() {
  NotBuilt("MenuTutorialController::TutorialRunning");
  return {};
}
bool MenuTutorialController::VisualTutorialRunning() {
  // Unlike TutorialRunning, this asks first whether there is a controller. Without one the answer
  // is a plain false and NotBuilt is not called, so screens may ask where no guides exist.
  if (Available()) NotBuilt("MenuTutorialController::VisualTutorialRunning");
  return {};
}
bool MenuTutorialController::WaitingForUsername() {
  NotBuilt("MenuTutorialController::WaitingForUsername");
  return {};
}
// The list is returned by value: the caller owns it and may keep or change it without touching a
// guide.
std::vector<TutorialDB::TutorialEvent> MenuTutorialController::CurrentEvents() const {
  NotBuilt("MenuTutorialController::CurrentEvents");
  return {};
}
void MenuTutorialController::SkipCurrentStep() { NotBuilt("MenuTutorialController::SkipCurrentStep"); }
void MenuTutorialController::SkipActiveTutorials() { NotBuilt("MenuTutorialController::SkipActiveTutorials"); }
void MenuTutorialController::SkipAllTutorials() { NotBuilt("MenuTutorialController::SkipAllTutorials"); }
void MenuTutorialController::SkipTutorialsOnReset() { NotBuilt("MenuTutorialController::SkipTutorialsOnReset"); }
void MenuTutorialController::ClearActiveTutorials() { NotBuilt("MenuTutorialController::ClearActiveTutorials"); }
void MenuTutorialController::ClearUIElements() { NotBuilt("MenuTutorialController::ClearUIElements"); }
void MenuTutorialController::ClearQueues() { NotBuilt("MenuTutorialController::ClearQueues"); }
void MenuTutorialController::CheckLegacyTutorialsOnSignIn() {
  NotBuilt("MenuTutorialController::CheckLegacyTutorialsOnSignIn");
}
// The overload with a type. The one that takes only a bool is inline in the header and sets
// gameForced; this one changes neither gameForced nor forcedMatchType.
void MenuTutorialController::SetGameForced(bool, MatchType) { NotBuilt("MenuTutorialController::SetGameForced"); }
void MenuTutorialController::QueuePVPAsset(std::string, AssetTiming) {
  NotBuilt("MenuTutorialController::QueuePVPAsset");
}
void MenuTutorialController::QueueCoopAsset(std::string, AssetTiming) {
  NotBuilt("MenuTutorialController::QueueCoopAsset");
}
// Const, as it is only the question. GetPVPAsset, which hands the asset out, is not const; the
// coop pair is split the same way.
bool MenuTutorialController::RunPVPAsset() const {
  NotBuilt("MenuTutorialController::RunPVPAsset");
  return {};
}
bool MenuTutorialController::RunCoopAsset() const {
  NotBuilt("MenuTutorialController::RunCoopAsset");
  return {};
}
MenuTutorialController::AssetTiming MenuTutorialController::CheckPVPAssetTiming() const {
  NotBuilt("MenuTutorialController::CheckPVPAssetTiming");
  // For an enum, {} means the value 0, whichever timing TutorialDB gives that number. It is no
  // sign that an asset waits; RunPVPAsset is the one to ask about that.
  return {};
}
MenuTutorialController::AssetTiming MenuTutorialController::CheckCoopAssetTiming() const {
  NotBuilt("MenuTutorialController::CheckCoopAssetTiming");
  return {};
}
std::string MenuTutorialController::GetPVPAsset() {
  NotBuilt("MenuTutorialController::GetPVPAsset");
  return {};
}
std::string MenuTutorialController::GetCoopAsset() {
  NotBuilt("MenuTutorialController::GetCoopAsset");
  return {};
}
void MenuTutorialController::QueueRecording(std::string, std::string, float, bool) {
  NotBuilt("MenuTutorialController::QueueRecording");
}
bool MenuTutorialController::PlayCustomRecording() const {
  NotBuilt("MenuTutorialController::PlayCustomRecording");
  return {};
}
bool MenuTutorialController::HideCancelButton() const {
  NotBuilt("MenuTutorialController::HideCancelButton");
  return {};
}
// False here means that the 0 seconds of GetMatchmakingTimeOverride are not a time to use.
bool MenuTutorialController::OverrideMatchmakingTime() const {
  NotBuilt("MenuTutorialController::OverrideMatchmakingTime");
  return {};
}
float MenuTutorialController::GetMatchmakingTimeOverride() const {
  NotBuilt("MenuTutorialController::GetMatchmakingTimeOverride");
  return {};
}
void MenuTutorialController::AssignCustomRecording() { NotBuilt("MenuTutorialController::AssignCustomRecording"); }
void MenuTutorialController::ClearRecordingQueue() { NotBuilt("MenuTutorialController::ClearRecordingQueue"); }
void MenuTutorialController::QueueLoadout(std::vector<int>, std::vector<int>) {
  NotBuilt("MenuTutorialController::QueueLoadout");
}
void MenuTutorialController::QueueOpponent(GuidedOpponent) { NotBuilt("MenuTutorialController::QueueOpponent"); }
bool MenuTutorialController::OverrideOpponent() const {
  NotBuilt("MenuTutorialController::OverrideOpponent");
  return {};
}
void MenuTutorialController::SetOpponentProfile() { NotBuilt("MenuTutorialController::SetOpponentProfile"); }
void MenuTutorialController::GameStartDequeue() { NotBuilt("MenuTutorialController::GameStartDequeue"); }
void MenuTutorialController::QueueTrophyGain(int) { NotBuilt("MenuTutorialController::QueueTrophyGain"); }
void MenuTutorialController::QueueTrophyLoss(int) { NotBuilt("MenuTutorialController::QueueTrophyLoss"); }
void MenuTutorialController::QueueCoinGain(int) { NotBuilt("MenuTutorialController::QueueCoinGain"); }
void MenuTutorialController::QueueTicketGain(int) { NotBuilt("MenuTutorialController::QueueTicketGain"); }
// The four Override questions are needed beside the four getters because a gain of 0 looks the
// same as no gain: GetCoinGain gives 0 either way, and only OverrideCoinGain tells them apart.
bool MenuTutorialController::OverrideTrophyGain() const {
  NotBuilt("MenuTutorialController::OverrideTrophyGain");
  return {};
}
bool MenuTutorialController::OverrideTrophyLoss() const {
  NotBuilt("MenuTutorialController::OverrideTrophyLoss");
  return {};
}
bool MenuTutorialController::OverrideCoinGain() const {
  NotBuilt("MenuTutorialController::OverrideCoinGain");
  return {};
}
bool MenuTutorialController::OverrideTicketGain() const {
  NotBuilt("MenuTutorialController::OverrideTicketGain");
  return {};
}
int MenuTutorialController::GetTrophyGain() {
  NotBuilt("MenuTutorialController::GetTrophyGain");
  return {};
}
int MenuTutorialController::GetTrophyLoss() {
  NotBuilt("MenuTutorialController::GetTrophyLoss");
  return {};
}
int MenuTutorialController::GetCoinGain() {
  NotBuilt("MenuTutorialController::GetCoinGain");
  return {};
}
int MenuTutorialController::GetTicketGain() {
  NotBuilt("MenuTutorialController::GetTicketGain");
  return {};
}
void MenuTutorialController::QueueChestCycle(int) { NotBuilt("MenuTutorialController::QueueChestCycle"); }
bool MenuTutorialController::OverrideGameWinChest() const {
  NotBuilt("MenuTutorialController::OverrideGameWinChest");
  return {};
}
// 0 could also be read as a chest's number, so OverrideGameWinChest has to be asked before this.
int MenuTutorialController::GetGameWinChest() {
  NotBuilt("MenuTutorialController::GetGameWinChest");
  return {};
}
void MenuTutorialController::SetBoostedCard(int, int, int, int) { NotBuilt("MenuTutorialController::SetBoostedCard"); }
void MenuTutorialController::ClearBoostedCard() { NotBuilt("MenuTutorialController::ClearBoostedCard"); }
int MenuTutorialController::GetBoostedCard() const {
  NotBuilt("MenuTutorialController::GetBoostedCard");
  return {};
}
int MenuTutorialController::GetBoostedCardChance() const {
  NotBuilt("MenuTutorialController::GetBoostedCardChance");
  return {};
}
void MenuTutorialController::ApplyBoostDecay() { NotBuilt("MenuTutorialController::ApplyBoostDecay"); }
void MenuTutorialController::QueueCard(int, int) { NotBuilt("MenuTutorialController::QueueCard"); }
// Separate from the overload above, which does not pass its call on to this one; each reports
// under the same name.
void MenuTutorialController::QueueCard(int, int, bool) { NotBuilt("MenuTutorialController::QueueCard"); }
void MenuTutorialController::SetCardReplacement(bool) { NotBuilt("MenuTutorialController::SetCardReplacement"); }
bool MenuTutorialController::IsCardReplacement() const {
  NotBuilt("MenuTutorialController::IsCardReplacement");
  return {};
}
bool MenuTutorialController::AddBonusCardsToChest() {
  NotBuilt("MenuTutorialController::AddBonusCardsToChest");
  return {};
}
int MenuTutorialController::GetChestCardID() {
  NotBuilt("MenuTutorialController::GetChestCardID");
  return {};
}
int MenuTutorialController::GetChestCardQuantity() {
  NotBuilt("MenuTutorialController::GetChestCardQuantity");
  return {};
}
const std::deque<int>& MenuTutorialController::GetChestCardIDQueue() const {
  NotBuilt("MenuTutorialController::GetChestCardIDQueue");
  // The method returns a reference, so the empty queue has to outlive the call; a local one would
  // be gone when the caller reads it. The static is made on the first call and shared by all later
  // ones, which is harmless as it is const.
  static const std::deque<int> none;
  return none;
}
const std::deque<int>& MenuTutorialController::GetChestCardQuantityQueue() const {
  NotBuilt("MenuTutorialController::GetChestCardQuantityQueue");
  // A second empty queue of its own, not the one of the card IDs. Both have size 0, so walking the
  // two side by side ends at once.
  static const std::deque<int> none;
  return none;
}
void MenuTutorialController::SetOverrideChestPrice(ChestType, int) {
  NotBuilt("MenuTutorialController::SetOverrideChestPrice");
}
bool MenuTutorialController::OverrideChestPrice(ChestType) const {
  NotBuilt("MenuTutorialController::OverrideChestPrice");
  return {};
}
// Gives 0 and not the current price it was handed. A caller keeps its own price by asking
// OverrideChestPrice first, which answers false.
int MenuTutorialController::GetOverrideChestPrice(ChestType, int) const {
  NotBuilt("MenuTutorialController::GetOverrideChestPrice");
  return {};
}
void MenuTutorialController::ClearChestPriceOverride(ChestType) {
  NotBuilt("MenuTutorialController::ClearChestPriceOverride");
}
// The overload without a type stands for all chests at once; the one above names a single type.
void MenuTutorialController::ClearChestPriceOverride() { NotBuilt("MenuTutorialController::ClearChestPriceOverride"); }
// Leaves livePages as it is. GetOverrideMenuCanvasContent dereferences that optional without a
// test, so OverrideMenuCanvasContent must have answered true before it is called; reading an empty
// optional is undefined behaviour.
void MenuTutorialController::SetOverrideMenuCanvasContent(std::vector<bool>, int) {
  NotBuilt("MenuTutorialController::SetOverrideMenuCanvasContent");
}
