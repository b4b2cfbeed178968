#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

namespace {

constexpr const char* gemSign = "<sprite=0>";
constexpr int emptySlot = -1;

}  // namespace

void UserData::SetCurrentEmotes(std::vector<int> emotes) {
  Store(userDataInfo.currentEmotes, std::move(emotes), OnEmoteChange);
}
void UserData::SetUnlockedEmotes(std::vector<int> emotes) {
  Store(userDataInfo.unlockedEmotes, std::move(emotes), OnEmoteChange);
}

bool UserData::UnlockEmote(int emoteDBIdx, bool grantRewardIfDuplicate) {
  lastCosmeticWasDuplicate = Contains(userDataInfo.unlockedEmotes, emoteDBIdx);
  if (lastCosmeticWasDuplicate) {
    if (grantRewardIfDuplicate) {
      Give(Currency::Gems, duplicateEmoteGems);
      OnGranted.Raise({.gems = duplicateEmoteGems,
                       .text = SayTagged("txtEmoteAlreadyUnlockedGrant",
                                         "Emote already unlocked! You've been substituted {0} {1} instead!",
                                         duplicateEmoteGems, gemSign)});
    } else {
      OnNotice.Raise(SayTagged("txtEmoteAlreadyUnlocked", "Emote already unlocked!"));
    }
    return false;
  }
  userDataInfo.unlockedEmotes.push_back(emoteDBIdx);
  std::vector<int>& slots = userDataInfo.currentEmotes;
  if (const auto free = std::ranges::find(slots, emptySlot); free != slots.end()) *free = emoteDBIdx;
  SaveUserData(true);
  OnEmoteChange.Raise();
  OnNewCosmetic.Raise(false);
  return true;
}

bool UserData::SwapCurrentEmote(int currentEmoteToSwap, int newEmote) {
  std::vector<int> slots = CurrentEmotes();
  const auto slot = std::ranges::find(slots, currentEmoteToSwap);
  if (slot == slots.end() || Contains(slots, newEmote)) return false;
  *slot = newEmote;
  SetCurrentEmotes(std::move(slots));
  return true;
}

void UserData::SetCurrentAvatar(int avatar) {
  Store(userDataInfo.currentAvatar, avatar);
  OnAvatarChange.Raise(TotalTrophies());
}
void UserData::SetUnlockedAvatars(std::vector<int> avatars) {
  Store(userDataInfo.unlockedAvatars, std::move(avatars));
  OnAvatarChange.Raise(TotalTrophies());
}

bool UserData::UnlockAvatar(int avatarIdx, bool grantRewardIfDuplicate) {
  lastCosmeticWasDuplicate = Contains(userDataInfo.unlockedAvatars, avatarIdx);
  if (lastCosmeticWasDuplicate) {
    if (grantRewardIfDuplicate) {
      Give(Currency::Gems, duplicateAvatarGems);
      OnNotice.Raise(SayTagged("txtDuplicateAvatar", "Duplicate Avatar +{0}", duplicateAvatarGems) + " " + gemSign);
    } else {
      OnNotice.Raise(SayTagged("txtAvatarAlreadyUnlocked", "Avatar already unlocked!"));
    }
    return false;
  }
  userDataInfo.unlockedAvatars.push_back(avatarIdx);
  SaveUserData(true);
  OnAvatarChange.Raise(TotalTrophies());
  OnNewCosmetic.Raise(true);
  return true;
}
