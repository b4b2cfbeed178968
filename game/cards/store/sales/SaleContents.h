#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/record/events/RewardType.h"
#include "game/cards/store/sales/CurrentSale.h"

class AvatarPrefab;
class MenuEmotePrefab;
struct ChestInfo;

// An item in a sale. Fields that its type doesn't need are −1 or empty.
struct SaleContentItem {
  RewardType rewardType = RewardType::None;
  int amount = -1, cardId = -1;
  std::string chestId;  // name of a ChestType
  int emoteId = -1, avatarId = -1;
};

const ChestInfo* ChestNamed(const std::string& name);  // for the player's arena; null if there is none

// Lists the contents of a sale, the least valuable first. The product's own emotes and avatars are only listed if its
// chest is shown as a whole.
std::vector<SaleContentItem> ContentsOfSale(const IAPItem& item, const ChestInfo* chest);

// The large picture of a sale, preferably the one with a transparent background. Null if both are missing.
std::shared_ptr<Texture> BannerOfSale(const IAPItem& item);
std::shared_ptr<Texture> IconOfSale(const IAPItem& item);  // the small picture; null if it is missing

// Shows one item in a sale.
class SaleContentItemPrefab : public Component {
 public:
  Ref<Text> contentName;
  SaleContentItem content;

  void SetContent(const SaleContentItem& item);
  MEMBERS(SaleContentItemPrefab, Component, contentName)

 protected:
  // `name` is the item's name alone. `counted` is a line of text with its amount, if it has one: "x3 Rare".
  virtual void Display(const std::string& name, const std::string& counted) = 0;
};

// Shows an item with a picture.
class LargeSaleContentItemPrefab : public SaleContentItemPrefab {
 public:
  Ref<Text> amountText;
  Ref<Image> icon;
  Ref<SceneObject> cardMark;  // the question mark on the back of a card
  std::shared_ptr<Texture> gemPicture, goldPicture, ticketPicture, commonPicture, rarePicture, epicPicture,
      legendaryPicture;
  Ref<SceneObject> playerPrefabContainer;
  std::vector<Ref<Image>> chestImages;
  Ref<MenuEmotePrefab> emotePrefab;
  Ref<AvatarPrefab> avatarPrefab;
  MEMBERS(LargeSaleContentItemPrefab, SaleContentItemPrefab, amountText, icon, cardMark, gemPicture, goldPicture,
          ticketPicture, commonPicture, rarePicture, epicPicture, legendaryPicture, playerPrefabContainer, chestImages,
          emotePrefab, avatarPrefab)

 protected:
  void Display(const std::string& name, const std::string& counted) override;
};

// Shows an item as a line of text.
class SmallSaleContentItemPrefab : public SaleContentItemPrefab {
 public:
  MEMBERS(SmallSaleContentItemPrefab, SaleContentItemPrefab)

 protected:
  void Display(const std::string&, const std::string& counted) override { SetText(contentName, counted); }
};

// Shows a few large items, joined by plus signs. If there are more, currencies and chests become small lines of text.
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
