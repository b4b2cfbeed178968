#include "game/cards/menus/RewardPopup.h"

#include "engine/base/Format.h"
#include "engine/interface/Layout.h"
#include "engine/platform/Input.h"
#include "game/cards/collection/PlayerPrefab.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/AvatarPrefab.h"
#include "game/cards/menus/MenuEmotePrefab.h"
#include "game/cards/record/CardNoun.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/store/chests/ChestOpenController.h"
#include "game/cards/windows/ToasterManager.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(RewardPopup)

namespace {

constexpr size_t cardsInOneRow = 6, cardsWithoutScrolling = 12;
constexpr float okayDelay = 1;  // seconds until the popup of a new level shows its OK button
constexpr const char* levelUpSound = "Chest_DuplicateCardUpgradeAvailable";

void AddMissing(std::vector<int>& ids, const std::vector<int>& more) {
  for (const int id : more)
    if (!Contains(ids, id)) ids.push_back(id);
}

void ShowAmount(const Ref<SceneObject>& part, const Ref<Text>& words, int amount) {
  ShowPart(part, amount > 0);
  SetText(words, Format("{0:N0}", amount));
}

}  // namespace

void RewardPopup::OnEnable() {
  if (okayButton) {
    okayButton->onClick.Clear();
    okayButton->onClick.Add(this, &RewardPopup::OnOkButtonClick);
  }
  QvWindow::OnEnable();
  OverrideCanNativeClose(false);
  if (ToasterManager::OfMenu) ToasterManager::OfMenu->WaitFor(object);
}

void RewardPopup::OnDisable() {
  if (okayButton) okayButton->onClick.Clear();
  QvWindow::OnDisable();
}

void RewardPopup::OnUpdate() {
  if (shine) shine->transform->SetAngles(shine->transform->Angles() + vec3(0, 0, rotateSpeed * Time::delta));
  if (!CanNativeClose() || !ClosePress()) return;
  Input::ConsumeBack();
  OnOkButtonClick();  // the back key does what the button does
}

void RewardPopup::SetRewardPopupContents(const CardQuantities& cardQuantities, int coins, int gems, int eventTickets,
                                         const std::string& rewardTitle, Action<> callback,
                                         const std::string& additionalText, const std::vector<int>& emotes,
                                         const std::vector<int>& avatars) {
  Add(cardQuantities);
  pending.coins += coins;
  pending.gems += gems;
  pending.eventTickets += eventTickets;
  AddMissing(pending.emotes, emotes);
  AddMissing(pending.avatars, avatars);
  Schedule(rewardTitle, std::move(callback), additionalText, regularTitleSprite);
}

void RewardPopup::SetUpgradedAllPopupContents(const CardQuantities& cardQuantities, const std::string& rewardTitle,
                                              Action<> callback, const std::string& additionalText) {
  Add(cardQuantities);
  if (!rewardTitle.empty())
    savedRewardTitle = rewardTitle;
  else if (savedRewardTitle.empty())
    savedRewardTitle = SayTagged("txtDefaultUpgradeTitle", "UPGRADED");
  if (!additionalText.empty()) savedAdditionalText = additionalText;
  Schedule(savedRewardTitle, std::move(callback), savedAdditionalText, upgradeTitleSprite);
}

void RewardPopup::Add(const CardQuantities& cards) {
  for (const auto& [card, count] : cards) pending.cards[card] += count;
}

// Shows everything from this frame at the end of it, with the text and callback of the first call. The routine belongs
// to the app because the popup may be inactive. Callbacks that are waiting for an earlier popup to close are kept.
void RewardPopup::Schedule(const std::string& title, Action<> callback, const std::string& additionalText,
                           const std::string& titleColour) {
  if (scheduled) {
    if (title != pending.title) pending.title.clear();  // "EMOTE" would be wrong above an emote and coins
    return;
  }
  scheduled = true;
  pending.title = title;
  if (callback) okCallbacks.push_back(std::move(callback));
  App::Run([self = Ref(this), additionalText, titleColour]() -> Routine {
    co_await EndOfFrame{};
    if (self) self->Display(additionalText, titleColour);
  });
}

void RewardPopup::Display(const std::string& additionalText, const std::string& titleColour) {
  const Pending given = std::exchange(pending, {});
  scheduled = false;
  Begin(titleColour, additionalText);
  // Two rows of cards leave no room for cosmetics.
  const bool cosmetics = !given.emotes.empty() || !given.avatars.empty();
  const bool scrolls = given.cards.size() > (cosmetics ? cardsInOneRow : cardsWithoutScrolling);
  activeCardContainer = scrolls ? cardsContainerScrollableParent : cardsContainer;
  ShowPart(cardsContainer, !scrolls && !given.cards.empty());
  ShowPart(cardsContainerScrollable, scrolls);
  ShowPart(cosmeticsContainer, cosmetics);
  ShowPart(emotesContainer, !given.emotes.empty());
  ShowPart(avatarsContainer, !given.avatars.empty());
  ShowPart(currencyContainer, given.coins > 0 || given.gems > 0 || given.eventTickets > 0);
  ShowAmount(coinContainer, coinCount, given.coins);
  ShowAmount(gemContainer, gemCount, given.gems);
  ShowAmount(eventTicketContainer, eventTicketCount, given.eventTickets);
  SetText(titleText, given.title.empty() ? SayTagged("txtDefaultRewardTitle", "REWARD") : given.title);

  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable()) {
    Action<> startGuide;  // does nothing if none of these cards has a guide
    guides->CheckSpecificCardTiming(startGuide, given.cards);
    if (startGuide) okCallbacks.push_back(startGuide);
  }
  ScalePanel(true);
  PopulateCardContainer(given.cards, false);
  PopulateEmoteContainer(given.emotes);
  PopulateAvatarContainer(given.avatars);
  ShowOkayButton(true);
  const bool presented = std::exchange(cardsAlreadyShown, false);
  if (!presented) PresentNew(given.cards);
}

