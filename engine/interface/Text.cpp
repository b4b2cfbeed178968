#include "engine/interface/Text.h"

namespace engine {

REGISTER(Text)

const TextLayout& Text::GetLayout() const {
  layout.Set(Words(),
             {.style = style,
              .alignX = alignX,
              .alignY = alignY,
              .rich = rich,
              .wrap = wrap,
              .ellipsis = ellipsis,
              .smallest = smallest,
              .fontSize = fontSize},
             GetRect().Extent());
  return layout;
}

void Text::Fit() {
  const vec2 wanted = glm::ceil(Preferred());
  vec2 size = GetRect().Size();
  if (fitWidth) size.x = wanted.x;
  if (fitHeight) size.y = wanted.y;
  GetRect().SetSize(size);
}

void Text::Draw(const Brush& brush) {
  const TextLayout& laidOut = GetLayout();
  const vec2 low = GetRect().Low();
  const Colour upper = colour;
  if (shadow > 0) {  // visible all around the letters, so that they stand out against any background
    // Squared, since the shadow is drawn five times and should fade out before the letters do.
    const Colour dark{0, 0, 0, upper.a * upper.a * 0.5f};
    for (const vec2 offset : {vec2(-0.5f, 1.5f), {0.5f, 1.5f}, {-0.5f, 0.5f}, {0.5f, 0.5f}, {0, 0}})
      laidOut.Draw(brush, low + offset * shadow, dark, dark, shadow);
  }
  laidOut.Draw(brush, low, upper, lower ? Colour(*lower) : upper);
}

}  // namespace engine
