/*
 * Emote and avatar members of UserData that pass their own name to NotBuilt and touch no other
 * state. Their parameters are unnamed, so no argument is read, and both unlock calls and the emote
 * swap answer false.
 */
#include "game/cardgame/record/player/UserData.h"

void UserData::SetCurrentEmotes(std::vector<int>) { NotBuilt("UserData::SetCurrentEmotes"); }
void UserData::SetUnlockedEmotes(std::vector<int>) { NotBuilt("UserData::SetUnlockedEmotes"); }
bool UserData::UnlockEmote(int, bool) {
  NotBuilt("UserData::UnlockEmote");
  return false;
}
bool UserData::SwapCurrentEmote(int, int) {
  NotBuilt("UserData::SwapCurrentEmote");
  return false;
}
void UserData::SetCurrentAvatar(int) { NotBuilt("UserData::SetCurrentAvatar"); }
void UserData::SetUnlockedAvatars(std::vector<int>) { NotBuilt("UserData::SetUnlockedAvatars"); }
bool UserData::UnlockAvatar(int, bool) {
  NotBuilt("UserData::UnlockAvatar");
  return false;
}
