#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class StreetMatch;
struct ChestSlotInfo;

// Shows the result of a match that has already been settled.
class PostGameUIController : public Component {
 public:
  enum EndState { Won, Tie, Lost, Tutorial, Together };

  Ref<SceneObject> canvasMultiplayerGameOver;  // the whole result
  Ref<SceneObject> canvasMultiplayerWin, canvasMultiplayerTie, canvasMultiplayerLose;
  Ref<SceneObject> canvasMultiplayer;  // shared by these three
  Ref<SceneObject> canvasMultiplayerTutorial;
  Ref<SceneObject> canvasTogether;  // co-op: the streets that both players have fed
  Ref<SceneObject> postGameOptions, rematchButton;
  Ref<Text> playerPlusMinus, opponentPlusMinus, resultHeader, resultAmount;
  Ref<SceneObject> trophiesContainer;  // for matches about trophies
  Ref<SceneObject> eventContainer;     // for matches within an event
  Ref<Text> eventProgress;
  Ref<Image> eventPicture;   // hidden after a loss
  Ref<Text> currencyMadeOf;  // how the coins are made up: stake, prize and tips
  Ref<SceneObject> trophyPlayerWin, trophyPlayerLose;
  Ref<SceneObject> currencyGrantContainer, gemGrantContainer, streakTrophiesContainer;
  Ref<Text> currencyGranted, gemsGranted, streakTrophies;
  Ref<SceneObject> chestRewardSlot, chestSlotsFullBanner, rewardsContainer;
  Ref<SceneObject> chestAdded;  // says that the chest has got a slot
  Ref<Image> chestImage;
  Ref<Text> chestName;
  std::vector<Ref<SceneObject>> boostedRewards;
  int trophyChange = 0, endStateResult = 0;  // as last shown
  bool isAlreadyBoosted = false;

  // Both sides' crowds, the streets fed in co-op, and the rewards of the first matches.
  Ref<Text> myCrowds, theirCrowds, myName, theirName, fedStreets, lostTip;
  Ref<Image> myAvatar, theirAvatar;
  Ref<Text> tutorialHeader, tutorialCoins, tutorialTrophies, tutorialChestName;
  Ref<Image> tutorialChestImage;
  Ref<SceneObject> tutorialCoinsContainer, tutorialTrophiesContainer, tutorialChest;
  std::vector<Ref<Image>> trucks;       // the player's; the one in front is first
  std::vector<Ref<SceneObject>> party;  // decorations for a win, or after co-op
  Ref<SceneObject> confetti;            // for a clear win
  Ref<Image> guestPrefab;               // one of the guests that the player has won
  Ref<SceneObject> night;               // darkens the background after a loss
  // `paidOut` says that wins bring no more coins today.
  Ref<SceneObject> boostButton, reportButton, paidOut;
  Ref<SceneObject> crowdChest;  // fills up with the streets fed in co-op

  // Opens the result, once ShowCrowds() or ShowGuests(), ShowTrucks() and ExplainLoss() have prepared it.
  virtual void MultiplayerGameOver(int endState, int playerTrophyChange, int playerTrophyStreakBonus,
                                   int opponentTrophyChange, const std::shared_ptr<const ChestSlotInfo>& chestSlotInfo,
                                   bool slotsFull);
  void ShowCrowds(int mine, int theirs);
  void ShowGuests(int count);
  void ShowTrucks(const StreetMatch& match, int me);  // the truck that has won the most guests is in front
  // If this isn't called, a loss shows a general tip.
  void ExplainLoss(const StreetMatch& match, int me);
  static void ShowAvatar(const Ref<Image>& image, int avatarId);
  virtual void ShowMainMenu();
  void StartTutorial2();  // no template has a button for this and the next one yet
  void StartRematch();
  void Boost();   // multiplies the rewards in return for watching an ad
  void Report();  // the opponent
  void OpenCanvas(SceneObject* canvasOpen);
  void CloseCanvas(SceneObject* canvasClose);
  void CloseAll();

  MEMBERS(PostGameUIController, Component, canvasMultiplayerGameOver, canvasMultiplayerWin, canvasMultiplayerTie,
          canvasMultiplayerLose, canvasMultiplayer, canvasMultiplayerTutorial, canvasTogether, postGameOptions,
          rematchButton, playerPlusMinus, opponentPlusMinus, resultHeader, resultAmount, trophiesContainer,
          eventContainer, eventProgress, eventPicture, currencyMadeOf, trophyPlayerWin, trophyPlayerLose,
          currencyGrantContainer, gemGrantContainer, streakTrophiesContainer, currencyGranted, gemsGranted,
          streakTrophies, chestRewardSlot, chestSlotsFullBanner, chestAdded, rewardsContainer, chestImage, chestName,
          boostedRewards, myCrowds, theirCrowds, myName, theirName, fedStreets, lostTip, myAvatar, theirAvatar,
          tutorialHeader, tutorialCoins, tutorialTrophies, tutorialTrophiesContainer, tutorialChestName,
          tutorialChestImage, tutorialCoinsContainer, tutorialChest, trucks, party, confetti, guestPrefab, night,
          boostButton, reportButton, paidOut, crowdChest, ShowMainMenu, StartTutorial2, StartRematch, Boost, Report)

 private:
  void Celebrate();
  void DriveHome();
  void ShowOpponentLeft();
  void ShowWon(int playerTrophyChange, int playerTrophyStreakBonus, int opponentTrophyChange,
               const std::shared_ptr<const ChestSlotInfo>& chest, bool slotsFull);
  void ShowChest(const ChestSlotInfo& chest, const Ref<Image>& image, const Ref<Text>& name,
                 const Ref<SceneObject>& place);
  void ShowTutorial(const std::shared_ptr<const ChestSlotInfo>& chest);
  void ShowSides();
  void ShowTrophiesOrEvent();
  void ShowCoins();
  Routine OfferBoostAgain();
  void ShowBoost();
  Routine WaitForPostGameAnimations();

  std::string whyLost, howWon;
  // How clear the result is, from 0 (one guest more) to 1 (eleven more). Celebration and sadness depend on it.
  float clearness = 0;
};
