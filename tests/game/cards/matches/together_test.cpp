// The emotes that two players exchange, and the recordings that can replace an opponent.
#include "game/cards/matches/emotes/Emote.h"
#include "game/cards/matches/emotes/EmoteAI.h"
#include "game/cards/matches/emotes/EmoteDisplayManager.h"
#include "game/cards/matches/emotes/EmoteEventManager.h"
#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/player/Cosmetics.h"
#include "services/rooms/RoomMessages.h"
#include "tests/game/cards/CardFixture.h"

using EmoteExchange = CardFixture;

TEST_F(EmoteExchange, UnknownEmotesAreIgnored) {
  auto* events = (new SceneObject)->Add<EmoteEventManager>();
  int emotes = 0;
  events->OnEmote.Add(events, [&] { ++emotes; });
  const Json cases[] = {Json(),
                        Json::array(),
                        Json::array({1, true}),
                        Json::array({"1", true, true}),
                        Json::array({1, 1, true}),
                        Json::array({-1, true, true}),
                        Json::array({int64_t(1) << 40, true, true}),
                        Json::array({1.5, true, true}),
                        Json::array({1, true, true, true})};
  for (const Json& content : cases) events->OnEvent({EmoteEventManager::emoteEventCode, content});
  events->OnEvent({EmoteEventManager::emoteEventCode + 1, Json::array({1, true, true})});  // not an emote
  EXPECT_EQ(emotes, 0);

  // Well formed, but for emotes that don't exist.
  (new SceneObject)->Add<QvPhotonManager>();
  SceneObject* screen = CopyObject(Template::Load("ui/cards/emotes"));
  app.Step();
  const EmoteDisplayManager* shown = screen->Get<EmoteDisplayManager>();
  const auto count = [&] {
    return shown->playerEmoteContainer->Children().size() + shown->opponentEmoteContainer->Children().size();
  };
  const size_t before = count();
  for (int i = 0; i < 1000; ++i) {
    const int id = Random::Range(int(CosmeticResources::Emotes()->emoteCosmetics.size()), 1 << 30);
    EmoteEventManager::Instance->OnEvent(
        {EmoteEventManager::emoteEventCode, Json::array({id, Random::Range(0, 2) == 0, Random::Range(0, 2) == 0})});
  }
  EXPECT_EQ(count(), before);
  EXPECT_TRUE(shown->openEmotePanelButton->interactable);
  EmoteEventManager::Instance->OnEvent({EmoteEventManager::emoteEventCode, Json::array({0, true, true})});
  EXPECT_EQ(count(), before + 1) << "an emote that exists is shown";
}

TEST_F(EmoteExchange, TheComputerAnswersEmotesAfterAPause) {
  SceneObject* screen = CopyObject(Template::Load("ui/cards/emotes"));
  EmoteAI* computer = screen->Get<EmoteAI>();
  std::vector<double> responses;
  EmoteEventManager::Instance->OnEmote.Add(screen, [&](int, bool isPlayer, bool) {
    if (!isPlayer) responses.push_back(Time::now);
  });
  app.Step();
  const EmoteDisplayManager& shown = *screen->Get<EmoteDisplayManager>();
  const auto countEmotes = [](const Ref<SceneObject>& side) {
    return side->AllInChildren<Emote>(Inactive::Include).size();
  };
  computer->PlayerType = EmotePlayerType::Spammy;
  const double sentAt = Time::now;
  EmoteEventManager::Instance->SendEmote(0, true, true);
  EXPECT_TRUE(countEmotes(shown.playerEmoteContainer) == 1 && countEmotes(shown.opponentEmoteContainer) == 0);
  computer->PlayerType = EmotePlayerType::Disabled;  // the computer sends no further emotes
  app.Run(12);
  ASSERT_FALSE(responses.empty());
  EXPECT_TRUE(countEmotes(shown.playerEmoteContainer) == 1 && countEmotes(shown.opponentEmoteContainer) > 0);
  // The computer queues its answer after 2.7 to 7.5 seconds, and sends it 2.4 seconds later.
  EXPECT_GE(responses[0] - sentAt, 5.1 - 0.05);
  EXPECT_LE(responses[0] - sentAt, 9.9 + 0.1);
  EXPECT_TRUE(shown.openEmotePanelButton->interactable) << "the player can send another emote";
}

TEST(Cassettes, AreReadLineByLine) {
  CassettePlayer player;
  player.SetRecording("Boss rolls:titleA,titleB\n\n2#13.5,place,3,1\n");
  EXPECT_EQ(player.bossTitlesToRoll, (std::vector<std::string>{"titleA", "titleB"}));
  ASSERT_EQ(player.records.size(), 1u);
  EXPECT_EQ(player.records[0].ToString(), "[2#13.5] RECORDING place,3,1");
  EXPECT_TRUE(player.Use());
  for (const char* line : {"place", "2,place", "x#1,place", "2#soon,place"})
    EXPECT_THROW(player.SetRecording(line), std::runtime_error) << line;
  player.SetShutdownReason(ShutdownCode::IsMultiplayer);
  player.SetShutdownReason(ShutdownCode::NoRecordsLeft);
  EXPECT_EQ(player.ShutdownReason(), ShutdownCode::IsMultiplayer);

  const struct {
    int wins, losses, ratio;
  } cases[] = {{0, 3, 1}, {5, 0, 1'000'000'000}, {3, 2, 150}, {1, 3, 33}};
  for (const auto& c : cases)
    EXPECT_EQ((CassetteMetadata{.player_wins = c.wins, .player_loses = c.losses}.PlayerWinRatio100()), c.ratio);
}