// Opens the popup empty, with this colour for the title.
void RewardPopup::Begin(const std::string& titleColour, const std::string& additionalText) {
  ClearContainer();
  popupActive = true;
  object->SetActive(true);
  if (titleImage && !titleColour.empty()) titleImage->colour = Theme::ColourNamed(titleColour);
  for (const Ref<SceneObject>& part : {cardsContainer, cardsContainerScrollable, cosmeticsContainer, currencyContainer,
                                       experienceIconContainer, upgradeContainer, levelUpContainer})
    ShowPart(part, false);
  ShowAdditionalText(additionalText);
}

// Nothing shows this so far.
void RewardPopup::SetUpgradePopupContents(const PlayerInfoStatic* card, int fromLevel, int toLevel, Action<> callback,
                                          const std::string& additionalText) {
  AudioManager::PlaySFX(levelUpSound);
  Begin(upgradeTitleSprite, additionalText);
  activeCardContainer = cardsContainer;
  ShowPart(cardsContainer, true);
  ShowPart(upgradeContainer, true);
  SetText(titleText, UpperCase(CardNoun()) + " " + SayTagged("txtLevelUp", "LEVEL UP"));
  const std::string prefix = SayTagged("txtLevelFormatted", "Level ");
  SetText(fromLevelText, prefix + std::to_string(fromLevel));
  SetText(toLevelText, prefix + std::to_string(toLevel));
  if (callback) okCallbacks.push_back(std::move(callback));
  ScalePanel(true);
  PopulateUpgradeCard(card);
  ShowOkayButton(false);
  Later(okayDelay, &RewardPopup::ShowOkay);
}

// Nothing shows this so far. "Defense Multiplier" would need translations first.
void RewardPopup::SetExperienceLevelUpPopupContents(int fromXPLvl, int toXPLvl, int fromMultiplier, int toMultiplier,
                                                    Action<> callback, const std::string& additionalText) {
  AudioManager::PlaySFX(levelUpSound);
  Begin(levelUpTitleSprite, additionalText);
  ShowPart(experienceIconContainer, true);
  ShowPart(levelUpContainer, true);
  SetText(titleText, Say("EXPERIENCE LEVEL UP"));
  SetText(fromMultiplierText, fmt::format("Defense Multiplier: {}%", fromMultiplier));
  SetText(toMultiplierText, fmt::format("Defense Multiplier {}%", toMultiplier));
  SetText(fromXPLevelText, std::to_string(fromXPLvl));
  SetText(toXPLevelText, std::to_string(toXPLvl));
  if (callback) okCallbacks.push_back(std::move(callback));
  ScalePanel(true);
  ShowOkayButton(false);
  Later(okayDelay, &RewardPopup::ShowOkay);
}

void RewardPopup::OnOkButtonClick() {
  OverrideCanNativeClose(false);
  ScalePanel(false, {this, &RewardPopup::Finish});
}

void RewardPopup::Finish() {
  popupActive = false;
  const std::vector<Action<>> callbacks = std::exchange(okCallbacks, {});
  CloseWindow();
  PopupClosed();
  for (const Action<>& onClose : callbacks) Guard("[RewardPopup] closed", [&] { onClose(); });
}

void RewardPopup::PopupClosed() {
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::PopupClosed);
}

// Stops all routines, including a pending ShowOkay(), so call Later() after this.
void RewardPopup::ScalePanel(bool scaleIn, Action<> finishAction) {
  StopRoutines();
  Run(Scale(scaleIn, std::move(finishAction)));
}

Routine RewardPopup::Scale(bool scaleIn, Action<> finishAction) {
  if (okayButton) okayButton->interactable = false;
  if (scaleObject) scaleObject->SetScale(vec3(scaleIn ? 0 : 1));
  float elapsed = 0;
  while (elapsed < scaleLength) {
    co_await EndOfFrame{};
    elapsed += Time::delta;
    const float fraction = std::min(elapsed / scaleLength, 1.f);
    if (scaleObject) scaleObject->SetScale(vec3(scaleCurve.At(scaleIn ? fraction : 1 - fraction)));
  }
  if (scaleObject) scaleObject->SetScale(vec3(scaleIn ? 1 : 0));
  if (okayButton) okayButton->interactable = scaleIn;
  if (scaleIn) OverrideCanNativeClose(true);
  finishAction();
}

