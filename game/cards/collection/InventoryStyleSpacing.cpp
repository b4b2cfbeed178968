#include "game/cards/collection/InventoryStyleSpacing.h"

#include "game/shared/core/Experiments.h"

REGISTER(InventoryStyleSpacing)

void InventoryStyleSpacing::OnCreate() {
  const int style = ExperimentValue("playerStyle");
  const float spacings[] = {spacing, spacing1, spacing2, spacing3};
  const float gap = style >= 1 && style <= 3 ? spacings[style] : spacing;
  for (const Ref<StackLayout>& layout : {group, beardy})  // the column and the grid
    if (layout) layout->gap.y = gap;
}
