#include "engine/assets/Content.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/liveevents/kit/KitLive.h"

REGISTER(KitInvitation)
REGISTER(KitRushRow)
REGISTER(KitRush)

using StandardModules::QvRushMode::Leaderboard::BotInfo;

void KitInvitation::OnStartPressed() {
  object->SetActive(false);
  RushmodePopup::OnStartPressed();
}

std::string KitRush::ConfigText() const { return Content::ReadOrThrow("settings/rush.sample.json"); }

void KitRush::OnEnable() {
  QvRushModeController::OnEnable();
  Subscribe(OnRushWindowCountdownStarted, &KitRush::Invite);
  Subscribe(OnRushWindowCountdownEnds, &KitRush::End);
  Subscribe(OnRushModeStarted, &KitRush::Begin);
  Subscribe(OnRushModeEnds, &KitRush::End);
  Subscribe(OnRushModeRemainingTimeUpdated, &KitRush::ShowClock);
  Subscribe(OnRushModeWindowTimeUpdated, &KitRush::ShowClock);
  Subscribe(OnRushCooldownTimeUpdated, &KitRush::ShowClock);
  Subscribe(KitInvitation::OnRushModeStart, &KitRush::StartRushMode);
}

void KitRush::OnStart() {
  QvRushModeController::OnStart();
  SetCurrentLevel(std::max(1, Config()->StartingLevel));
  if (HasRushModeStarted()) return Begin();
  End();
  if (HasRushModeWindowCountdownStarted()) Invite();  // it opened in an earlier run
}

void KitRush::Invite() {
  SetText(state, "The window is open");
  SetText(invitation->title, Config()->popupTitle);
  SetText(invitation->content, Config()->popupContent);
  invitation->object->SetActive(true);
}

void KitRush::Begin() {
  SetText(state, "Rush!");
  ShowBoard();
}

void KitRush::End() {
  SetText(state, "Until the next rush");
  ShowBoard();
}

void KitRush::Score(int points) {
  OnRushScored(points);
  ShowBoard();
}

void KitRush::ShowClock(TimeSpan left) {
  SetText(clock, left.Text("mm\\:ss"));
  if (HasRushModeStarted()) ShowBoard();
}

void KitRush::ShowBoard() {
  const int rank = HasRushModeStarted() ? GetPlayerRank() : std::max(0, GetPlayerFinalRank());
  const Reward won = HasRushModeStarted() ? GetPlayerReward() : GetFinalReward();
  SetText(reward, won.amount > 0 ? fmt::format("Place {}: {} {}s", rank + 1, won.amount, won.type) : "");

  std::vector<BotInfo> lines = GetLeaderBoardData("You");
  // Leave out rows at the top if the player's own row would otherwise be below the last visible one.
  const int skipped = std::clamp(rank - rowsShown + 1, 0, std::max(0, int(lines.size()) - rowsShown));
  lines.erase(lines.begin(), lines.begin() + skipped);
  lines.resize(std::min(lines.size(), size_t(rowsShown)));
  int place = skipped;
  ShowRows(rows, lines, row.Get(), board.Get(), [&](KitRushRow& shown, const BotInfo& line) {
    ++place;
    SetText(shown.place, std::to_string(place));
    SetText(shown.name, line.botname);
    SetText(shown.score, fmt::format("{:.0f}", line.botScore));
    ShowPart(shown.own, line.isPlayer);
  });
}
