#include "game/cards/store/sales/SaleContents.h"

#include "game/cards/menus/AvatarPrefab.h"
#include "game/cards/menus/MenuEmotePrefab.h"
#include "game/cards/record/CardNoun.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/deals/PurchasePlayerWindow.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(SaleContentItemPrefab)
REGISTER(LargeSaleContentItemPrefab)
REGISTER(SmallSaleContentItemPrefab)
REGISTER(SaleContentsContainer)

namespace {

constexpr size_t maxLargeItems = 3;  // if there are more, the less valuable types are shown small

// The numbers of RewardType rank the types by value. The list is sorted by them, too.
bool IsLessValuable(RewardType kind) { return kind <= RewardType::Gem; }

using Contents = std::vector<SaleContentItem>;

void AddAmount(Contents& contents, RewardType type, int amount) {
  if (amount <= 0) return;
  const auto existing = std::ranges::find(contents, type, &SaleContentItem::rewardType);
  if (existing == contents.end())
    contents.push_back({.rewardType = type, .amount = amount});
  else
    existing->amount += amount;
}

void AddEmotes(Contents& contents, const std::vector<int>& emotes) {
  for (const int emote : emotes) contents.push_back({.rewardType = RewardType::Emote, .emoteId = emote});
}
void AddAvatars(Contents& contents, const std::vector<int>& avatars) {
  for (const int avatar : avatars) contents.push_back({.rewardType = RewardType::Avatar, .avatarId = avatar});
}

void AddChest(Contents& contents, const ChestInfo& chest) {
  AddAmount(contents, RewardType::Gold, chest.goldMin);
  AddAmount(contents, RewardType::Gem, chest.gemMin);
  AddAmount(contents, RewardType::CommonCard, chest.guaranteedCardsCommon);
  AddAmount(contents, RewardType::RareCard, chest.guaranteedCardsRare);
  AddAmount(contents, RewardType::EpicCard, chest.guaranteedCardsEpic);
  AddAmount(contents, RewardType::LegendaryCard, chest.guaranteedCardsLegendary);
  const std::vector<int>&ids = chest.specialCardGrantId, &quantities = chest.specialCardGrantQuantity;
  for (size_t i = 0; i < std::min(ids.size(), quantities.size()); ++i)
    if (ids[i] > 0 && quantities[i] > 0)  // a chest also gives the card with id 0, but that isn't listed
      contents.push_back({.rewardType = RewardType::CardGrant, .amount = quantities[i], .cardId = ids[i]});
  AddAmount(contents, RewardType::EventTicket, chest.eventTickets);
  if (Sum(chest.emotes) > 0) AddEmotes(contents, chest.emotes);  // a single 0 stands for none
  if (Sum(chest.avatars) > 0) AddAvatars(contents, chest.avatars);
}

}  // namespace

const ChestInfo* ChestNamed(const std::string& name) {
  return UserData::FinishedLoading() ? Chests::FindByName(name, UserData::Instance->Arena()) : nullptr;
}

Contents ContentsOfSale(const IAPItem& item, const ChestInfo* chest) {
  Contents contents;
  if (!item.chestId.empty() && item.showChestAsItems) {
    if (chest) AddChest(contents, *chest);
  } else if (!item.chestId.empty()) {
    contents.push_back({.rewardType = RewardType::Chest, .chestId = item.chestId});
    if (chest && Sum(chest->emotes) > 0) AddEmotes(contents, chest->emotes);
    AddEmotes(contents, item.emotes);
    if (chest && Sum(chest->avatars) > 0) AddAvatars(contents, chest->avatars);
    AddAvatars(contents, item.avatars);
  }
  if (item.specialGrant == "legendary") contents.push_back({.rewardType = RewardType::LegendaryCard, .amount = 1});
  AddAmount(contents, RewardType::Gold, item.freemiumCurrency);
  AddAmount(contents, RewardType::Gem, item.premiumCurrency);
  std::ranges::stable_sort(contents, {}, &SaleContentItem::rewardType);
  return contents;
}

std::shared_ptr<Texture> BannerOfSale(const IAPItem& item) {
  AssetManager* assets = AssetManager::IfAvailable();
  if (!assets) return nullptr;
  const std::string name = fmt::format("SaleBanner_{}", item.saleGraphic);
  const auto banner = assets->LoadSaleBanner(name + "_Transparent");
  return banner ? banner : assets->LoadSaleBanner(name);
}

std::shared_ptr<Texture> IconOfSale(const IAPItem& item) {
  AssetManager* assets = AssetManager::IfAvailable();
  return assets ? assets->LoadSaleBanner(fmt::format("SaleBanner_{}_Icon", item.saleGraphic)) : nullptr;
}

