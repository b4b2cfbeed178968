#include "game/cards/matches/lineup/OpponentProfile.h"

#include "game/cards/matches/controller/GameController.h"
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/lineup/NameGenerator.h"
#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/ExtensionMethods.h"

REGISTER(Profile)
REGISTER(OpponentProfile)

namespace {

constexpr int longestName = 16;  // letters
constexpr float vipChance = 0.15f;
// Extra attempts to draw a name that owns the season pass, if the opponent's cards require it.
constexpr int vipNameAttempts = 9;
constexpr int trophyLimit = 9'999'999;

const std::vector<std::string> countries = {"France",   "England", "Russia",    "Brazil",  "Japan",
                                            "Portugal", "Egypt",   "Argentina", "USA",     "Netherlands",
                                            "Spain",    "Croatia", "Serbia",    "Uruguay", "Colombia"};

int AverageLevel(const MatchupList& matchup, size_t first) {
  int sum = 0;
  for (size_t i = first; i < matchup.size(); ++i) sum += matchup[i].first->LevelToDisplay(matchup[i].second.cardLevel);
  return first < matchup.size() ? sum / int(matchup.size() - first) : 0;
}

}  // namespace

const std::vector<std::string>& OpponentProfile::Names() {
  static const std::vector<std::string> names = NameGenerator::Words("nicknames");
  return names;
}

void OpponentProfile::OnCreate() {
  if (!Instance)
    Instance = this;
  else if (Instance != this)
    Destroy(object);
  experienceLevel = 1;  // overrides what a template may have set
}

void OpponentProfile::SetNameAndVIP() {
  const bool fromList = Random::Range(0, 3) == 0 && !Names().empty();
  nickname = fromList ? Random::OneOf(Names()) : NameGenerator::GenerateName(longestName, true);
  isVip = NameGenerator::AiNameIsVip(nickname, vipChance);
}

void OpponentProfile::SetProfile(int arenaId, bool useJsonToSetTrophies) {
  const GameController* match = GameController::Instance.Get();
  const UserData* user = UserData::Instance.Get();
  SetNameAndVIP();
  const bool needsPass = match && match->MatchupContainsVipTower(false);
  for (int i = 0; i < vipNameAttempts && needsPass && !isVip; ++i) SetNameAndVIP();
  countryIcon = Random::OneOf(countries);
  arena = arenaId;

  if (!GameController::IsMultiplayerGame()) {
    const bool recorded = CassettePlayer::UseAndReady();
    if (useJsonToSetTrophies && LineUps::Instance)
      trophies = LineUps::Instance->GenerateOpponentTrophies();
    else
      trophies = CalculateTrophies(match && match->matchType == MatchType::SpecialEvent, recorded,
                                   recorded ? CassettePlayer::Instance().CassetteMetadata.trophies : -1,
                                   user ? user->TotalTrophies() : 0, trophyLimit);
    if (Arena::instance) arena = Arena::instance->GetCurrentArenaLevel(trophies);
  }
  if (experienceLevel == 0) {  // within one level of the player's
    const int playersLevel = user ? user->CurrentExperienceLevel() : 1;
    const int highest = user ? int(user->ExperienceLevels.size()) : 1;
    experienceLevel = std::clamp(playersLevel - Random::Range(-1, 2), 1, highest);
  }
  avatar = GetRandomOpponentAvatar(nickname);  // last, because the available avatars depend on the values above
}

void OpponentProfile::SetTutorialProfile() {
  nickname = "Ginger";  // the opponent after the first one, which templates/cards/match.json describes
  countryIcon = "bay";
  arena = 0;
  avatar = UserData::Instance && UserData::Instance->CurrentAvatar() == 2 ? 0 : 2;  // not the player's own
  trophies = 3;
  isVip = false;
}

void OpponentProfile::SetCustomProfile(const std::string& name, const std::string& country, int trophy, int arenaID,
                                       int avatarID, bool vip) {
  nickname = name;
  countryIcon = country;
  trophies = trophy;
  arena = arenaID;
  avatar = avatarID;
  isVip = vip;
}

int OpponentProfile::CalculateTrophies(bool specialEvent, bool isCassette, int cassetteTrophies, int playerTrophies,
                                       int maxTrophy) {
  // `Random::Value()` is at most 1, so it hardly changes the trophies that it is added to. That is intended.
  constexpr int highRecording = 5000, highPlayer = 4000;
  int result = 0;
  if (specialEvent) {
    result = Random::Range(0, 4000);
  } else if (isCassette && cassetteTrophies > highRecording && playerTrophies > highPlayer) {
    result = playerTrophies + int(Random::Value() - float(std::max(50, playerTrophies / 25)));
  } else if (isCassette && cassetteTrophies > highRecording) {
    result = Random::Range(3000, 5000);
  } else if (isCassette && cassetteTrophies > 0) {
    result = cassetteTrophies + int(Random::Value() - 50);
  } else {
    result = std::abs(playerTrophies - int(std::floor(Random::Range(-15.f, 15.f))));
  }
  if (maxTrophy != 0 && result > maxTrophy) result = maxTrophy - Random::Range(0, 250);
  return std::max(0, result);
}

int OpponentProfile::GetRandomOpponentAvatar(const std::string& nickname) {
  std::vector<const AvatarCosmetic*> avatars = CosmeticResources::GetAiUnlocked();
  if (const UserData* user = UserData::Instance.Get(); user && avatars.size() > 1)  // not the player's own
    std::erase_if(avatars, [&](const AvatarCosmetic* avatar) { return avatar->avatarId == user->CurrentAvatar(); });
  if (avatars.empty()) return 0;
  return avatars[StandardModule::ExtensionMethods::Range(0, int(avatars.size()), {nickname})]->avatarId;
}

void OpponentProfile::CalculateExpLevel(const MatchupList& matchup) {
  // Both line-ups start with the same type of card, so the opponent's half starts where that type appears again.
  for (size_t i = 1; i < matchup.size(); ++i) {
    if (matchup[i].first->type != matchup[0].first->type) continue;
    experienceLevel = std::max(experienceLevel, AverageLevel(matchup, i));
    return;
  }
}

void OpponentProfile::CalculateAvgExpLevel(const MatchupList& matchup, int oppStartingIndex) {
  experienceLevel = AverageLevel(matchup, size_t(oppStartingIndex));
}
