#pragma once

// Preferences that QvPrefs keeps on this device, while all others follow the player to other devices: those that
// start-up needs before the save files are loaded, and what is true of this device alone.
inline constexpr const char* deviceKeys[] = {
    // Chosen by the player
    "currentLanguage", "SoundVolume", "SfxVolume", "MusicVolume", "ScreenOrientation",
    // Account and purchases
    "PreloadSignInShown", "PreloadSignInApple", "PreloadSignInGoogle", "noads", "subscriptionsConfirmed",
    // Earlier runs
    "firstSession", "currentVersion", "lastVersion", "VersionRan", "ANRLastSession", "startup:lastStartupDate",
    "startup:lastSevenFirstStartupHours", "startup:deferredQuitEvent",
    // Set by testers
    "AdvancedDays", "DebugUMPGeography",
    // Only read so far
    "notifEnabled", "HS"};

// The same for the card game's player, whose save data stays on the device, too. StashedSaves puts both aside when the
// player signs out; the values of these keys have to be whole numbers. If a guide's flag is missing here, it follows
// the player to their other devices, where the card game starts afresh, but without that guide.
inline constexpr const char* cardPlayerKeys[] = {
    "tut1complete",       "tut2complete",         "tut3complete",       "coopTutComplete",     "rosterTutComplete",
    "draftTutComplete",   "skipTutQuestStep",     "skipTutUpgradeStep", "IsTutorialEverShown", "passUnlocked",
    "lastBattlePassTier", "lastBattlePassPoints", "HighestArenaShown",  "goalTarget",          "CoopModeCount"};
