#include "game/cards/store/chests/ChestOpenContainer.h"

#include "engine/platform/Input.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/RewardPopup.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/chests/ChestCardIcon.h"
#include "game/cards/store/chests/ChestOpenController.h"
#include "game/cards/store/popups/CollectRewardsParticles.h"
#include "game/cards/windows/ToasterManager.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(ChestOpenContainer)

namespace {

constexpr float promptAfter = 6;                // seconds without a tap
constexpr int firstCubes = 12, laterCubes = 5;  // flying ice cubes
constexpr float truckDuration = 2.6f;           // seconds for which a truck without a chest is shown

void TellGuidesOfOpening(MenuTutorialStep step) {
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable()) guides->CheckContinueAction(step);
}

}  // namespace

// The end: all items together

Action<> ChestOpenContainer::AfterRewardPopupAction(const ChestInfo& chestInfo, const CardQuantities& playerCards,
                                                    int numCoins, int numGems) {
  Action<> afterwards = [numCoins, numGems, tickets = chestInfo.eventTickets] {
    if (CollectRewardsParticles* collectEffects = CollectRewardsParticles::Instance.Get()) {
      if (numCoins >= 1) collectEffects->EnqueueFreemiumParticle();
      if (numGems >= 1) collectEffects->EnqueuePremiumParticle();
    }
    if (tickets > 0 && UserData::Instance) UserData::Instance->CheckDraftTutorial();
  };
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckSpecificCardTiming(afterwards, playerCards);  // may append the start of a guide
  return afterwards;
}

void ChestOpenContainer::ShowRewards(ChestInfo& chestInfo, const CardQuantities& playerCards, int numCoins,
                                     int numGems) {
  if (StandardUIController* menu = StandardUIController::IfAvailable())
    menu->ShowRewardPopup(playerCards, numCoins, numGems, chestInfo.eventTickets,
                          SayTagged("txtChestRewards", "CHEST REWARDS"),
                          AfterRewardPopupAction(chestInfo, playerCards, numCoins, numGems), "",
                          Chests::CurrentEmotes(chestInfo), Chests::CurrentAvatars(chestInfo));
  Chests::ResetBonusCosmetics(chestInfo);
}

// The beginning

void ChestOpenContainer::OnEnable() {
  QvModal::OnEnable();
  if (ToasterManager::OfMenu) ToasterManager::OfMenu->WaitFor(object);
  Subscribe(ChestOpenAnimationLink::OnBlockTap, &ChestOpenContainer::BlockTap);
  Subscribe(ChestOpenAnimationLink::OnAllowTap, &ChestOpenContainer::AllowTap);
  for (const auto& part : {cardSpawnLocation, cardNew, cardUpgradeable, currencyCountObject, cosmeticContainer,
                           sparkleEpic, sparkleLegendary})
    ShowPart(part, false);
  ShowPart(SkipButton, UserData::Instance && UserData::Instance->Arena() + 1 >= SkipChestMinArena);
  RestartPrompt();
}

void ChestOpenContainer::OpenChest(ChestType chestType, ChestInfo& chestInfo, const CardQuantities& playerCards,
                                   int numCoins, int numGems, int arenaId, ChestOrigin) {
  // A copy, because a bought chest may no longer exist when this screen closes.
  finishOpenChestAction = [info = std::make_shared<ChestInfo>(chestInfo), playerCards, numCoins, numGems] {
    RewardPopup::cardsAlreadyShown = true;
    ShowRewards(*info, playerCards, numCoins, numGems);
  };
  PlayChestSound(ChestSounds::Chest_BeforeChestIsOpened);
  if (closedChest) closedChest->picture = Texture::Load(Chests::GetChestSprite(chestType));
  if (openChest) openChest->picture = Texture::Load(Chests::GetChestSprite(chestType, /*open*/ true));
  if (chestType == ChestType::WoodenChest)  // a basket holds no ice
    for (const Ref<CanvasParticles>& particles : {PoppedParticle, ContinuePoppingParticle})
      if (particles) particles->icon = "star";
  SetText(chestNameText, Chests::ChestName(chestInfo));
  SetText(arenaText, Say("Arena {0}", arenaId + 1));
  if (chestAnimator) chestAnimator->SetTrigger("ReadyOpen");

  // Add the items to the list in the order in which ShowQueuedCards() reveals them: currencies, then emotes and
  // avatars, then cards.
  const auto queueCurrency = [&](const char* type, const char* icon, int amount) {
    if (amount <= 0) return;
    currencyQueue.push_back({type, amount});
    AddCardIconInstance({"", icon});
  };
  queueCurrency("Coins", "coin", numCoins);
  queueCurrency("Gems", "gem", numGems);
  queueCurrency("EventTickets", "ticket", chestInfo.eventTickets);
  const auto queueCosmetics = [&](const char* type, const char* icon, const std::vector<int>& ids) {
    for (const int id : ids) {
      cosmeticQueue.push_back({type, id});
      AddCardIconInstance({"", icon});
    }
  };
  queueCosmetics("Emote", "emote", Chests::CurrentEmotes(chestInfo));
  queueCosmetics("Avatar", "profile", Chests::CurrentAvatars(chestInfo));
  for (const auto& [card, count] : playerCards) {
    cardQueue.push_back({card, count});
    AddCardIconInstance({card->rarity, "truck"});
  }
  ShowItemsLeft();
  TellGuidesOfOpening(MenuTutorialStep::ChestSelected);
}

