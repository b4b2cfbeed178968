#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class StreetMatch;
struct ChestSlotInfo;

// The result of a match. It only shows what has already been settled.
class PostGameUIController : public Component {
 public:
  enum EndState { Won, Tie, Lost, Tutorial, Together };

  Ref<SceneObject> canvasMultiplayerGameOver;  // all of it
  Ref<SceneObject> canvasMultiplayerWin, canvasMultiplayerTie, canvasMultiplayerLose;
  Ref<SceneObject> canvasMultiplayer;  // what these three share
  Ref<SceneObject> canvasMultiplayerTutorial;
  Ref<SceneObject> canvasTogether;  // the streets that both players have fed
  Ref<SceneObject> postGameOptions, rematchButton;
  Ref<Text> playerPlusMinus, opponentPlusMinus, resultHeader, resultAmount;
  Ref<SceneObject> trophiesContainer;  // of a match that is about trophies
  Ref<SceneObject> eventContainer;     // of one within an event
  Ref<Text> eventProgress;
  Ref<Image> eventPicture;   // after a win
  Ref<Text> currencyMadeOf;  // stake, prize and tips, of which the coins are the sum
  Ref<SceneObject> trophyPlayerWin, trophyPlayerLose;
  Ref<SceneObject> currencyGrantContainer, gemGrantContainer, streakTrophiesContainer;
  Ref<Text> currencyGranted, gemsGranted, streakTrophies;
  Ref<SceneObject> chestRewardSlot, chestSlotsFullBanner, rewardsContainer;
  Ref<SceneObject> chestAdded;  // the words that the chest has found a place
  Ref<Image> chestImage;
  Ref<Text> chestName;
  std::vector<Ref<SceneObject>> boostedRewards;
  int trophyChange = 0, endStateResult = 0;  // that were last shown
  bool isAlreadyBoosted = false;

  // Both sides' crowds, the streets fed together, and what the first matches bring.
  Ref<Text> myCrowds, theirCrowds, myName, theirName, fedStreets, lostTip;
  Ref<Image> myAvatar, theirAvatar;
  Ref<Text> tutorialHeader, tutorialCoins, tutorialTrophies, tutorialChestName;
  Ref<Image> tutorialChestImage;
  Ref<SceneObject> tutorialCoinsContainer, tutorialTrophiesContainer, tutorialChest;
  std::vector<Ref<Image>> trucks;       // the player's, the one in front first
  std::vector<Ref<SceneObject>> party;  // decorations for a win, or for two who played together
  Ref<SceneObject> confetti;            // for a clear win
  Ref<Image> guestPrefab;               // one of those who were won
  Ref<SceneObject> night;               // after a loss
  Ref<SceneObject> boostButton, reportButton, paidOut;
  Ref<SceneObject> crowdChest;  // which the streets fed together fill

  virtual void MultiplayerGameOver(int endState, int playerTrophyChange, int playerTrophyStreakBonus,
                                   int opponentTrophyChange, const std::shared_ptr<const ChestSlotInfo>& chestSlotInfo,
                                   bool slotsFull);
  void ShowCrowds(int mine, int theirs);
  void ShowGuests(int count);
  void ShowTrucks(const StreetMatch& match, int me);   // whichever has won most guests stands in front
  void ExplainLoss(const StreetMatch& match, int me);  // before MultiplayerGameOver; else it gives general advice
  static void ShowAvatar(const Ref<Image>& image, int avatarId);
  virtual void ShowMainMenu();
  void StartTutorial2();  // no template has a button for this and the next one yet
  void StartRematch();
  void Boost();   // for an advertisement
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
  void ShowGoneHome();
  void ShowWon(int playerTrophyChange, int playerTrophyStreakBonus, int opponentTrophyChange,
               const std::shared_ptr<const ChestSlotInfo>& chest, bool slotsFull);
  void ShowChest(const ChestSlotInfo& chest, const Ref<Image>& image, const Ref<Text>& name,
                 const Ref<SceneObject>& place);
  void ShowTutorial(const std::shared_ptr<const ChestSlotInfo>& chest);
  void ShowSides();
  void ShowTrophiesOrEvent();
  void ShowCoins();
  void ShowBoost();
  Routine WaitForPostGameAnimations();

  std::string whyLost, howWon;
  float clearness = 0;  // of the result: from 0, decided by one guest, to 1; joy and sorrow grow with it
};
