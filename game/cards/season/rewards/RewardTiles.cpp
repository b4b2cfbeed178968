// The tiles of all reward roads: what they show, and how rewards are claimed.
#include "engine/base/Format.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/AvatarPrefab.h"
#include "game/cards/menus/MenuEmotePrefab.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/season/rewards/RandomCardIcon.h"
#include "game/cards/season/rewards/SimpleRewardPrefab.h"
#include "game/cards/season/rewards/TwoFaceRewardPrefab.h"
#include "game/cards/store/chests/MiniChestWindow.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(BaseRewardPrefab)
REGISTER(TwoFaceRewardPrefab)
REGISTER(SimpleRewardPrefab)
REGISTER(SimpleRewardProgressBar)

namespace {

// Icons behind the amount. Types that are missing here have none. The numbers are those of `signs` in
// content/theme/theme.json.
const std::map<RewardType, const char*> amountIcons = {
    {RewardType::EventTicket, " <sprite=12>"}, {RewardType::Gold, " <sprite=1>"},
    {RewardType::Gem, " <sprite=0>"},          {RewardType::CommonCard, " <sprite=10>"},
    {RewardType::RareCard, " <sprite=11>"},    {RewardType::EpicCard, " <sprite=8>"},
    {RewardType::LegendaryCard, " <sprite=9>"}};

}  // namespace

// Showing

void BaseRewardPrefab::SetRewardDisplay(const std::string& rewardTypeString, int rewardAmount,
                                        const std::string& rewardId, int rewardArena, bool received, bool receivable,
                                        int index, bool showState) {
  canReceive = receivable;
  wasReceived = received;
  rewardIndex = index;

  const auto id = ParseInteger(rewardId);  // empty for a rarity and for a type of chest
  rewardType = RewardTypeOf(rewardTypeString);
  switch (rewardType) {
    case RewardType::None:
      break;
    case RewardType::CardGrant: {
      const PlayerInfoStatic* card =
          id && Inventory::FinishedLoading() ? Inventory::Instance()->GetPlayerInfoStatic(int(*id)) : nullptr;
      const std::string& rarity = card ? card->rarity : rewardId;
      showsSpecificCard = card && cardPrefab;
      if (showsSpecificCard)
        cardPrefab->Initialize(card, {.hideProgress = true});
      else if (randomCardIcon)
        randomCardIcon->SetCardRarity(rarity);
      rewardType = CardsOfRarity(rarity);
      SetCurrencyDisplay(rewardAmount);
      break;
    }
    case RewardType::Chest:
      if (const auto chestType = Parse<ChestType>(rewardId)) SetChestDisplay(*chestType);
      chestInfo = Chests::FindByName(rewardId, rewardArena);
      break;
    case RewardType::Emote:
      if (emotePrefab && id && CosmeticResources::EmotesFound())
        emotePrefab->Init(int(*id), nullptr, /*showLocked*/ false, /*showIsCurrent*/ false);
      SetText(rewardName, SayTagged("txtEmote", "Emote"));
      ShowPart(rewardName, showEmoteName);
      break;
    case RewardType::Avatar: {
      const AvatarCosmetic* avatar =
          id && CosmeticResources::AvatarsFound() ? CosmeticResources::GetAvatar(int(*id)) : nullptr;
      if (avatarPrefab && avatar)
        avatarPrefab->Init(avatar, nullptr, /*showLocked*/ false, /*showIsCurrent*/ false, /*interactable*/ false);
      SetText(rewardName, SayTagged("txtAvatar", "Avatar"));
      ShowPart(rewardName, showAvatarName);
      break;
    }
    default:
      SetCurrencyDisplay(rewardAmount);
  }
  ShowPictures();
  if (showState) ShowState();
}

void BaseRewardPrefab::SetChestDisplay(ChestType chestType) {
  if (chestImage) chestImage->picture = AssetManager::GetSprite(Chests::GetChestSprite(chestType));
  SetText(rewardName, Chests::GetChestNameFromType(chestType));
  ShowPart(rewardName, showChestName);
  ShowPart(extraContainer, chestType == ChestType::LegendaryChest);
}

void BaseRewardPrefab::SetCurrencyDisplay(int amount) {
  const auto icon = amountIcons.find(rewardType);
  SetText(rewardName, Format("{0:N0}", amount) + (icon == amountIcons.end() ? "" : icon->second));
  ShowPart(rewardName, true);
}

