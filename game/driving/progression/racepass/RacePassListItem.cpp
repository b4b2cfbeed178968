#include "game/driving/progression/racepass/RacePassListItem.h"

#include "engine/base/Format.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/progression/RewardSign.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(RacePassListItem)

namespace {

int LevelsToGo(const RacePassReward& reward) {
  return reward.UnlocksAt - PlayerInfo::Instance()->GetNumRacePassLevelsCompleted();
}

bool IsPremiumReward(const RacePassReward& reward) { return reward.RacePassItemTier == RacePassItemTier::RacePass; }

}  // namespace

// Display

void RacePassListItem::Populate(const RacePassReward* item) {
  ClearSkinPreview();
  _currentRacePassReward.reset();
  canvasGroup->alpha = item ? 1 : 0;
  canvasGroup->blocksPointer = item;
  if (!item) return ShowPart(claimButton, false);
  const bool premium = IsPremiumReward(*item);
  const bool needsPass = premium && !RacePassDataManager::PlayerHasPass();
  gimbal->SetScale(vec3(premium ? 1 : freeRewardGimbalScale));
  if (item->Rewards.empty())
    return LogError("Tried to pouplate a RacePassListItem with an item that has no rewards. item id: {}", item->Id);

  const ResourceItem& reward = item->Rewards[0];
  const int levelsToGo = LevelsToGo(*item);
  const bool claimed = item->IsClaimed();
  ShowQuantity(reward.rType, reward.value);
  SetClaimed(claimed);  // first, since the following lines show and hide some of the same parts
  ShowPart(notificationObject, !claimed && !needsPass && levelsToGo <= 0);
  if (levelsToGo > 0) ShowPart(claimButton, false);
  ShowPart(claimButtonVisual, !needsPass);
  ShowParts(lockedOverlays, levelsToGo > 0 || needsPass);
  ShowPart(premiumOverlay, premium);
  ShowPart(premiumOverlayTicket, needsPass);
  ShowPart(bonusPartCarOverlay, false);
  ShowPart(tierImagesRoot, false);

  ShowSign(RewardSign::Of(reward.rType));
  if (reward.rType == ResourceType::Car) ShowCar(reward.value);
  if (reward.rType == ResourceType::CarBonusPart) ShowTiers(reward.value);

  _currentRacePassReward = *item;
  const bool ready = claimButton && claimButton->Active() && !needsPass;
  if (ready && animator) animator->Play("RacePassClaimFlash");
  ShowPart(flashOutline, ready);
}

void RacePassListItem::DisplayObtainedItem(const PlayerInfo::RacePassItemObtained& item) {
  ClearSkinPreview();
  canvasGroup->alpha = 1;
  ShowQuantity(item.Type, item.Quantity);
  for (const auto& part : {claimButton, claimButtonVisual, notificationObject, premiumOverlayTicket,
                           bonusPartCarOverlay, tierImagesRoot, flashOutline, claimedOverlay})
    ShowPart(part, false);
  ShowParts(lockedOverlays, false);
  ShowPart(premiumOverlay, item.IsPremium);

  ShowSign(RewardSign::Of(item.Type));
  if (item.Type == ResourceType::Car) ShowCar(item.Quantity);
  if (item.Type == ResourceType::Skin) ShowSkin(item.SkinGuid);
  if (item.Type != ResourceType::CarBonusPart || !item.BonusPart) return;
  const RewardSign part = RewardSign::OfPart(item.BonusPart->PartName);
  if (part.icon.empty()) LogError("Unknown car bonus part type: {}", item.BonusPart->PartName);
  ShowSign(part);
  ShowTiers(item.Quantity);
}

void RacePassListItem::ShowSign(const RewardSign& sign) {
  rewardImage->picture = nullptr;
  rewardImage->icon = sign.icon;
  rewardImage->colour = sign.colour;
  rewardImage->SetEnabled(!sign.icon.empty());
}

void RacePassListItem::ShowPicture(const std::shared_ptr<Texture>& picture) {
  rewardImage->picture = picture;
  rewardImage->icon.clear();
  rewardImage->colour = Colour{1, 1, 1, 1};
  rewardImage->SetEnabled(bool(picture));
}

// Cars, mods and skins have no quantity: their value is an id or a tier.
void RacePassListItem::ShowQuantity(ResourceType type, int quantity) {
  const bool counted =
      quantity != 0 && type != ResourceType::Car && type != ResourceType::CarBonusPart && type != ResourceType::Skin;
  quantityText->object->SetActive(counted);
  if (counted) quantityText->SetWords(Format("{0:N0}", quantity));
}

void RacePassListItem::ShowCar(int carId) {
  const CarDataInfo* car = CarDataManager::Instance()->GetCarData(carId);
  const bool canLoad = AssetManager::Available();
  if (!canLoad) LogError("Error in RacePassListItem with car reward: AssetManager is unavailable!");
  if (!car || !canLoad) return ShowPicture(nullptr);
  ShowPicture(AssetManager::Instance()->LoadCarPreviewSprite(*car));
  ShowTiers(car->Tier + 1);
}

