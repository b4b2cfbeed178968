#pragma once
#include "game/Game.h"
#include "game/cards/record/matches/MatchType.h"

// What is shown of a player or computer opponent in a match.
class Profile : public Component {
 public:
  std::string nickname;
  std::string countryIcon;  // no page shows it so far
  int arena = 0, trophies = 0;
  int experienceLevel = 0;  // 0: not known yet
  float critMul = 0;
  int avatar = 0;
  bool isVip = false;
  MEMBERS(Profile, Component, nickname, countryIcon, arena, trophies, experienceLevel, critMul, avatar, isVip)
};

// The opponent of the present match, or of the last one. It belongs to the object that all card game scenes keep.
class OpponentProfile : public Profile {
 public:
  static inline Ref<OpponentProfile> Instance;
  static const std::vector<std::string>& Names();  // names for computer opponents

  // Makes up a computer opponent.
  void SetProfile(int arenaId, bool useJsonToSetTrophies);
  void SetNameAndVIP();
  void SetTutorialProfile();  // of the second match and of practice
  void SetCustomProfile(const std::string& name, const std::string& country, int trophy, int arenaID, int avatarID,
                        bool vip);
  static int CalculateTrophies(bool specialEvent, bool isCassette, int cassetteTrophies, int playerTrophies,
                               int maxTrophy);
  static int GetRandomOpponentAvatar(const std::string& nickname);
  // The level of experience that fits the opponent's cards; the first never lowers it.
  void CalculateExpLevel(const MatchupList& matchup);
  void CalculateAvgExpLevel(const MatchupList& matchup, int oppStartingIndex);

  void OnCreate() override;
  MEMBERS(OpponentProfile, Profile)
};
