#pragma once
#include "game/Game.h"
#include "game/cards/record/matches/MatchType.h"

// What a match shows about a player or computer opponent.
class Profile : public Component {
 public:
  std::string nickname;
  std::string countryIcon;  // not shown anywhere so far
  int arena = 0, trophies = 0;
  int experienceLevel = 0;  // 0: not known yet
  float critMul = 0;
  int avatar = 0;
  bool isVip = false;
  MEMBERS(Profile, Component, nickname, countryIcon, arena, trophies, experienceLevel, critMul, avatar, isVip)
};

// The opponent of the current or last match. Lives on the object that persists across all scenes of the card game.
class OpponentProfile : public Profile {
 public:
  static inline Ref<OpponentProfile> Instance;
  static const std::vector<std::string>& Names();  // names for computer opponents

  // Makes up a computer opponent. `useJsonToSetTrophies`: its trophies come from LineUps, not from CalculateTrophies().
  void SetProfile(int arenaId, bool useJsonToSetTrophies);
  void SetNameAndVIP();
  void SetTutorialProfile();  // for the second match, also when it is repeated for practice
  void SetCustomProfile(const std::string& name, const std::string& country, int trophy, int arenaID, int avatarID,
                        bool vip);
  static int CalculateTrophies(bool specialEvent, bool isCassette, int cassetteTrophies, int playerTrophies,
                               int maxTrophy);
  static int GetRandomOpponentAvatar(const std::string& nickname);
  // These two derive the experience level from the opponent's cards. The first one never lowers it.
  void CalculateExpLevel(const MatchupList& matchup);
  void CalculateAvgExpLevel(const MatchupList& matchup, int oppStartingIndex);

  void OnCreate() override;
  MEMBERS(OpponentProfile, Profile)
};
