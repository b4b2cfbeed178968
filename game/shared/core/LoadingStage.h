#pragma once
#include "game/Game.h"

// The stages of the start-up. They don't all run in this order: attribution, for example, comes before the sign-in.
// Before you add one, look at code such as `stage < LoadingStage::…`, and at the report of a slow start, which lists
// the seconds of each stage by its index.
enum class LoadingStage {
  GameManagerInit,
  FirebaseDeps,
  RemoteConfig,
  ConnectionCheck,
  TrackingPrompt,
  Ump,  // the consent form
  VersionCheck,
  AssetBundleInit,
  AuthCheck,
  LoadSaveData,
  LoadMainScene,
  AttributionPartnerInit,
  EnterMainScene,
  PurchaserInit,
  AdManagerInit,
  SignInPrompt,
  SetIOSSpotlight,
  EndOfStartup
};
constexpr int loadingStageCount = int(CountUpTo<LoadingStage::EndOfStartup>());

enum class RemoteConfigStatus { NotInit, Failed, Pending, Success };
