// Shows each item that comes out of a chest.
#include "engine/motion/Tween.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/menus/AvatarPrefab.h"
#include "game/cards/menus/MenuEmotePrefab.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/store/chests/ChestOpenContainer.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

namespace {

// Activates the object for one type of item, which plays its animation. It is deactivated first, even after an item of
// the same type.
void PlayEntrance(const Ref<SceneObject>& entering, const ChestOpenContainer& screen) {
  for (const auto& each : {screen.cardSpawnLocation, screen.cosmeticContainer, screen.currencyCountObject})
    ShowPart(each, false);
  ShowPart(entering, true);
}

}  // namespace

// The frame colours of the rarities are also in content/art/Sprites/CardRarityBackgrounds, and in chest_window.json,
// shop_player.json and exchange_event.json in content/templates/ui/cards.
ChestOpenContainer::RarityColours ChestOpenContainer::ColoursOf(const std::string& rarity) {
  static const std::map<std::string, RarityColours> colours = {
      {"Common", {Colour::Hex(0xD6DFEA), Colour::Hex(0x8494AF), Colour::Hex(0x129C8C), Colour::Hex(0x06303F)}},
      {"Rare", {Colour::Hex(0x8FD0FF), Colour::Hex(0x2F86E8), Colour::Hex(0x2C63C8), Colour::Hex(0x0E1640)}},
      {"Epic", {Colour::Hex(0xD9BCFF), Colour::Hex(0x8A52E8), Colour::Hex(0x9A3FE6), Colour::Hex(0x2A0A55)}},
      {"Legendary", {Colour::Hex(0xFFE58A), Colour::Hex(0xF2920F), Colour::Hex(0xD9801A), Colour::Hex(0x44180A)}}};
  return LookupOr(
      colours, rarity,
      RarityColours{Colour::Hex(0x5A6B94), Colour::Hex(0x3A4A70), Colour::Hex(0x5A2FA8), Colour::Hex(0x160F3A)});
}

void ChestOpenContainer::Glow(const std::string& rarity) {
  const Colour colour = rarity.empty() ? Colour::Hex(0xFFE0B0) : ColoursOf(rarity).top;
  for (const Ref<Image>& glow : glows)
    if (glow) glow->colour = Colour{colour.r, colour.g, colour.b, glow->colour.value.a};
  if (!backdrop) return;
  const RarityColours to = ColoursOf(rarity);
  Tween::Of(backdrop.Get())
      .Append(0.25f, Ease::OutCubic,
              [image = backdrop, to,
               from = RarityColours{{}, {}, backdrop->colour, backdrop->lower.value_or(backdrop->colour)}](float t) {
                image->colour = Lerp(from.sky, to.sky, t);
                image->lower = Tint(Lerp(from.ground, to.ground, t));
              })
      .Unscaled();
}

void ChestOpenContainer::ShowCurrentCard(const CurrencyItem& item) {
  struct Look {
    const char *picture, *icon, *colour;
  };
  static const std::map<std::string, Look> looks = {{"Coins", {"cards/coins2", "coin", "gold"}},
                                                    {"Gems", {"cards/gems2", "gem", "diamond"}},
                                                    {"EventTickets", {"cards/ticket", "ticket", "star"}}};
  PlayChestSound(ChestSounds::Chest_CoinsFromChest);
  PlayEntrance(currencyCountObject, *this);
  const Look* look = Lookup(looks, item.currencyType);
  if (!look) return LogError("[ChestOpenContainer] {} has no picture here", item.currencyType);
  SetText(currencyCount, Format("+{0:N0}", item.currencyAmount));
  if (currencyPicture) currencyPicture->picture = Texture::Load(look->picture);
  if (currencyRain) {
    currencyRain->icon = look->icon;
    currencyRain->colour = Theme::ColourNamed(look->colour);
  }
  Glow("");
}