void SaleContentItemPrefab::SetContent(const SaleContentItem& item) {
  content = item;
  const auto displayCards = [&](const char* tag, const char* rarity) {
    const std::string word = SayTagged(tag, rarity);
    Display(word + " " + CardNoun(/*plural*/ true), fmt::format("x{} {}", item.amount, word));
  };
  switch (item.rewardType) {
    case RewardType::Gem:
      return Display(SayTagged("txtGemsCard", "Gems"), Format("<sprite=0> {0:N0}", item.amount));
    case RewardType::Gold:
      return Display(SayTagged("txtCoins", "Coins"), Format("<sprite=1> {0:N0}", item.amount));
    case RewardType::CommonCard:
      return displayCards("txtCommon", "Common");
    case RewardType::RareCard:
      return displayCards("txtRare", "Rare");
    case RewardType::EpicCard:
      return displayCards("txtEpic", "Epic");
    case RewardType::LegendaryCard:
      return displayCards("txtLegendary", "Legendary");
    case RewardType::EventTicket: {
      const std::string word = SayTagged("txtEventTickets", "Event Tickets");
      return Display(word, fmt::format("x{} {}", item.amount, word));
    }
    case RewardType::CardGrant:
      if (const Inventory* all = Inventory::IfAvailable())
        if (const PlayerInfoStatic* card = all->GetPlayerInfoStatic(item.cardId))
          Display(card->Name(), fmt::format("x{} {}", item.amount, card->Name()));
      return;
    case RewardType::Chest:
      if (const ChestInfo* chest = ChestNamed(item.chestId))
        Display(Chests::ChestName(*chest), Chests::ChestName(*chest));
      return;
    case RewardType::Emote:
      if (const EmoteCosmetic* emote = CosmeticResources::GetEmote(item.emoteId))
        Display(emote->GetCosmeticName() + "\n" + SayTagged("txtEmote", "Emote"), emote->NameWithKind());
      return;
    case RewardType::Avatar:
      if (const AvatarCosmetic* avatar = CosmeticResources::GetAvatar(item.avatarId))
        Display(avatar->GetCosmeticName() + "\n" + SayTagged("txtAvatar", "Avatar"), avatar->NameWithKind());
      return;
    case RewardType::None:
      return;
  }
}

// Amounts are written as "50" for currencies and as "x3" for cards. Items without an amount show their name instead.
void LargeSaleContentItemPrefab::Display(const std::string& name, const std::string&) {
  const std::map<RewardType, std::shared_ptr<Texture>> pictures = {{RewardType::Gem, gemPicture},
                                                                   {RewardType::Gold, goldPicture},
                                                                   {RewardType::EventTicket, ticketPicture},
                                                                   {RewardType::CommonCard, commonPicture},
                                                                   {RewardType::RareCard, rarePicture},
                                                                   {RewardType::EpicCard, epicPicture},
                                                                   {RewardType::LegendaryCard, legendaryPicture}};
  const RewardType kind = content.rewardType;
  const auto* picture = Lookup(pictures, kind);
  const bool isCurrency = kind == RewardType::Gem || kind == RewardType::Gold || kind == RewardType::EventTicket;
  const std::string amount = Format(isCurrency ? "{0:N0}" : "x{0}", content.amount);
  SetText(contentName, name);
  SetText(amountText, content.amount > 0 ? amount : name);
  ShowPart(icon, picture);
  if (icon && picture) icon->picture = *picture;
  ShowPart(cardMark, picture && !isCurrency);
  ShowPart(playerPrefabContainer, kind == RewardType::CardGrant);
  if (kind == RewardType::CardGrant)
    ShowCardTile(Inventory::Instance()->GetPlayerInfoStatic(content.cardId), playerPrefabContainer);
  ShowParts(chestImages, kind == RewardType::Chest);
  if (const auto chest = Parse<ChestType>(content.chestId))
    for (const Ref<Image>& image : chestImages) Chests::SetChestSprite(*chest, image.Get());
  ShowPart(emotePrefab, kind == RewardType::Emote);
  if (kind == RewardType::Emote && emotePrefab) {
    emotePrefab->Init(content.emoteId, nullptr, /*showLocked*/ false, /*showIsCurrent*/ false);
    emotePrefab->ShowEmoteAnimation();
  }
  ShowPart(avatarPrefab, kind == RewardType::Avatar);
  if (kind == RewardType::Avatar && avatarPrefab)
    avatarPrefab->Init(CosmeticResources::GetAvatar(content.avatarId), nullptr, /*showLocked*/ false,
                       /*showIsCurrent*/ false, /*interactable*/ false);
}

void SaleContentsContainer::ClearContainer() {
  for (const Ref<SceneObject>& list : {saleContentsContainer, smallSaleContentsContainer})
    if (list)
      for (SceneObject* entry : std::vector(list->Children())) Destroy(entry);
  ShowPart(smallSaleContents, false);
}

// Shows the most valuable items first.
void SaleContentsContainer::Show(const Sale& sale) {
  ClearContainer();
  saleContents = ContentsOfSale(sale->item, ChestNamed(sale->item.chestId));
  for (size_t i = saleContents.size(); i-- > 0;) {
    const SaleContentItem& entry = saleContents[i];
    if (saleContents.size() > maxLargeItems && IsLessValuable(entry.rewardType)) {
      ShowPart(smallSaleContents, true);
      if (smallContentPrefab && smallSaleContentsContainer)
        Copy(smallContentPrefab.Get(), smallSaleContentsContainer.Get())->SetContent(entry);
    } else if (contentPrefab && saleContentsContainer) {
      const bool isFirst = i + 1 == saleContents.size();
      if (plusPrefab && !isFirst) CopyObject(plusPrefab.Get(), saleContentsContainer.Get());
      Copy(contentPrefab.Get(), saleContentsContainer.Get())->SetContent(entry);
    }
  }
}
