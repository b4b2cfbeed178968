#pragma once
#include <string>

// Short facts about this run, for support mails and exports.
class SessionInfo {
 public:
  static void Set(const std::string& key, const std::string& value);  // ignored if one of them is empty
  static std::string GetEncoded();                                    // all of them, in the order they were added
};