bool BaseRewardPrefab::IsCardReward() const {
  return IsOneOf(rewardType,
                 {RewardType::CommonCard, RewardType::RareCard, RewardType::EpicCard, RewardType::LegendaryCard});
}

// Each RewardType needs a line here. Otherwise its tile stays empty.
void BaseRewardPrefab::ShowPictures() {
  ShowPart(chestImage, rewardType == RewardType::Chest);
  ShowPart(goldImage, rewardType == RewardType::Gold);
  ShowPart(gemImage, rewardType == RewardType::Gem);
  ShowPart(eventTicketImage, rewardType == RewardType::EventTicket);
  ShowPart(emotePrefab, rewardType == RewardType::Emote);
  ShowPart(avatarPrefab, rewardType == RewardType::Avatar);
  ShowPart(cardPrefab, IsCardReward() && showsSpecificCard);
  ShowPart(randomCardIcon, IsCardReward() && !showsSpecificCard);
}

void BaseRewardPrefab::HideRewardVisuals() {
  rewardType = RewardType::None;
  ShowPictures();
}

void BaseRewardPrefab::ShowState() {
  const bool isLocked = IsLocked(), coveredByLock = isLocked && locked;
  const bool claimable = canReceive && !wasReceived;
  ShowPart(locked, isLocked);
  ShowPart(rewardClaimed, wasReceived && !coveredByLock);
  ShowPart(claimReward, claimable && !coveredByLock);
  if (requestRewardButton) requestRewardButton->next = claimable && !isLocked;
  if (!claimable || !requestRewardButton) return;
  const bool isCurrency = rewardType == RewardType::Gold || rewardType == RewardType::Gem;
  requestRewardButton->SetOnClickAudio(isCurrency ? AudioManager::ReceiveCurrency : AudioManager::ReceiveChest);
}

// Claiming

void BaseRewardPrefab::RedeemButtonClick() {
  if (!ConnectionCheck()) return;
  if (!canReceive) {  // show what the reward is
    if (rewardType == RewardType::Emote && emotePrefab) emotePrefab->ShowEmoteAnimation();
    if (rewardType == RewardType::Chest && !wasReceived && chestInfo && miniChestWindow) {
      SceneObject* preview = CopyObject(miniChestWindow.Get(), miniChestWindowContainer.Get());
      preview->SetActive(true);
      if (MiniChestWindow* window = preview->Get<MiniChestWindow>())
        window->SetInfo(*chestInfo, /*showGrantNames*/ false);
    }
  }
  if (!BeforeReceiveCheck()) return;
  if (canReceive && !wasReceived)
    RequestReward();
  else
    ToastInMenuNow(wasReceived ? AlreadyReceived() : CannotReceive());
}

void BaseRewardPrefab::RequestReward() {
  RewardRequestHandler();
  wasReceived = IsClaimSaved();
  ShowState();
  if (wasReceived) OnClaimed.Raise();
}

std::string BaseRewardPrefab::AlreadyReceived() const {
  return SayTagged("txtRewardAlreadyClaimed", "Reward already claimed!");
}

// Tiles whose button shows the state

void TwoFaceRewardPrefab::RedeemButtonClick() {
  BaseRewardPrefab::RedeemButtonClick();
  UpdateButtonLook();
}

void TwoFaceRewardPrefab::UpdateButtonLook() {
  if (buttonImage) buttonImage->colour = canReceive && !wasReceived ? claimableButtonSprite : normalButtonSprite;
  if (aheadGroup) aheadGroup->alpha = canReceive || wasReceived ? 1 : 0.6f;
}

// Tiles for display only

void SimpleRewardPrefab::SetRewardInfo(const std::string& rewardTypeString, int rewardAmount,
                                       const std::string& rewardId, int rewardArena) {
  SetRewardDisplay(rewardTypeString, rewardAmount, rewardId, rewardArena, /*received*/ false, /*receivable*/ false,
                   /*index*/ -1, /*showState*/ false);
}

void SimpleRewardProgressBar::SetRewardProgress(int currentProgress, int progressGoal,
                                                const std::string& rewardTypeString, int rewardAmount,
                                                const std::string& rewardId, int rewardArena) {
  if (progressImage) progressImage->amount = progressGoal > 0 ? float(currentProgress) / float(progressGoal) : 1;
  SetText(progressText, fmt::format("{}/{}", currentProgress, progressGoal));
  if (nextRewardPrefab) nextRewardPrefab->SetRewardInfo(rewardTypeString, rewardAmount, rewardId, rewardArena);
}
