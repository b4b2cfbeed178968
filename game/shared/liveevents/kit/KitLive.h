#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/shared/liveevents/dailygoals/DailyGoalHub.h"
#include "game/shared/liveevents/difficulty/BaseDynamicDifficultyController.h"
#include "game/shared/liveevents/difficulty/EloBracketController.h"
#include "game/shared/liveevents/rushmode/QvRushModeController.h"

// A page for trying out difficulty by rating, daily goals and rush mode: ./play --show ui/kit_live
// Its parts need the player's save data, and are hidden until that is loaded.
class KitLive : public Component {
 public:
  std::vector<Ref<SceneObject>> parts;
  void OnStart() override;
  MEMBERS(KitLive, Component, parts)

 private:
  void ShowParts();
};

// Offers deals of all ratings. Buttons decide whether the player wins or loses.
class KitRating : public BaseDynamicDifficultyController {
 public:
  Ref<Text> rating, bracket, phase, deal;
  Ref<Image> badge;
  Ref<StandardModules::DynamicDifficulty::Generic::EloWarningPopup> warning;
  float strength = 3400;  // true rating of the simulated player in PlayHundred()

  void Win() { Finish(true); }
  void Lose();  // asks first
  void PlayHundred();
  void OnStart() override;
  MEMBERS(KitRating, BaseDynamicDifficultyController, rating, bracket, phase, deal, badge, warning, strength, Win, Lose,
          PlayHundred)

 protected:
  void LoadDataFromResources() override;
  bool LoadDataFromRemote(Bundle&) override { return false; }

 private:
  using EloGame = StandardModules::DynamicDifficulty::Generic::EloGame;
  void Deal();
  void Finish(bool won);
  void Show();
  std::vector<EloGame> deals;
  std::optional<EloGame> current;
};

// Buttons stand for the player's actions. Does what daily goals leave to the game: counts progress, awards points and
// raises the level.
class KitGoals : public Component, StandardModules::DailyGoals::UI::IDailyGoalPlayBridge {
 public:
  std::vector<std::string> hooks;
  Ref<Text> note;
  Ref<StandardModules::DailyGoals::UI::PostGameGoalDisplay> results;

  void Report(const std::string& hook, int count);  // one round
  void ShowResults() { results->Play(); }
  void PlayForGoal(const std::string& requiredMode) override;
  void OnCreate() override;
  void OnDestroy() override;
  MEMBERS(KitGoals, Component, hooks, note, results, Report, ShowResults)
};

// The invitation to a rush.
class KitInvitation : public StandardModules::QvRushMode::Popup::RushmodePopup {
 public:
  Ref<Text> title, content;
  void OnStartPressed() override;
  MEMBERS(KitInvitation, RushmodePopup, title, content)
};

class KitRushRow : public Component {
 public:
  Ref<Text> place, name, score;
  Ref<SceneObject> own;  // shown in the player's row
  MEMBERS(KitRushRow, Component, place, name, score, own)
};

// Runs a rush as described by settings/rush.sample.json.
class KitRush : public StandardModules::QvRushMode::QvRushModeController {
 public:
  Ref<KitInvitation> invitation;
  Ref<Text> state, clock, reward;
  Ref<KitRushRow> row;  // a template
  Ref<SceneObject> board;
  int rowsShown = 6;

  void Score(int points);
  void OnEnable() override;
  void OnStart() override;
  MEMBERS(KitRush, QvRushModeController, invitation, state, clock, reward, row, board, rowsShown, Score)

 protected:
  std::string ConfigText() const override;

 private:
  void Invite();
  void Begin();
  void End();
  void ShowClock(TimeSpan left);
  void ShowBoard();
  std::vector<Ref<KitRushRow>> rows;
};