void RacePassListItem::ShowTiers(int tierSignifierNum) {
  const std::vector<std::string> tiers = GetTierSpriteFromSignifier(tierSignifierNum);
  ShowPart(tierImagesRoot, !tiers.empty());
  for (size_t i = 0; i < tierImages.size(); ++i) {
    tierImages[i]->object->SetActive(i < tiers.size());
    if (i < tiers.size()) tierImages[i]->icon = tiers[i];
  }
}

// −4 shows four tiers, but PlayerInfo::GenerateUnusedUniversalBonusPart() only picks one of the first three. No reward
// has such a number yet. Fix this before one does.
std::vector<std::string> RacePassListItem::GetTierSpriteFromSignifier(int tierSignifierNum) {
  std::vector<std::string> tiers;
  const int first = tierSignifierNum > 0 ? tierSignifierNum : 1, last = std::abs(tierSignifierNum);
  for (int tier = first; tier <= last; ++tier) tiers.push_back(fmt::format("tier{}", tier));
  return tiers;
}

void RacePassListItem::ShowSkin(const std::string& guid) {
  const Skins::SkinDb* skins = Skins::SkinDb::Instance();
  const Skins::SkinInfo* skin = skins ? skins->GetSkinByGuid(guid) : nullptr;
  const CarDataInfo* car = skin ? CarDataManager::Instance()->GetCarData(skins->GetCarIdForSkin(*skin)) : nullptr;
  const Sprite carPicture =
      car && AssetManager::Available() ? AssetManager::Instance()->LoadCarPreviewSprite(*car) : nullptr;
  if (!carPicture) return ShowPicture(nullptr);
  _skinPreview = Skins::SkinDb::GeneratePreview(*skin);
  ShowPicture(_skinPreview->Sprite);
  if (!_skinPreview->Sprite) return;
  Rect& swatch = *Rect::Of(rewardImage->object);
  swatch.SetSize(vec2(swatch.Size().y));  // a square, so that the mask rounds its corners
  ShowPart(bonusPartCarOverlay, true);
  if (bonusPartCarImage) bonusPartCarImage->picture = carPicture;
  if (bonusPartCarSideImage) bonusPartCarSideImage->picture = _skinPreview->Sprite;
}

void RacePassListItem::ClearSkinPreview() {
  if (_skinPreview && rewardImage && rewardImage->picture == _skinPreview->Sprite) rewardImage->picture = nullptr;
  _skinPreview.reset();
}

void RacePassListItem::SetClaimed(bool isClaimed) {
  ShowPart(claimButton, !isClaimed);
  ShowPart(claimedOverlay, isClaimed);
  if (isClaimed) ShowPart(premiumOverlay, false);
}

void RacePassListItem::ToggleOrangeOutlineActive() { ShowPart(flashOutline, true); }
void RacePassListItem::ToggleClaimedOverlayActive() { ShowPart(claimedOverlay, true); }

// Clicks

void RacePassListItem::OnGeneralClick() {
  if (!_currentRacePassReward) return;
  if (IsPremiumReward(*_currentRacePassReward) && !RacePassDataManager::PlayerHasPass())
    return ShowTooltip(premiumTooltip);
  if (LevelsToGo(*_currentRacePassReward) > 0) return ShowTooltip(moreQuestTooltip);
  OnClick();
}

// Replaces the tooltip that is open, if any.
void RacePassListItem::ShowTooltip(const Ref<Tooltip_ObjectSnap>& original) {
  if (!original) return;
  SceneObject* overlay = FindByName("Tooltips_Overlay");
  if (!overlay) return LogError("[RacePassListItem] ui/quests_race_pass has no Tooltips_Overlay for its tooltips");
  for (SceneObject* old : std::vector(overlay->Children())) Destroy(old);
  Copy(original.Get(), overlay)->TrackObject(transform);
}

void RacePassListItem::OnClick() {
  if (!_currentRacePassReward) return;
  const RacePassReward& reward = *_currentRacePassReward;
  CanvasManager& canvas = *CanvasManager::Instance();
  if (IsPremiumReward(reward) && !RacePassDataManager::PlayerHasPass())
    return canvas.ShowRacePassPurchasePopup("race_pass");
  if (const int levels = LevelsToGo(reward); levels > 0)  // Currency_UI 1 is a star
    return canvas.ShowGenericText(Say("Item Locked"),
                                  Say("Collect <sprite=\"Currency_UI\" index=1> {0} more to Unlock!", levels),
                                  /*toast*/ true);
  ShowPart(notificationObject, false);
  const bool isPaint = reward.Rewards[0].rType == ResourceType::Skin;
  std::vector<PlayerInfo::RacePassItemObtained> obtained;
  PlayerInfo::Instance()->ClaimRacePassItem(reward.Id, &obtained);
  if (isPaint && !obtained.empty() && obtained[0].Type == ResourceType::Diamond)
    canvas.ShowGenericText(Say("You have all paints"), Say("You get {0} diamonds instead.", obtained[0].Quantity),
                           /*toast*/ true);
  if (animator) animator->Play("RacePassClaimAnimation");
  SetClaimed(true);
}
