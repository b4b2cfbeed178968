#pragma once
#include "game/Game.h"

// What other players of the card game may know about somebody.
struct PublicProfile {
  std::string PhotonUserId;  // his id in rooms and among friends
  int AvatarId = 0, Trophies = 0;
  std::string Nickname, RegistrationToken;  // the token: where messages reach his device
  std::string FirebaseUid, ReferrerId, languageCode;
  int64_t LastUpdatedTicks = 0;

  std::string GetLanguageCode() const;  // the default language when he has none
  std::string GetPublicProfileJson() const;
};
FIELDS(PublicProfile, PhotonUserId, AvatarId, Trophies, Nickname, RegistrationToken, FirebaseUid, ReferrerId,
       languageCode, LastUpdatedTicks)
