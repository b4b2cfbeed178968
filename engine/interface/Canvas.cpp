#include "engine/interface/Canvas.h"

#include "engine/draw/Quads.h"
#include "engine/interface/Atlas.h"
#include "engine/platform/Window.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(Widget)
REGISTER(Group)
REGISTER(Mask)
REGISTER(Canvas)

void Brush::Quad(const Texture& texture, vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh, Colour bottom,
                 Colour top) const {
  bottom.a *= alpha, top.a *= alpha;
  const auto at = [&](float x, float y) { return vec2(toPixels * vec4(x, y, 0, 1)); };
  Quads::Add(texture, {{at(low.x, low.y), uvLow, bottom},
                       {at(high.x, low.y), {uvHigh.x, uvLow.y}, bottom},
                       {at(high.x, high.y), uvHigh, top},
                       {at(low.x, high.y), {uvLow.x, uvHigh.y}, top}});
}

namespace {

// A shape cut in nine: corners keep their form, the rest is stretched.
struct Nine {
  float x[4], y[4], u[4], v[4];
  Nine(vec2 low, vec2 high, const AtlasPiece& piece, float scale) {
    const float beyond = piece.offset.x / scale, whole = piece.size.x / 2 / scale;
    const vec2 size = high - low + 2 * beyond;
    const auto cut = [&](float from, float length, float uvFrom, float uvLength, float(&at)[4], float(&uv)[4]) {
      const float corner = std::min(whole, length / 2), share = corner / whole / 2;
      at[0] = from, at[1] = from + corner, at[2] = from + length - corner, at[3] = from + length;
      uv[0] = uvFrom, uv[1] = uvFrom + uvLength * share, uv[2] = uvFrom + uvLength * (1 - share),
      uv[3] = uvFrom + uvLength;
    };
    const vec2 uv = piece.uvHigh - piece.uvLow;
    cut(low.x - beyond, size.x, piece.uvLow.x, uv.x, x, u), cut(low.y - beyond, size.y, piece.uvLow.y, uv.y, y, v);
  }
};

}  // namespace

void Brush::Box(vec2 low, vec2 high, float radius, Colour bottom, Colour top, float stroke) const {
  const Texture& texture = Atlas::GetTexture();
  const vec2 size = high - low;
  radius = std::min({radius, size.x / 2, size.y / 2});
  if (size.x <= 0 || size.y <= 0) return;
  if (radius <= 0.01f && stroke <= 0) {
    const AtlasPiece white = Atlas::White();
    return Quad(texture, low, high, white.uvLow, white.uvHigh, bottom, top);
  }
  const Nine nine(low, high, Atlas::Rounded(radius * scale, stroke * scale), scale);
  const auto shade = [&](float y) { return Lerp(bottom, top, Clamp01((y - low.y) / size.y)); };
  for (int j = 0; j < 3; ++j)
    for (int i = 0; i < 3; ++i)
      if (nine.x[i + 1] - nine.x[i] > 1e-3f && nine.y[j + 1] - nine.y[j] > 1e-3f && !(stroke > 0 && i == 1 && j == 1))
        Quad(texture, {nine.x[i], nine.y[j]}, {nine.x[i + 1], nine.y[j + 1]}, {nine.u[i], nine.v[j]},
             {nine.u[i + 1], nine.v[j + 1]}, shade(nine.y[j]), shade(nine.y[j + 1]));
}

void Brush::Shadow(vec2 low, vec2 high, float radius, float blur, Colour colour) const {
  const vec2 size = high - low;
  const Nine nine(low, high, Atlas::Rounded(std::min({radius, size.x / 2, size.y / 2}) * scale, 0, blur / 2 * scale),
                  scale);
  for (int j = 0; j < 3; ++j)
    for (int i = 0; i < 3; ++i)
      if (nine.x[i + 1] - nine.x[i] > 1e-3f && nine.y[j + 1] - nine.y[j] > 1e-3f)
        Quad(Atlas::GetTexture(), {nine.x[i], nine.y[j]}, {nine.x[i + 1], nine.y[j + 1]}, {nine.u[i], nine.v[j]},
             {nine.u[i + 1], nine.v[j + 1]}, colour, colour);
}

void Brush::Picture(vec2 low, vec2 high, const Texture& texture, Colour tint, vec2 uvLow, vec2 uvHigh) const {
  Quad(texture, low, high, uvLow, uvHigh, tint, tint);
}

void Brush::Letter(vec2 pen, const std::string& face, uint32_t codePoint, float size, Colour bottom, Colour top) const {
  const AtlasPiece piece = Atlas::Letter(face, codePoint, size * scale);
  if (piece.size.x <= 0) return;
  const vec2 pixel = vec2(toPixels * vec4(pen, 0, 1)), snapped = glm::round(pixel);  // or it blurs
  const vec2 low = pen + (snapped - pixel + piece.offset) / scale;
  Quad(Atlas::GetTexture(), low, low + piece.size / scale, piece.uvLow, piece.uvHigh, bottom, top);
}

float Canvas::Scale() const {
  const vec2 pixels = Window::Size();
  return std::min(pixels.x / least.x, pixels.y / least.y);
}

vec2 Canvas::FromPixels(vec2 pixel) const { return (pixel - vec2(Window::Size()) * 0.5f) / Scale(); }

std::vector<Canvas*> Canvas::InOrder() {
  std::vector<Canvas*> all = FindAll<Canvas>();
  std::erase_if(all, [](const Canvas* c) { return !c->Enabled(); });
  std::stable_sort(all.begin(), all.end(), [](const Canvas* a, const Canvas* b) { return a->layer < b->layer; });
  return all;
}

void Canvas::LayOut() {
  for (const Canvas* canvas : FindAll<Canvas>())
    if (Rect* rect = dynamic_cast<Rect*>(canvas->transform)) rect->SetSize(vec2(Window::Size()) / canvas->Scale());
}

namespace {

void DrawTree(SceneObject& object, const mat4& canvas, float scale, float alpha) {
  if (!object.Active()) return;
  if (const Group* group = object.Get<Group>(); group && group->Enabled()) alpha *= group->alpha;
  if (alpha <= 0.001f) return;
  const Brush brush{canvas * object.transform->World(), scale * object.transform->WorldScale().x, alpha};
  const bool masked = object.Get<Mask>() != nullptr;
  if (masked) {
    vec3 corners[4];
    static_cast<Rect*>(object.transform)->Corners(corners);
    Quads::PushClip(vec2(canvas * vec4(corners[0], 1)), vec2(canvas * vec4(corners[2], 1)));
  }
  for (const auto& component : object.Components())
    if (Widget* widget = component->Alive() && component->Enabled() ? dynamic_cast<Widget*>(component.get()) : nullptr)
      Guard("drawing " + object.name, [&] { widget->Draw(brush); });
  for (size_t i = 0; i < object.Children().size(); ++i) DrawTree(*object.Children()[i], canvas, scale, alpha);
  if (masked) Quads::PopClip();
}

const AtFrame layout(FramePhase::Layout, Canvas::LayOut);
const AtFrame draw(FramePhase::See, Canvas::DrawAll);

}  // namespace

void Canvas::DrawAll() {
  for (const Canvas* canvas : InOrder()) {
    const vec2 middle = vec2(Window::Size()) * 0.5f;
    const mat4 toPixels = glm::scale(glm::translate(mat4(1), vec3(middle, 0)), vec3(canvas->Scale()));
    DrawTree(*canvas->object, toPixels, canvas->Scale(), 1);
  }
}

}  // namespace engine
