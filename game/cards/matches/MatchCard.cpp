#include "game/cards/matches/MatchCard.h"

#include "game/cards/record/Inventory.h"
#include "game/cards/record/PlayerInfoStatic.h"

REGISTER(MatchCard)

namespace {

// A picture stays in memory only while a card shows it: all forty trucks at once would fill the graphics memory.
void ShowPicture(const Ref<Image>& image, const std::string& path) {
  if (image) Guard("MatchCard", [&] { image->picture = Texture::Load(path); });
}

}  // namespace

void MatchCard::OnStart() {
  if (firstCard >= 0 && Inventory::Instance())
    Show(Inventory::Instance()->GetPlayerInfoStatic(firstCard), /*cardLevel*/ 0);
}

void MatchCard::Show(const PlayerInfoStatic* shown, int cardLevel) {
  card = shown;
  taste = 0;
  if (!card) return;
  ShowPicture(frame, "Sprites/CardRarityBackgrounds/" + card->rarity);
  ShowPicture(sky, "Sprites/CardKinds/" + card->type);
  ShowPicture(truck, card->Picture());
  if (const auto icon = kindIcons.find(card->type); kindIcon && icon != kindIcons.end()) kindIcon->icon = icon->second;
  if (nameText) nameText->SetWords(card->Name());

  ShowPull(card->OverallAt(cardLevel));
}

void MatchCard::ShowPull(int own) {
  ownPull = own;
  if (pull) pull->SetWords(std::to_string(Pull()));
}

void MatchCard::ShowTaste(int bonus) {
  taste = bonus;
  if (!pull) return;
  constexpr float fullColourBonus = 24;
  pull->SetWords(std::to_string(Pull()));
  pull->colour = Lerp(Colour{1, 1, 1, 1}, loved.value, std::min(float(taste) / fullColourBonus, 1.f));
}

Tween MatchCard::CountUpTaste(int bonus, float seconds, float delay) {
  const float extraScale = bonus > 0 ? 0.5f : 0;
  Tween counting = Tween::Of(this);
  counting.Wait(delay).Append(seconds, Ease::InOutCubic, [this, bonus, extraScale](float t) {
    ShowTaste(int(std::lround(float(bonus) * t)));
    if (pull) pull->transform->SetScale(vec3(1 + extraScale * std::sin(pi * t)));
  });
  return counting;
}
