#pragma once
#include "engine/interface/Text.h"
#include "game/cards/record/matches/MatchData.h"
#include "game/cards/windows/QvWindow.h"

class StaticRosterDisplay;
struct PlayerInfoStatic;

// One match in the history.
class DisplayedMatch : public Component {
 public:
  struct Side {  // the texts and pictures for one player
    Ref<Text> trophies;
    Ref<SceneObject> heartContainer;
    std::vector<Ref<SceneObject>> hearts;
    Ref<SceneObject> expContainer, loadoutContainer, critContainer;
    Ref<Text> exp, loadout, crit;
    std::vector<Ref<Text>> cardLevels;
    Ref<StaticRosterDisplay> roster;
  };
  Side player, opponent;
  Ref<Text> PlayerName, OpponentName;
  Ref<SceneObject> VictoryObject, DefeatObject, TrophyDiffContainer, WaveContainer;
  Ref<Text> MatchResult, MatchType, TrophyDiff, CoopWave;

  // `playerStatic`: all cards, by id
  void PopulateData(const MatchData& data, const std::vector<const PlayerInfoStatic*>& playerStatic);
  MEMBERS(DisplayedMatch, Component, player, opponent, PlayerName, OpponentName, VictoryObject, DefeatObject,
          TrophyDiffContainer, WaveContainer, MatchResult, MatchType, TrophyDiff, CoopWave)
};
FIELDS(DisplayedMatch::Side, trophies, heartContainer, hearts, expContainer, loadoutContainer, critContainer, exp,
       loadout, crit, cardLevels, roster)

// The window with the player's latest matches, the newest on top.
class MatchHistory : public QvWindow {
 public:
  static constexpr int DISPLAYED_MATCHES = 49;

  Ref<SceneObject> noMatches, matchContainer;
  Ref<DisplayedMatch> matchPrefab;

  void OpenHistory() { object->SetActive(true); }
  void CloseHistory() { CloseWindow(); }

  void OnStart() override;
  MEMBERS(MatchHistory, QvWindow, noMatches, matchContainer, matchPrefab, OpenHistory, CloseHistory)

 private:
  std::vector<Ref<DisplayedMatch>> matchObjects;
};

// The button that opens the match history.
class FindMatchHistory : public Component {
 public:
  Ref<SceneObject> historyPanel;  // a template

  void OpenPanel();
  MEMBERS(FindMatchHistory, Component, historyPanel, OpenPanel)
};