void ChestOpenContainer::PresentCards(const std::vector<CardItem>& cards, const Action<>& afterwards) {
  withoutChest = Popped = true;
  finishOpenChestAction = afterwards;
  for (const Ref<SceneObject>& part : chestParts) ShowPart(part, false);
  if (PoppedParticle) PoppedParticle->icon = "star";
  cardQueue.assign(cards.begin(), cards.end());
  ShowQueuedCards();
}

// Taps

// The back key acts like a tap, because this screen can't be closed.
void ChestOpenContainer::OnUpdate() {
  if (!ClosePress()) return;
  Input::ConsumeBack();
  ShowQueuedCards();
}

bool ChestOpenContainer::SkipAnimation() {
  constexpr const char* shownState = "Shown";
  const bool animating =
      cardAnimator && cardSpawnLocation && cardSpawnLocation->ActiveSelf() && cardAnimator->State() != shownState;
  if (animating) {
    cardAnimator->Play(shownState);
    burst.Complete();
  }
  return animating;
}

void ChestOpenContainer::ShowQueuedCards() {
  if (overrideClick) return;
  const bool wasAnimating = SkipAnimation();
  if (wasAnimating) return;
  if (ItemsLeft() == 0) return Finish();
  ShowPart(promptFinger, false);

  const bool special = currencyQueue.empty() && cosmeticQueue.empty() &&
                       IsOneOf<std::string_view>(cardQueue.front().cardinfo->rarity, {"Epic", "Legendary"});
  if (withoutChest) {
    Burst(PoppedParticle, firstCubes, special);
    autoAdvance.Stop();
    autoAdvance = Later(truckDuration, &ChestOpenContainer::ShowQueuedCards);
  } else {
    PopChest(special);
  }

  if (!currencyQueue.empty()) {
    ShowCurrentCard(currencyQueue.front());
    currencyQueue.pop_front();
  } else if (!cosmeticQueue.empty()) {
    ShowCurrentCard(cosmeticQueue.front());
    cosmeticQueue.pop_front();
  } else {
    ShowCurrentCard(cardQueue.front());
    cardQueue.pop_front();
  }
  AdvanceIcons();
  ShowItemsLeft();
  RestartPrompt();
}

void ChestOpenContainer::PopChest(bool special) {
  if (chestAnimator) {
    if (Popped) {
      chestAnimator->SetTrigger(special ? "ContinueSpecialPopping" : "ContinuePopping");
    } else {
      chestAnimator->SetTrigger("Pop");
      BlockTap();  // at once: a second tap in this frame would end the clip that allows taps again
    }
  }
  if (!Popped) AudioManager::PlaySFX("Chest_Lid");
  if (Popped)
    Burst(ContinuePoppingParticle, laterCubes, special);
  else
    Burst(PoppedParticle, firstCubes, false);
  Popped = true;
}

// An epic or legendary truck only appears after a pause. The ice or the stars fly out with it.
void ChestOpenContainer::Burst(const Ref<CanvasParticles>& particles, int count, bool afterPause) {
  constexpr float pause = 0.5f;  // seconds; the clip "CardOpenSlower" shows the truck just after this
  burst = Tween::Of(this);
  burst.Wait(afterPause ? pause : 0).Call([=, this] {
    if (!withoutChest) AudioManager::PlaySFX("Chest_Ice");
    if (particles) particles->Burst(count);
  });
}

void ChestOpenContainer::SkipChest() { Finish(); }

void ChestOpenContainer::Finish() {
  StopAllChestSounds();
  prompt.Stop();
  const Action<> afterwards = finishOpenChestAction;
  if (withoutChest) {
    Destroy(object);
    return afterwards();
  }
  if (ChestOpenController* controller = ChestOpenController::IfAvailable()) controller->FinishOpenChest(afterwards);
  TellGuidesOfOpening(MenuTutorialStep::ChestOpened);
}

void ChestOpenContainer::RestartPrompt() {
  ShowPart(promptFinger, false);
  prompt.Stop();
  prompt = Later(promptAfter, &ChestOpenContainer::PromptUser);
}

// A closed chest needs no finger, because "Tap to open" is always shown below it.
void ChestOpenContainer::PromptUser() { ShowPart(promptFinger, Popped); }

// The list of remaining items

void ChestOpenContainer::AddCardIconInstance(const UpcomingItem& item) {
  if (!chestCardIconPrefab || !cardIconContainer) return;
  ChestCardIcon* icon = Copy(chestCardIconPrefab.Get(), cardIconContainer.Get());
  icon->SetIcon(item.rarity);
  if (Image* face = icon->Get<Image>()) {
    const RarityColours colours = ColoursOf(item.rarity);
    face->colour = colours.top;
    face->lower = Tint(colours.foot);
  }
  for (Image* sign : icon->object->AllInChildren<Image>(Inactive::Include))
    if (!sign->icon.empty()) sign->icon = item.icon;
  cardIconQueue.push_back(icon);
}

void ChestOpenContainer::AdvanceIcons() {
  if (currentCardIcon) currentCardIcon->Finish();
  if (cardIconQueue.empty()) return;
  currentCardIcon = cardIconQueue.front();
  cardIconQueue.pop_front();
  currentCardIcon->Advance();
  if (!cardIconQueue.empty()) cardIconQueue.front()->StartParticles();
}

void ChestOpenContainer::ShowItemsLeft() { SetText(itemsLeftCount, Say("{0} left", ItemsLeft())); }
