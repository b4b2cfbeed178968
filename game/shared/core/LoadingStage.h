#pragma once
#include "game/Game.h"

// The steps from the first frame to the main scene. The numbers are names, not the order: attribution, for example,
// comes before the sign-in. Still, advertisements and others ask `stage < LoadingStage::…`, and the report of a slow
// start lists the seconds of each by its place: look at both before you add one.
enum class LoadingStage {
  GameManagerInit,
  FirebaseDeps,
  RemoteConfig,
  ConnectionCheck,
  TrackingPrompt,
  Ump,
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
