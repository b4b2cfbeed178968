#pragma once
#include "game/Game.h"

// What other players of the card game can find out about a player.
struct PublicProfile {
  std::string PhotonUserId;  // the player's id in online rooms and for friends
  int AvatarId = 0, Trophies = 0;
  std::string Nickname;
  std::string RegistrationToken;  // the device's address for push notifications
  std::string FirebaseUid, ReferrerId, languageCode;
  int64_t LastUpdatedTicks = 0;

  std::string GetLanguageCode() const;  // the default language if there is none
  std::string GetPublicProfileJson() const;
};
FIELDS(PublicProfile, PhotonUserId, AvatarId, Trophies, Nickname, RegistrationToken, FirebaseUid, ReferrerId,
       languageCode, LastUpdatedTicks)