void RewardPopup::ShowOkayButton(bool show) { ShowPart(okayButton, show); }

void RewardPopup::ShowAdditionalText(const std::string& text) {
  ShowPart(additionalInfoContainer, !text.empty());
  SetText(additionalInfoText, text);
}

void RewardPopup::ClearContainer() {
  for (const Ref<SceneObject>& container : {activeCardContainer, emotesContainer, avatarsContainer}) {
    if (!container) continue;
    std::vector<Ref<SceneObject>> tiles(container->Children().begin(), container->Children().end());
    Discard(tiles);
  }
}

int RewardPopup::GetRarityAsInt(const std::string& rarity) { return RarityRank(rarity); }

// Up to six cards go in one row, more go in two, and those of a scrolling list in one row again.
float RewardPopup::ArrangeCards(size_t count) {
  constexpr float smallScale = 0.66f;
  StackLayout* grid = activeCardContainer->Get<StackLayout>();
  if (!grid || activeCardContainer != cardsContainer) return 1;
  const bool twoRows = count > cardsInOneRow;
  const float scale = twoRows ? smallScale : 1;
  const vec2 tile = Rect::Of(playerCard->object)->Size() * scale;
  const float columns = float(twoRows ? (count + 1) / 2 : std::max<size_t>(count, 1));
  grid->cell = tile;
  Rect::Of(activeCardContainer.Get())->SetSize({columns * (tile.x + grid->gap.x) - grid->gap.x, tile.y});
  return scale;
}

// The cards pop in one after the other, the rarest first. The first two come almost together, a single one after a
// short delay.
void RewardPopup::PopulateCardContainer(const CardQuantities& cardQuantities, bool upgrade) {
  if (!playerCard || !activeCardContainer) return;
  std::vector<std::pair<const PlayerInfoStatic*, int>> cards(cardQuantities.begin(), cardQuantities.end());
  std::stable_sort(cards.begin(), cards.end(), [](const auto& a, const auto& b) {
    return GetRarityAsInt(a.first->rarity) > GetRarityAsInt(b.first->rarity);
  });
  const float scale = ArrangeCards(cards.size());
  for (size_t i = 0; i < cards.size(); ++i) {
    RewardPopupPlayerCard* tile = Copy(playerCard.Get(), activeCardContainer.Get());
    tile->object->SetActive(true);
    if (tile->body) tile->body->SetScale(vec3(scale, scale, 1));
    const float order = cards.size() < 2 ? 1 : float(i) - 0.5f;
    tile->SetPlayerCard(cards[i].first, cards[i].second, std::max(0.f, delayScaleMultiplier * order), upgrade);
  }
}

// Presents newly unlocked trucks one by one, as a chest does, the rarest last.
void RewardPopup::PresentNew(const CardQuantities& cards) {
  constexpr size_t maxPresented = 3;  // if there are many, only the rarest
  std::vector<CardItem> newCards;
  for (const auto& [card, count] : cards)
    if (card->WasJustUnlocked(count)) newCards.push_back({card, count});
  std::ranges::stable_sort(newCards, {}, [](const CardItem& item) { return GetRarityAsInt(item.cardinfo->rarity); });
  if (newCards.size() > maxPresented) newCards.erase(newCards.begin(), newCards.end() - ptrdiff_t(maxPresented));
  ChestOpenController* screen = ChestOpenController::IfAvailable();
  if (newCards.empty() || !screen) return;
  const Action<> popInAgain(this, [this] {
    if (popupActive) ScalePanel(true);
  });
  screen->PresentCards(newCards, popInAgain);
}

void RewardPopup::PopulateUpgradeCard(const PlayerInfoStatic* card) { PopulateCardContainer({{card, 0}}, true); }

void RewardPopup::PopulateEmoteContainer(const std::vector<int>& emotes) {
  constexpr bool showLocked = false, showIsCurrent = false;
  if (!emotePrefab || !emotesContainer || !CosmeticResources::EmotesFound()) return;
  for (const int id : emotes) {
    MenuEmotePrefab* tile = CopyObject(emotePrefab.Get(), emotesContainer.Get())->Get<MenuEmotePrefab>();
    if (!tile) return;
    tile->object->SetActive(true);
    tile->Init(id, nullptr, showLocked, showIsCurrent);
    if (tile->button) tile->button->interactable = false;
  }
}

void RewardPopup::PopulateAvatarContainer(const std::vector<int>& avatars) {
  constexpr bool showLocked = false, showIsCurrent = false, interactable = false;
  if (!avatarPrefab || !avatarsContainer || !CosmeticResources::AvatarsFound()) return;
  for (const int id : avatars) {
    AvatarPrefab* tile = CopyObject(avatarPrefab.Get(), avatarsContainer.Get())->Get<AvatarPrefab>();
    if (!tile) return;
    tile->object->SetActive(true);
    tile->Init(CosmeticResources::GetAvatar(id), nullptr, showLocked, showIsCurrent, interactable);
  }
}
