#include "engine/base/Format.h"
#include "game/cards/online/SocialController.h"  // up: claims a name among all players
#include "game/cards/record/player/NicknameController.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/save/QvPrefs.h"

// Names

void UserData::SetNickname(const std::string& newNick) {
  Store(userDataInfo.nickname, SanitizeNickname(newNick), OnNameChange);
}

// Removes characters that are not allowed in a path of the cloud database.
std::string UserData::SanitizeNickname(const std::string& nickname) {
  std::string name = SanitizeInvisChars(nickname);
  std::erase_if(name, [](char c) { return std::string_view(".$[]#/").find(c) != std::string_view::npos; });
  return name;
}

// Removes all characters that aren't ASCII, and spaces at both ends.
std::string UserData::SanitizeInvisChars(const std::string& str) {
  std::string plain = str;
  std::erase_if(plain, [](char c) { return (c & 0x80) != 0; });
  return std::string(Trimmed(plain));
}

void UserData::UsernameTaken(const std::string& username, Action<bool, int> returnAction) {
  SocialController::ClaimName(username, [returnAction](bool claimed) {
    returnAction(!claimed, int(NicknameController::UsernameFetchError::NoError));
  });
}

// Account data, which is stored on the device and not in the save data

bool UserData::AccountExists() { return QvPrefs::GetInt("AccountExists") == 1; }
void UserData::SetAccountExists(bool exists) { QvPrefs::SetInt("AccountExists", exists); }
bool UserData::AutoLogin() { return QvPrefs::GetInt("AutoLogin") == 1; }
void UserData::SetAutoLogin(bool on) { QvPrefs::SetInt("AutoLogin", on); }
std::string UserData::UserEmail() { return QvPrefs::GetString("UserEmail"); }
void UserData::SetUserEmail(const std::string& email) { QvPrefs::SetString("UserEmail", email); }
std::string UserData::UserUID() { return QvPrefs::GetString("UserUID"); }
void UserData::SetUserUID(const std::string& uid) { QvPrefs::SetString("UserUID", uid); }
std::string UserData::SocialID() { return QvPrefs::GetString("SocialID"); }
void UserData::SetSocialID(const std::string& id) { QvPrefs::SetString("SocialID", id); }
