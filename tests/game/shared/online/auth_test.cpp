#include <gtest/gtest.h>

#include "engine/platform/Preferences.h"
#include "engine/platform/SystemDialog.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/StepUntil.h"

namespace {

using Failure = AuthController::AuthFailureReason;

// A game whose cloud services have started.
class Game {
 public:
  Game() {
    App::Start();
    StepUntil(app, [] { return AuthController::State == AuthState::SignedIn; });
  }
  std::string SignInWithGoogle(size_t button) {
    std::string told;
    AuthController::Instance()->SignInWithGoogle([&](bool success, Failure reason) {
      told = std::string(success ? "yes " : "no ") + std::string(NameOf(reason));
    });
    EXPECT_TRUE(SystemDialog::Current());
    SystemDialog::Answer(button);
    app.Run(1, 0.1f);
    return told;
  }
  TestApp app;
};

}  // namespace

TEST(SignIn, AGuestKeepsTheAccountWhenLinkingAnother) {
  Game game;
  ASSERT_TRUE(AuthController::IsSignedIn());
  const std::string guest = AuthController::UserId();
  EXPECT_EQ(game.SignInWithGoogle(0), "no CRED_FAILED");
  EXPECT_TRUE(AuthController::IsSignedIn()) << "declining only cancels the linking";
  EXPECT_EQ(game.SignInWithGoogle(1), "yes NONE");
  EXPECT_EQ(AuthController::UserId(), guest);
  EXPECT_EQ(game.SignInWithGoogle(1), "yes NONE") << "already linked counts as signed in";
  EXPECT_EQ(Accounts::Current()->providers.size(), 1u);

  std::string heard;
  AuthController::OnSignOut.Add(Action<bool>([&](bool) { heard += "out "; }));
  Accounts::SignOut();
  game.app.Run(0.2f);
  EXPECT_EQ(AuthController::UserId(), "firebase_user_unavailable");
  AuthController::OnSignIn.Add(Action<bool, AuthController::SignInMethod>(
      [&](bool success, AuthController::SignInMethod) { heard += success ? "+" : "-"; }));
  EXPECT_EQ(heard, "out -") << "late listeners receive the last result at once …";

  EXPECT_EQ(game.SignInWithGoogle(0), "no CRED_FAILED");
  EXPECT_EQ(AuthController::State, AuthState::NotSignedIn);
  EXPECT_EQ(game.SignInWithGoogle(1), "yes NONE");
  EXPECT_EQ(AuthController::UserId(), guest);
  EXPECT_EQ(heard, "out -") << "… and no later results";
}

TEST(SignIn, TheNextStartUsesTheSameService) {
  const AuthController::Service& google = AuthController::Services().back();
  TestApp app;
  for (const char* flag : {AuthController::chosenKey, google.key}) Preferences::SetInt(flag, 1);
  App::Start();
  ASSERT_TRUE(StepUntil(app, [] { return SystemDialog::Current(); }));
  SystemDialog::Answer(1);
  ASSERT_TRUE(StepUntil(app, AuthController::IsSignedIn));
  EXPECT_EQ(Accounts::Current()->providers, std::vector<std::string>{std::string(google.provider)});
}
