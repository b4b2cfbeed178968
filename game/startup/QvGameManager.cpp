#include "game/startup/QvGameManager.h"

#include "engine/platform/Preferences.h"
#include "game/online/auth/AuthController.h"
#include "services/Settings.h"

REGISTER(QvGameManager)

namespace {

// How the player chose to sign in before, as the sign-in screen left it.
constexpr const char *shownKey = "PreloadSignInShown", *appleKey = "PreloadSignInApple",
                     *googleKey = "PreloadSignInGoogle";

}  // namespace

void QvGameManager::OnCreate() {
  StandardModule::QvGameManager::OnCreate();
  nextLevelName = "game_base";
  prod_url = Settings::Text("functions.address");
  stage_url = Settings::Text("functions.stagingAddress", prod_url);
  tips = {"Upgrading your Car increases its speed, acceleration, handling, and braking.",
          "The GPS will get you there, but it may not always be the fastest way.",
          "There are various shortcuts hidden around the map.",
          "Not getting there in time? Try a different route or upgrade your car."};
  delayNotificationPrompt = true;
}

void QvGameManager::QuitGame() { App::Quit(); }

void QvGameManager::SignIntoFirebase() {
  if (std::exchange(_signInAttempted, true)) return;
  AuthController* auth = AuthController::Instance();
  const AuthController::AuthCompleteEvent done(this, [this](bool success, AuthController::AuthFailureReason) {
    if (!success) _signInAttempted = false;
  });
  const bool chosen = Preferences::GetInt(shownKey) != 0;
  if (chosen && Preferences::GetInt(appleKey))
    auth->SignInWithApple(done);
  else if (chosen && Preferences::GetInt(googleKey))
    auth->SignInWithGoogle(done);
  else
    auth->SignInAnonymously(done);
}

void QvGameManager::MigrateOldSaveData() { NotBuilt("PlayerInfo::MigrateOldSaveData"); }

void QvGameManager::InitFlowAll() { StandardModule::QvGameManager::InitFlowAll(); }
