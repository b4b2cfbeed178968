#include "game/cards/collection/PlayerPrefab.h"

#include "game/cards/arenas/ArenaIconDisplay.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/lists/ScrollRectElementCull.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/core/text/LocalizedText.h"
#include "game/shared/core/text/Say.h"

REGISTER(PlayerPrefab)

namespace {

constexpr const char* legendaryCard = "Legendary";

std::string StyleSuffix(int style) { return style > 0 ? std::to_string(style) : ""; }

}  // namespace

int PlayerPrefab::Id() const { return playerInfo ? playerInfo->id : 0; }

void PlayerPrefab::OnEnable() {
  Subscribe(Inventory::OnPlayerChange, &PlayerPrefab::CardChanged);
  Subscribe(Inventory::OnPlayerChangeLight, &PlayerPrefab::CardChanged);
  Subscribe(Inventory::OnNumNewCardChange, &PlayerPrefab::NewCardsChanged);
  CardChanged(playerInfo);  // the card may have changed while the tile was hidden
}

void PlayerPrefab::CardChanged(const PlayerInfoStatic* card) {
  if (isInitialized && !keepLook && card && card->id == Id()) Redraw();
}

void PlayerPrefab::Redraw() {
  GetPlayerStyle();
  CheckIsStarter();
  if (eventRoster)
    SetEventVisuals();
  else
    SetVisuals();
}

void PlayerPrefab::Initialize(const PlayerInfoStatic* card, const Use& use) {
  playerInfo = card;
  eventRoster = use.inEventRoster;
  hideBanner = use.hideBanner;
  if (!isInitialized) {
    inInventory = use.inInventory;
    hideProgress = use.hideProgress;
  }
  if (!playerInfo) return;
  if (!button) button = Get<Button>();
  Redraw();
  if (use.opensPage) {
    if (button) {
      button->onClick.Clear();
      button->onClick.Add(this,
                          eventRoster ? &PlayerPrefab::OpenEventRosterSwapWindow : &PlayerPrefab::OpenStatsWindow);
    }
    SetActiveFingerPointer(false);
  }
  isInitialized = true;
  if (culler && use.inInventory) culler->Init();
}

void PlayerPrefab::SetVisuals() {
  SetInfoText();
  SetGraphics();
  CheckLocked();
  SetUpgradeProgress();
  SetNewCardBadge();
}

void PlayerPrefab::SetEventVisuals() {
  SetInfoText();
  SetGraphics();
  CheckEventLocked();
  SetEventUpgradeProgress();
}

void PlayerPrefab::SetInfoText() {
  for (const Ref<Text>& name : {nameText, secondaryNameText}) {
    SetText(name, playerInfo->Name());
    EnableNameText(name, true);
  }
  ShowPart(battlepassLock, playerInfo->VIPExclusive() && playerInfo->IsLocked() && !hideBanner);
  ShowArena();
  if (const std::string* code = Lookup(Inventory::PlayerTypeFormat, playerInfo->type)) SetText(typeText, *code);

  const std::string level = std::to_string(eventRoster ? playerInfo->EventDisplayLevel() : playerInfo->DisplayLevel());
  if (LocalizedText* text = dynamic_cast<LocalizedText*>(LevelText().Get());
      text && text->localization.LocalizationEnabled) {
    text->SetFormatValues({level});
    text->Localize();
  } else {
    SetText(LevelText(), playerStyle >= 2 ? "Lvl " + level : level);
  }
  if (size_t(playerInfo->Level()) < playerInfo->overall.size())
    SetText(overallText, std::to_string(playerInfo->CurrentOverall()));

  if (playerInfo->IsMaxLevel())
    SetText(ProgressText(), SayTagged("txtMaxLevel", "Max Level"));
  else if (!isStarterPlayer)
    SetText(ProgressText(), fmt::format("{}/{}", playerInfo->CardCount(), playerInfo->GetUpgradeCardCost()));
}

// For a locked card, shows the first arena where it can be found.
void PlayerPrefab::ShowArena() {
  const bool shown = playerInfo->IsLocked() && !playerInfo->VIPExclusive() && !hideBanner && !eventRoster;
  ShowPart(unlockedAtText, shown);
  ShowPart(arenaIconDisplay, shown);
  if (tourText) tourText->object->Parent()->SetActive(shown);
  if (!shown) return;
  SetText(tourText, "<sprite=trophy> " + Say("Arena {0}", playerInfo->arena + 1));
  if (ArenaIconDisplay* icon = arenaIconDisplay ? arenaIconDisplay->Get<ArenaIconDisplay>() : nullptr)
    icon->SetArena(playerInfo->arena);
}

