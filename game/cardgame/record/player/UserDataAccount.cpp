/*
 * Defines the account side of UserData: nickname, login flags, e-mail address and identifiers. The
 * getters return false or an empty string and the setters store nothing, so a value that was set
 * does not come back from its getter. All bodies pass their names to NotBuilt.
 */
#include "game/cardgame/record/player/UserData.h"

void UserData::SetNickname(const std::string&) { NotBuilt("UserData::SetNickname"); }
// Returns an empty string, not the text passed in. A caller that puts the result in place of its
// input loses the input.
std::string UserData::SanitizeNickname(const std::string&) {
  NotBuilt("UserData::SanitizeNickname");
  return {};
}
std::string UserData::SanitizeInvisChars(const std::string&) {
  NotBuilt("UserData::SanitizeInvisChars");
  return {};
}
// The action is the only way for an answer to get out, as the function returns void. It is not
// called here, so nothing should wait for it.
void UserData::UsernameTaken(const std::string&, Action<bool, int>) { NotBuilt("UserData::UsernameTaken"); }
bool UserData::AccountExists() {
  NotBuilt("UserData::AccountExists");
  return false;
}
void UserData::SetAccountExists(bool) { NotBuilt("UserData::SetAccountExists"); }
// Independent of AccountExists(): neither function asks the other, and both give false.
bool UserData::AutoLogin() {
  NotBuilt("UserData::AutoLogin");
  return false;
}
void UserData::SetAutoLogin(bool) { NotBuilt("UserData::SetAutoLogin"); }
std::string UserData::UserEmail() {
  NotBuilt("UserData::UserEmail");
  return {};
}
void UserData::SetUserEmail(const std::string&) { NotBuilt("UserData::SetUserEmail"); }
std::string UserData::UserUID() {
  NotBuilt("UserData::UserUID");
  return {};
}
void UserData::SetUserUID(const std::string&) { NotBuilt("UserData::SetUserUID"); }
std::string UserData::SocialID() {
  NotBuilt("UserData::SocialID");
  return {};
}
void UserData::SetSocialID(const std::string&) { NotBuilt("UserData::SetSocialID"); }