void ChestOpenContainer::ShowCurrentCard(const CosmeticItem& item) {
  PlayChestSound(ChestSounds::Chest_NewCardUnlocked);
  PlayEntrance(cosmeticContainer, *this);
  if (!cosmeticContainer) return;
  if (shownTile) Destroy(shownTile.Get());
  if (item.cosmeticType == "Emote" && emotePrefab) {
    SceneObject* tile = CopyObject(emotePrefab.Get(), cosmeticContainer.Get());
    tile->transform->SetScale(vec3(2));
    MenuEmotePrefab* emote = tile->Get<MenuEmotePrefab>();
    emote->Init(item.cosmeticID, nullptr, /*showLocked*/ false, /*showIsCurrent*/ false);
    if (emote->button) emote->button->interactable = false;
    shownTile = tile;
  } else if (item.cosmeticType == "Avatar" && avatarPrefab) {
    SceneObject* tile = CopyObject(avatarPrefab.Get(), cosmeticContainer.Get());
    tile->transform->SetScale(vec3(1.5f));
    tile->Get<AvatarPrefab>()->Init(CosmeticResources::GetAvatar(item.cosmeticID), nullptr, /*showLocked*/ false,
                                    /*showIsCurrent*/ false, /*interactable*/ false);
    shownTile = tile;
  } else {
    LogError("[ChestOpenContainer] {} has no tile here", item.cosmeticType);
  }
  Glow("Epic");
}

void ChestOpenContainer::ShowCurrentCard(const CardItem& item) {
  const PlayerInfoStatic& card = *item.cardinfo;
  const bool legendary = card.rarity == "Legendary", special = legendary || card.rarity == "Epic";
  if (shownTile) Destroy(shownTile.Get());
  for (const auto& part : {cardNew, cardUpgradeable, sparkleEpic, sparkleLegendary}) ShowPart(part, false);
  PlayEntrance(cardSpawnLocation, *this);
  const StandardUIController* menu = StandardUIController::IfAvailable();
  if (menu && menu->playerPrefab && cardTile) {
    SceneObject* tile = CopyObject(menu->playerPrefab.Get(), cardTile.Get());
    tile->SetSiblingIndex(0);  // behind its badges
    PlayerPrefab* face = tile->Get<PlayerPrefab>();
    for (Ref<SceneObject>* mark : {&face->upgradeImage, &face->newCardBadge}) {  // this screen has larger ones
      ShowPart(*mark, false);
      *mark = nullptr;
    }
    face->Initialize(&card, {.hideBanner = true});
    shownTile = tile;
  }
  SetText(cardCountText, Format("{0}x {1}", item.cardCount, card.Name()));
  SetText(cardLineText, card.Description3());
  SetText(rarityText, card.Rarity());
  if (rarityChip) rarityChip->colour = ColoursOf(card.rarity).foot;
  const bool isNew = card.WasJustUnlocked(item.cardCount);
  Glow(isNew || card.rarity != "Common" ? card.rarity : "");  // more copies of a common truck glow like coins
  if (cardAnimator) cardAnimator->Play(special ? "CardOpenSlower" : "CardOpen");
  ShowPart(legendary ? sparkleLegendary : sparkleEpic, special);

  if (isNew) {
    ShowPart(cardNew, true);
    PlayChestSound(ChestSounds::Chest_NewCardUnlocked);
  } else if (card.IsUpgradeable()) {
    ShowPart(cardUpgradeable, true);
    PlayChestSound(ChestSounds::Chest_DuplicateCardUpgradeAvailable);
  } else {
    PlayChestSound(ChestSounds::Chest_DuplicateCardNoUpgradeAvailable);
  }
}

// Sounds

void ChestOpenContainer::StopAllChestSounds() {
  for (int sound = 0; !NameOf(ChestSounds(sound)).empty(); ++sound)  // until there are no more
    AudioManager::StopMusic(std::string(NameOf(ChestSounds(sound))));
}

void ChestOpenContainer::PlayChestSound(ChestSounds chestSound) {
  StopAllChestSounds();
  AudioManager::PlaySFX(std::string(NameOf(chestSound)));
}