void PlayerPrefab::EnableNameText(const Ref<Text>& nameTextObj, bool enable) {
  ShowPart(nameTextObj, enable && ExperimentValue("hideNameText") != 1 && playerStyle <= 0);
}

void PlayerPrefab::CentreName() {
  if (!nameText) return;
  nameText->GetRect().SetAnchor(vec2(0.5f));
  nameText->GetRect().SetAt(vec2(0));
}

void PlayerPrefab::GetPlayerStyle() {
  playerStyle = ExperimentValue("playerStyle");
  for (size_t i = 0; i < FillBarArr.size(); ++i) ShowPart(FillBarArr[i], int(i) == playerStyle);
  for (size_t i = 0; i < BackgroundArr.size(); ++i) ShowPart(BackgroundArr[i], int(i) == playerStyle);
}

std::string PlayerPrefab::GetPathToPlayerSprite() const {
  return playerStyle < 1 ? playerInfo->Picture() : playerInfo->Icon();
}

std::string PlayerPrefab::GetPathToRaritySprite() const {
  return "Sprites/CardRarityBackgrounds/" + playerInfo->rarity + StyleSuffix(playerStyle);
}

std::string PlayerPrefab::GetPathToRarityBGSprite() const {
  return "Sprites/CardRarityBackgrounds/Background" + StyleSuffix(playerStyle);
}

// A picture stays in memory only while a tile shows it: all forty trucks at once would fill the graphics memory.
void PlayerPrefab::ShowPicture(const Ref<Image>& image, const std::string& path) {
  if (!image || (image->picture && image->picture->path == path)) return;
  image->picture = nullptr;
  Guard("[PlayerPrefab]", [&] { image->picture = Texture::Load(path); });
}

void PlayerPrefab::SetGraphics() {
  if (!playerInfo) return;  // callers that redraw all tiles include those that show no card yet
  const bool legendary = playerInfo->rarity == legendaryCard;
  ShowPart(LegendaryIcon, legendary);
  ShowPicture(playerImage, GetPathToPlayerSprite());
  // Legendary cards also show their icon. If there is none, playerImagenoBG replaces playerImage.
  if (playerImagenoBG) {
    ShowPart(playerImagenoBG, legendary);
    if (legendary) {
      ShowPicture(playerImagenoBG, playerInfo->Icon());
      const bool hasIcon = playerImagenoBG->picture != nullptr;
      if (!hasIcon) ShowPicture(playerImagenoBG, GetPathToPlayerSprite());
      ShowPart(playerImage, hasIcon);
    } else {
      ShowPart(playerImage, true);
    }
  }
  SetPlayerImageSize();
  ShowPicture(rarityImage, GetPathToRaritySprite());
  ShowPicture(rarityBG, GetPathToRarityBGSprite());
  ShowPicture(lockedShadow, GetPathToRaritySprite());
  ShowPicture(kindSky, "Sprites/CardKinds/" + playerInfo->type);
  if (kindIcon) kindIcon->icon = LookupOr(kindIcons, playerInfo->type, "");

  ShowPart(shineObject, legendary && playerStyle == 0);
  if (shineObject && !playerInfo->IsLocked()) {
    ShowPart(shineParticleObject, legendary);
    const std::optional<Colour> colour = Theme::FindColour(playerInfo->baseColor);
    if (shineParticleSystem && colour) shineParticleSystem->colour = *colour;
  }
  ShowPart(selectedImage, inInventory && (eventRoster ? playerInfo->IsEventSelected() : playerInfo->IsSelected()));
}

void PlayerPrefab::SetPlayerImageSize() {
  const bool icon = playerStyle >= 1 && playerStyle <= 3;
  for (const Ref<Image>& image : {playerImage, playerImagenoBG}) {
    if (!image) continue;
    Rect& rect = image->GetRect();
    const int level = eventRoster ? playerInfo->EventDisplayLevel() : playerInfo->DisplayLevel();
    rect.SetScale(vec3(icon || hideProgress ? 1 : PlayerInfoStatic::TruckSizeOnCard(level)));
    if (icon)
      rect.SetSize(Style1Icon);
    else
      rect.SetSize(image == playerImage ? Style0Icon : Style0Icon * noBGFactor);
    if (playerStyle == 2) rect.SetAt(Style2IconPos);
    if (playerStyle == 3) rect.SetAt(Style3IconPos);
  }
}

void PlayerPrefab::OpenStatsWindow() {
  if (StandardUIController* menus = StandardUIController::IfAvailable()) menus->OpenStatsWindow(playerInfo);
}

void PlayerPrefab::OpenEventRosterSwapWindow() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  if (!playerInfo->IsEventSelected())
    menus->OpenEventRosterSwapWindow(playerInfo);
  else
    ToastInMenu(SayTagged("txtAlreadySelected", "Already selected!"));
}
