#include "engine/interface/Canvas.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Quads.h"
#include "engine/interface/Atlas.h"
#include "engine/interface/Edges.h"
#include "engine/platform/Screen.h"
#include "engine/scene/App.h"

namespace engine {

REGISTER(Widget)
REGISTER(Group)
REGISTER(Mask)
REGISTER(Canvas)

vec2 Widget::FromPixels(vec2 pixel) const {
  const Canvas* canvas = object->GetInParents<Canvas>();
  return canvas ? vec2(transform->FromWorld(vec3(canvas->FromPixels(pixel), 0))) - GetRect().Low() : vec2(NAN);
}

bool Mask::Shows(vec2 point) const {
  const Rect& rect = static_cast<Rect&>(*transform);
  if (!rect.Contains(point)) return false;
  if (radius <= 0) return true;
  const vec2 half = rect.Extent() * 0.5f, fromMiddle = vec2(rect.FromWorld(vec3(point, 0))) - rect.Low() - half;
  const float cornerRadius = std::min({radius, half.x, half.y});
  return glm::length(glm::max(glm::abs(fromMiddle) - half + cornerRadius, vec2(0))) <= cornerRadius;
}

bool Mask::Hide(const SceneObject& object, vec2 point) {
  for (const SceneObject* o = &object; o; o = o->Parent())
    if (const Mask* mask = o->Get<Mask>(); mask && mask->Enabled() && !mask->Shows(point)) return true;
  return false;
}

const Canvas& Canvas::Root() const {
  const Canvas* root = this;
  for (const SceneObject* o = object->Parent(); o; o = o->Parent())
    if (const Canvas* canvas = o->Get<Canvas>()) root = canvas;
  return *root;
}

float Canvas::Scale() const {
  const vec2 pixels = Screen::SafeArea().size, least = Root().least;
  const vec2 fits = Root().turns && Screen::IsPortrait() ? vec2(least.y, least.x) : least;
  return std::min(pixels.x / fits.x, pixels.y / fits.y);
}

vec2 Canvas::FromPixels(vec2 pixel) const { return (pixel - vec2(Screen::Size()) * 0.5f) / Scale(); }

vec2 Canvas::ToPixels(vec2 point) const { return point * Scale() + vec2(Screen::Size()) * 0.5f; }

SceneObject* Canvas::Show(const SceneObject* original, std::string_view overlay) {
  if (original->Get<Canvas>() || !dynamic_cast<Rect*>(original->transform)) return CopyObject(original);
  return CopyObject(original, CopyObject(Template::Load(overlay)));
}

bool Canvas::HasOwnOrder() const { return ownOrder || &Root() == this; }

namespace {

bool Shown(const Canvas& canvas) {
  for (const SceneObject* o = canvas.object; o; o = o->Parent())
    if (const Canvas* around = o->Get<Canvas>(); around && !around->Enabled()) return false;
  return true;
}

}  // namespace

std::vector<Canvas*> Canvas::InOrder() {
  std::vector<Canvas*> all = FindAll<Canvas>();
  std::erase_if(all, [](const Canvas* c) { return !c->HasOwnOrder() || !Shown(*c); });
  const auto key = [](const Canvas* c) { return std::pair(-int(c->Root().place), c->layer); };
  std::stable_sort(all.begin(), all.end(), [&](const Canvas* a, const Canvas* b) { return key(a) < key(b); });
  return all;
}

// A canvas fills the safe area of the screen, so its contents needn't care about camera cutouts.
void Canvas::LayOut() {
  const ScreenArea safe = Screen::SafeArea();
  const vec2 middle = safe.at + safe.size * 0.5f;
  for (const Canvas* canvas : FindAll<Canvas>())
    if (Rect* rect = dynamic_cast<Rect*>(canvas->transform);
        rect && canvas->place != Place::World && &canvas->Root() == canvas) {
      rect->SetSize(safe.size / canvas->Scale());
      rect->SetPosition(vec3(canvas->FromPixels(middle), 0));
    }
}

namespace {

// How a canvas is projected to the screen.
struct CanvasView {
  mat4 toPixels;
  float scale;
  bool inWorld = false;
};

std::optional<CanvasView> CanvasViewOf(const Canvas& canvas) {
  const vec2 size = Screen::Size();
  if (canvas.Root().place != Canvas::Place::World)
    return CanvasView{glm::scale(glm::translate(mat4(1), vec3(size * 0.5f, 0)), vec3(canvas.Scale())), canvas.Scale()};
  const Camera* camera = Camera::Main();
  if (!camera) return std::nullopt;
  const mat4 toScreen = glm::scale(mat4(1), vec3(size * 0.5f, 1)) * glm::translate(mat4(1), {1, 1, 0});
  const vec3 at = canvas.transform->WorldPosition();
  const float pixelsPerMetre =
      glm::distance(vec2(camera->ToScreen(at)), vec2(camera->ToScreen(at + camera->transform->Up())));
  return CanvasView{toScreen * camera->GetFrustum(size.x / size.y).view, pixelsPerMetre, true};
}

// Pixels per unit for rendering letters. Each new size is rendered anew, so the resolution of animated parts changes in
// steps: by eighths on the screen, by doubling in the scene, where it is also limited.
float Resolution(float objectScale, const CanvasView& view) {
  constexpr float maxResolution = 4;  // pixels per unit
  if (view.inWorld)
    return std::min(std::exp2(std::ceil(std::log2(std::max(1e-4f, objectScale * view.scale)))), maxResolution);
  return view.scale * std::max(std::ceil(objectScale * 8 - 0.01f), 1.f) / 8;
}

// Shadows and slanted letters extend beyond their rectangles, by this many units at most. Parts further out of view
// aren't drawn.
constexpr float maxOverhang = 96;

// How much of an object and everything below it is visible through the masks around it.
Quads::Visibility VisibilityOf(const SceneObject& object, const CanvasView& view) {
  const Rect* rect = view.inWorld ? nullptr : Rect::Of(&object);
  if (!rect) return Quads::Visibility::Part;
  const Box box = rect->Reach().Through(view.toPixels * rect->World());
  return Quads::VisibilityOf(box.low - maxOverhang * view.scale, box.high + maxOverhang * view.scale);
}

Brush BrushFor(const SceneObject& object, const CanvasView& view, float alpha) {
  const mat4& world = object.transform->World();
  return {view.toPixels * world, Resolution(glm::length(vec3(world[0])), view), alpha, view.inWorld};
}

void PushMask(const Mask& mask, const Brush& brush) {
  const Rect& rect = static_cast<Rect&>(*mask.transform);
  vec2 low = rect.Low(), high = low + rect.Extent();
  ExtendToEdges(brush, low, high);
  brush.Clip(low, high, mask.radius);
}

// Search() in Pointer.cpp visits the parts in the same order, and treats the last match as the topmost.
void DrawTree(SceneObject& object, const CanvasView& view, float alpha, bool fullyVisible = false) {
  if (!object.Active()) return;
  if (!fullyVisible) {
    const Quads::Visibility visibility = VisibilityOf(object, view);
    if (visibility == Quads::Visibility::None) return;
    fullyVisible = visibility == Quads::Visibility::Whole;
  }
  const Mask* mask = nullptr;
  for (const auto& component : object.Components())
    if (const Group* group = As<Group>(component.get()))
      alpha *= group->Enabled() ? group->alpha : 1;
    else if (const Mask* found = As<Mask>(component.get()); found && found->Enabled())
      mask = found;
    else if (const Canvas* canvas = As<Canvas>(component.get()); canvas && !canvas->Enabled())
      return;
  if (alpha <= 0.001f) return;
  const Brush brush = BrushFor(object, view, alpha);
  if (mask) {
    PushMask(*mask, brush);
    fullyVisible = false;
  }
  for (const auto& component : object.Components()) {
    Widget* widget = component->Alive() && component->Enabled() ? As<Widget>(component.get()) : nullptr;
    if (!widget) continue;
    try {
      widget->Draw(brush);
    } catch (const std::exception& error) {
      LogException("drawing " + object.Path(), error);
    }
  }
  for (size_t i = 0; i < object.Children().size(); ++i) {
    SceneObject& child = *object.Children()[i];
    if (const Canvas* canvas = child.Get<Canvas>(); !canvas || !canvas->HasOwnOrder())
      DrawTree(child, view, alpha, fullyVisible);
  }
  if (mask) Brush::Unclip();
}

// A canvas inside another one is drawn separately, but with the transparency and masks of its parents.
void DrawCanvas(const Canvas& canvas, const CanvasView& view) {
  float alpha = 1;
  std::vector<const Mask*> masks;
  for (const SceneObject* o = canvas.object->Parent(); o; o = o->Parent()) {
    if (const Group* group = o->Get<Group>(); group && group->Enabled()) alpha *= group->alpha;
    if (const Mask* mask = o->Get<Mask>(); mask && mask->Enabled()) masks.push_back(mask);
  }
  for (auto mask = masks.rbegin(); mask != masks.rend(); ++mask) PushMask(**mask, BrushFor(*(*mask)->object, view, 1));
  DrawTree(*canvas.object, view, alpha);
  for (size_t i = 0; i < masks.size(); ++i) Brush::Unclip();
}

const AtFrame layout(FramePhase::Layout, Canvas::LayOut);
const AtFrame draw(FramePhase::See, Canvas::DrawAll);

}  // namespace

void Canvas::DrawAll() {
  // Returns false if the atlas was full and has been cleared, since the letters drawn before are lost then.
  const auto tryToDraw = [] {
    const int before = Atlas::TimesCleared();
    for (const Canvas* canvas : InOrder())
      if (const std::optional<CanvasView> view = CanvasViewOf(*canvas)) DrawCanvas(*canvas, *view);
    return Atlas::TimesCleared() == before;
  };
  if (tryToDraw()) return;
  Quads::Clear();
  // On a large screen, a single frame may need more space than the atlas has.
  while (!tryToDraw() && Atlas::Grow()) Quads::Clear();
}

}  // namespace engine
