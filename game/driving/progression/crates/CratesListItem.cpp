#include "game/driving/progression/crates/CratesListItem.h"

#include "engine/base/Format.h"
#include "game/shared/core/text/Say.h"

REGISTER(CrateCase)
REGISTER(CratesListItem)

namespace {

constexpr const char* crateMetals[] = {"bronze", "silver", "gold"};  // theme colours, by crate id
constexpr int lastCrate = int(std::size(crateMetals)) - 1;

}  // namespace

Colour CrateCase::Metal(int crateId) { return Theme::ColourNamed(crateMetals[std::clamp(crateId, 0, lastCrate)]); }

void CrateCase::Show(int crateId) {
  const Colour metal = Metal(crateId), dark{0, 0, 0, 1}, light{1, 1, 1, 1};
  for (const auto& part : body) {
    part->colour = metal;
    part->lower = Lerp(metal, dark, 0.34f);
  }
  for (const auto& part : shine) part->colour = Lerp(metal, light, 0.5f);
}

void CratesListItem::Populate(const CrateData& crateData, Action<> onClickCallback, bool isFree) {
  if (crateData.CrateRewards.empty())
    return LogWarning("CrateData contains no rewards! crate id: {}", crateData.CrateID);
  onClick = std::move(onClickCallback);
  AdjustRewardIcons(crateData.CrateRewards.size());
  SetText(title, Say(crateData.CrateName));
  ShowPrice(crateData, isFree || crateData.CrateCosts.empty());
  for (size_t i = 0; i < rewardImages.size(); ++i)
    rewardImages[i]->Show(RewardSign::Of(crateData.CrateRewards[i].Type));

  if (crateData.CrateID < 0 || crateData.CrateID > lastCrate)
    return LogError("Error when populating CratesListItem: there is no sprite registered for crate id: {}",
                    crateData.CrateID);
  if (crateImage) crateImage->Show(crateData.CrateID);
  if (ground) ground->colour = Lerp(Theme::ColourNamed("card"), CrateCase::Metal(crateData.CrateID), 0.22f);
}

void CratesListItem::ShowPrice(const CrateData& crateData, bool isFree) {
  if (costIcon) costIcon->object->SetActive(!isFree);
  if (buyButton) {
    buyButton->look = isFree ? "next" : "normal";
    buyButton->costs = !isFree;
  }
  if (costText) costText->colour = Theme::ColourNamed(isFree ? "dark" : "text");
  if (isFree) return SetText(costText, Say("FREE"));

  const ResourceItem& cost = crateData.CrateCosts[0];
  const RewardSign sign = RewardSign::Of(cost.rType);
  if (costIcon) {
    costIcon->icon = sign.icon;
    costIcon->colour = sign.colour;
  }
  SetText(costText, Format("{0:N0}", cost.value));
}

void CratesListItem::AdjustRewardIcons(size_t count) {
  if (!rewardIconTemplate || !rewardIconsParent) return;
  KeepCopies(rewardImages, count, rewardIconTemplate.Get(), rewardIconsParent.Get());
  if (!overrideRewardsScale) return;
  constexpr float iconWidth = 56;  // canvas units
  constexpr float gap = 8;         // canvas units between two icons
  const float scale = iconWidth / Rect::Of(rewardIconTemplate->object)->Size().x;
  rewardIconsParent->transform->SetScale(vec3(scale, scale, 1));
  if (StackLayout* row = rewardIconsParent->Get<StackLayout>()) row->gap = vec2(gap / scale);
}

void CratesListItem::OnClick() { onClick(); }
