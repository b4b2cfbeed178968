#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/record/events/RewardType.h"
#include "game/cards/store/sales/CurrentSale.h"

class AvatarPrefab;
class MenuEmotePrefab;
struct ChestInfo;

// One thing that a sale holds. What its kind does not need is −1 or empty.
struct SaleContentItem {
  RewardType rewardType = RewardType::None;
  int amount = -1, cardId = -1;
  std::string chestId;  // a name of ChestType
  int emoteId = -1, avatarId = -1;
};

const ChestInfo* ChestNamed(const std::string& name);  // that of the player's arena; none without a name

// The list of what a sale holds, the lesser things first. The product's own emotes and avatars are listed only beside a
// chest that stays closed.
std::vector<SaleContentItem> ContentsOfSale(const IAPItem& item, const ChestInfo* chest);

// The large picture of a sale, the one without a background if it has one; none: both are missing.
std::shared_ptr<Texture> BannerOfSale(const IAPItem& item);
std::shared_ptr<Texture> IconOfSale(const IAPItem& item);  // the small one; none: it is missing

// Shows one of them.
class SaleContentItemPrefab : public Component {
 public:
  Ref<Text> contentName;
  SaleContentItem content;

  void SetContent(const SaleContentItem& item);
  MEMBERS(SaleContentItemPrefab, Component, contentName)

 protected:
  // `name` is the name alone, `counted` the name or sign with the amount.
  virtual void Display(const std::string& name, const std::string& counted) = 0;
};

// With a picture
class LargeSaleContentItemPrefab : public SaleContentItemPrefab {
 public:
  Ref<Text> amountText;
  Ref<Image> icon;
  std::shared_ptr<Texture> gemPicture, goldPicture, ticketPicture, commonPicture, rarePicture, epicPicture,
      legendaryPicture;
  Ref<SceneObject> playerPrefabContainer;
  std::vector<Ref<Image>> chestImages;
  Ref<MenuEmotePrefab> emotePrefab;
  Ref<AvatarPrefab> avatarPrefab;
  MEMBERS(LargeSaleContentItemPrefab, SaleContentItemPrefab, amountText, icon, gemPicture, goldPicture, ticketPicture,
          commonPicture, rarePicture, epicPicture, legendaryPicture, playerPrefabContainer, chestImages, emotePrefab,
          avatarPrefab)

 protected:
  void Display(const std::string& name, const std::string& counted) override;
};

// As a line of text
class SmallSaleContentItemPrefab : public SaleContentItemPrefab {
 public:
  MEMBERS(SmallSaleContentItemPrefab, SaleContentItemPrefab)

 protected:
  void Display(const std::string&, const std::string& counted) override { Write(contentName, counted); }
};

// What a sale holds: a few things large, joined by plus signs. When there are more, money and chests become small
// lines.
class SaleContentsContainer : public Component {
 public:
  Ref<SceneObject> saleContentsContainer, plusPrefab, smallSaleContents, smallSaleContentsContainer;
  Ref<LargeSaleContentItemPrefab> contentPrefab;
  Ref<SmallSaleContentItemPrefab> smallContentPrefab;
  std::vector<SaleContentItem> saleContents;

  void Show(const Sale& sale);
  MEMBERS(SaleContentsContainer, Component, saleContentsContainer, plusPrefab, smallSaleContents,
          smallSaleContentsContainer, contentPrefab, smallContentPrefab)

 private:
  void ClearContainer();
};
