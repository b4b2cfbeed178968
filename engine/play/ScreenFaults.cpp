#include "engine/play/ScreenFaults.h"

#include "engine/interface/Finger.h"
#include "engine/interface/Image.h"
#include "engine/interface/Pressable.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/Slider.h"
#include "engine/interface/Text.h"
#include "engine/platform/Screen.h"

namespace engine {
namespace {

constexpr float minTouchHeight = 2 * fingerTolerance;  // millimetres for each button, including free space around it
constexpr float tolerance = 1.5f;                      // pixels
constexpr float minOpaqueAlpha = 0.85f;

Box PixelsOf(const Canvas& canvas, const Rect& rect, vec2 low, vec2 high) {
  Box box;
  for (const vec2 corner : {low, high}) box.Add(canvas.ToPixels(vec2(rect.ToWorld(vec3(corner, 0)))));
  return box;
}
Box PixelsOf(const Canvas& canvas, const Rect& rect) {
  return PixelsOf(canvas, rect, rect.Low(), rect.Low() + rect.Extent());
}

bool InSafeArea(const Box& box) {
  const ScreenArea safe = Screen::SafeArea();
  return glm::all(glm::greaterThan(box.low, safe.at - tolerance)) &&
         glm::all(glm::lessThan(box.high, safe.at + safe.size + tolerance));
}

bool FillsScreen(const Box& box) {
  return glm::all(glm::greaterThan(box.high - box.low, Screen::SafeArea().size * 0.9f));
}

bool Masked(const SceneObject& object) { return object.GetInParents<Mask>(Inactive::Include); }

// Whether touches pass through the object, as with notices. These may cover other things, since they disappear soon.
bool LetsTouchesThrough(const SceneObject& object) {
  for (const SceneObject* o = &object; o; o = o->Parent())
    if (const Group* group = o->Get<Group>(); group && !group->blocksPointer) return true;
  return false;
}

// The window that `cover` belongs to: the outermost of its parents that doesn't also contain `element`.
const SceneObject& WindowOf(const SceneObject& cover, const SceneObject& element) {
  const SceneObject* window = &cover;
  while (!Within(&element, window->Parent())) window = window->Parent();
  return *window;
}

// The nearest button, bar or panel around a text.
const Rect* SurfaceAround(const SceneObject& words) {
  for (const SceneObject* o = &words; o; o = o->Parent()) {
    if (o->Get<Pressable>() || o->Get<Image>()) return Rect::Of(o);
    if (o->Get<Mask>()) return nullptr;  // clips the text
  }
  return nullptr;
}

// The colour of a button or panel. Everything else counts as transparent, also switches, which have no look.
Colour FillOf(const Widget& widget) {
  const Pressable* button = As<Pressable>(&widget);
  if (button && button->look != "switch") return button->ShownLook().bottom;
  const Image* image = As<Image>(&widget);
  return image && !image->picture && image->icon.empty() ? Colour(image->colour) : Colour{0, 0, 0, 0};
}

// From 1 for the same brightness to 21 for black on white.
float Contrast(Colour a, Colour b) {
  const auto luminance = [](Colour c) {
    return 0.2126f * std::pow(c.r, 2.2f) + 0.7152f * std::pow(c.g, 2.2f) + 0.0722f * std::pow(c.b, 2.2f);
  };
  const auto [darker, brighter] = std::minmax({luminance(a), luminance(b)});
  return (brighter + 0.05f) / (darker + 0.05f);
}

// Assumes the narrowest padding of a button.
bool LabelFits(const Pressable& button) {
  const float iconSpace = button.icon.empty() ? 0 : button.iconSize;
  const vec2 room = button.GetRect().Extent() - vec2(2 * Pressable::minPadding + iconSpace, 0);
  TextLayout label;
  label.Set(button.label, {.style = button.style, .rich = false, .smallest = Pressable::smallestLabel},
            glm::max(room, vec2(1)));
  return button.label.empty() || label.Size().x <= room.x + 1;
}

// Measures the text without its ellipsis, since a shortened text always fits.
bool WordsFit(const Text& text) {
  const vec2 room = text.GetRect().Extent();
  TextLayout whole;
  whole.Set(text.Words(),
            {.style = text.style,
             .alignX = text.alignX,
             .alignY = text.alignY,
             .rich = text.rich,
             .wrap = text.wrap,
             .ellipsis = false,
             .smallest = text.smallest,
             .fontSize = text.fontSize},
            room);
  return whole.Size().x <= room.x + 1 && (!text.wrap || whole.Size().y <= room.y + 2);
}

// Something that must not overlap others: a text, a button or an opaque surface.
struct Part {
  enum class Kind { Words, Button, Cover } kind;
  const Widget* widget;
  Box box;
};

// What words can lie on. The fill of pictures and sliders is transparent, since they have more than one colour.
struct Surface {
  Box box;
  Colour fill;
};

// The area of the overlap, as a fraction of the smaller box.
float Overlap(const Box& a, const Box& b) {
  const auto area = [](vec2 size) { return std::max(size.x, 0.f) * std::max(size.y, 0.f); };
  const float smaller = std::min(area(a.high - a.low), area(b.high - b.low));
  return area(glm::min(a.high, b.high) - glm::max(a.low, b.low)) / std::max(smaller, 1.f);
}

// Checks the objects of a canvas. Visit() calls it for each of them.
struct Search {
  const Canvas& canvas;
  std::vector<std::string>& faults;
  std::vector<Part>& parts;        // in drawing order
  std::vector<Surface>& surfaces;  // also in drawing order

  void AddFault(const Component& element, const std::string& what) const {
    faults.push_back(element.object->Path() + " " + what);
  }

  // Whether `cover` is in a window above `element`. A window contains something that fills the screen and blocks the
  // pointer, and may cover everything behind it.
  bool IsInWindowAbove(const SceneObject& cover, const SceneObject& element) const {
    bool covers = false;
    WindowOf(cover, element).Visit([&](const SceneObject& o) {
      if (!o.Active() || covers) return false;
      const Widget* widget = o.Get<Widget>();
      const Rect* rect = Rect::Of(&o);
      covers = widget && rect && widget->Enabled() && widget->blocksPointer && FillsScreen(PixelsOf(canvas, *rect));
      return true;
    });
    return covers;
  }

  // Whether `element` is in a list that scrolls. Lists that fill the screen without a mask turn pages instead, and each
  // page must fit.
  bool Scrolls(const SceneObject& element) const {
    for (const SceneObject* o = &element; o; o = o->Parent())
      if (const Rect* rect = o->Get<ScrollView>() ? Rect::Of(o) : nullptr)
        if (o->Get<Mask>() || !FillsScreen(PixelsOf(canvas, *rect))) return true;
    return false;
  }

  // Items in the same row, or on the same map, may overlap.
  static bool Neighbours(const SceneObject& a, const SceneObject& b) {
    return a.Parent() == b.Parent() || (a.name == b.name && a.Parent()->Parent() == b.Parent()->Parent());
  }

  // Finds another button that covers the centre of `element`, or a point halfway to one of its sides.
  const Control* ButtonAbove(const Component& element, const Box& box) const {
    const vec2 middle = (box.low + box.high) * 0.5f, quarterSize = (box.high - box.low) * 0.25f;
    for (const vec2 direction : {vec2(0), vec2(-1, 0), vec2(1, 0), vec2(0, -1), vec2(0, 1)}) {
      Component* below = TargetBelowFinger(middle + direction * quarterSize);
      const Control* found = below ? As<Control>(below) : nullptr;
      if (!found || found == &element || !Within(found->object, canvas.object)) continue;
      if (Within(found->object, element.object) || Within(element.object, found->object)) continue;
      if (&found->GetType() == &element.GetType() && Neighbours(*found->object, *element.object)) continue;
      if (!IsInWindowAbove(*found->object, *element.object)) return found;
    }
    return nullptr;
  }

  void CheckPressable(const Component& element, const PointerTarget& target) const {
    const Rect* rect = Rect::Of(element.object);
    if (!rect || !target.TakesPress() || LetsTouchesThrough(*element.object)) return;
    if (const Control* control = As<Control>(&element); control && !control->interactable) return;
    const Box box = PixelsOf(canvas, *rect);
    const vec2 middle = (box.low + box.high) * 0.5f;
    if (FillsScreen(box)) return;
    if (!InSafeArea(box)) {
      if (!Masked(*element.object)) AddFault(element, "can be touched outside the safe part of the screen");
      return;
    }
    const bool isButton = glm::any(glm::lessThan(box.high - box.low, Screen::SafeArea().size * 0.5f));
    if (isButton && !Scrolls(*element.object))
      if (const Control* covering = ButtonAbove(element, box))
        return AddFault(element, "lies under " + covering->object->Path());
    const SceneObject* top = BelowPointer(middle);
    if (top && !Within(top, element.object) && Within(top, canvas.object)) {
      const SceneObject& window = WindowOf(*top, *element.object);
      const Group* group = window.Get<Group>();
      if (group && group->alpha < minVisibleAlpha)
        return AddFault(element, "lies under " + window.Path() + ", which cannot be seen");
      const bool scrolledAway = Mask::Hide(*element.object, canvas.FromPixels(middle));
      if (isButton && !scrolledAway && !top->GetInParents<Control>() && !IsInWindowAbove(*top, *element.object))
        return AddFault(element, "lies under " + top->Path() + ", which blocks the pointer");
    }
    if (TargetBelowFinger(middle) != &element) return;  // covered by a window
    const float height = (box.high.y - box.low.y) / std::max(Screen::DotsPerInch(), 1.f) * 25.4f;  // millimetres
    if (height >= minTouchHeight) return;
    const float reach = minTouchHeight / 2 * Screen::DotsPerInch() / 25.4f - 1;  // pixels
    for (const float side : {-reach, reach}) {
      const Component* found = TargetBelowFinger(middle + vec2(0, side));
      if (found == &element) continue;
      return AddFault(element, fmt::format("is too small for a finger: {:.1f} mm high, then comes {}", height,
                                           found ? found->object->Path() : "nothing"));
    }
  }

  void CheckContrast(const Text& text, vec2 middle) const {
    constexpr float minContrast = 2;
    const auto isBehind = [&](const Surface& surface) {
      return glm::all(glm::lessThan(surface.box.low, middle)) && glm::all(glm::lessThan(middle, surface.box.high));
    };
    const auto nearest = std::find_if(surfaces.rbegin(), surfaces.rend(), isBehind);
    if (nearest == surfaces.rend() || nearest->fill.a < minOpaqueAlpha) return;
    if (Contrast(text.colour, nearest->fill) < minContrast)
      AddFault(text, "has nearly the same colour as what is behind it: " + text.Words());
  }

  void CheckWords(const Widget& widget) const {
    const Pressable* button = As<Pressable>(&widget);
    if (button && !LabelFits(*button)) AddFault(widget, "has no room for " + button->label);
    const Text* text = As<Text>(&widget);
    if (!text || text->Words().empty() || text->colour.value.a < minVisibleAlpha) return;
    if (text->ellipsis && !WordsFit(*text)) AddFault(widget, "has no room for " + text->Words());
    const Rect& rect = text->GetRect();
    const vec2 room = rect.Extent(), words = text->Preferred();
    const vec2 fraction(FractionBefore(text->alignX), FractionBefore(text->alignY));
    const vec2 low = rect.Low() + (room - words) * fraction;
    const Box box = PixelsOf(canvas, rect, low, low + words);
    if (const Rect* surface = SurfaceAround(*widget.object)) {
      const auto xInSurface = [&](vec2 position) {
        return surface->FromWorld(rect.ToWorld(vec3(position, 0))).x - surface->Low().x;
      };
      if (xInSurface(low) < -tolerance || xInSurface(low + words) > surface->Extent().x + tolerance)
        AddFault(widget, fmt::format("is wider than {}: {}", surface->object->name, text->Words()));
    }
    CheckContrast(*text, (box.low + box.high) * 0.5f);
    if (Masked(*widget.object)) return;
    if (!InSafeArea(box)) AddFault(widget, "leaves the safe part: " + text->Words());
    parts.push_back({Part::Kind::Words, &widget, box});
  }

  void CollectPart(const Widget& widget) const {
    const Image* image = As<Image>(&widget);
    const Slider* slider = As<Slider>(&widget);
    const Pressable* pressable = As<Pressable>(&widget);
    const bool button =
        pressable && !(pressable->label.empty() && pressable->icon.empty());  // otherwise it is just a surface
    const Colour fill = FillOf(widget);
    const float panelAlpha = image ? fill.a : 0;
    const bool cover = panelAlpha > minOpaqueAlpha || (slider && !slider->knob);
    const Box box = PixelsOf(canvas, widget.GetRect());
    if (fill.a > minVisibleAlpha || slider || (image && image->picture)) surfaces.push_back({box, fill});
    if (Masked(*widget.object) || FillsScreen(box)) return;
    if (panelAlpha > minVisibleAlpha && !InSafeArea(box)) AddFault(widget, "leaves the safe part of the screen");
    if (button || cover) parts.push_back({button ? Part::Kind::Button : Part::Kind::Cover, &widget, box});
  }

  void CheckPicture(const Image& image) const {
    // What is stretched even more is an effect without a shape of its own, such as a shadow.
    constexpr float visible = 1.1f, deliberate = 1.4f;
    if (!image.picture || image.keepShape || image.slice > 0) return;
    const vec2 drawn = image.picture->Size(), shown = image.GetRect().Extent(), scale = shown / drawn;
    const float stretched = std::max(scale.x / scale.y, scale.y / scale.x);
    if (stretched > visible && stretched < deliberate)
      AddFault(image, fmt::format("needs keepShape: it shows a picture of {} x {} as {:.0f} x {:.0f}", drawn.x, drawn.y,
                                  shown.x, shown.y));
  }

  // Checks that the first and the last entry can be scrolled into the safe area.
  void CheckList(const ScrollView& list) const {
    const Rect* content = Rect::Of(list.content.Get());
    const SceneObject* around = list.object->Parent();
    if (!content || (around && Masked(*around))) return;
    Box entries;
    for (const SceneObject* entry : content->object->Children())
      if (const Rect* rect = Rect::Of(entry); rect && entry->Active()) {
        const Box box = PixelsOf(canvas, *rect);
        entries.Add(box.low);
        entries.Add(box.high);
      }
    const Box view = PixelsOf(canvas, list.GetRect()), all = PixelsOf(canvas, *content);
    const ScreenArea safe = Screen::SafeArea();
    const vec2 hiddenAtLowEnd = safe.at - (view.low + entries.low - all.low);
    const vec2 hiddenAtHighEnd = view.high + entries.high - all.high - (safe.at + safe.size);
    const vec2 hidden = glm::max(hiddenAtLowEnd, hiddenAtHighEnd), longer = all.high - all.low - (view.high - view.low);
    if ((list.horizontal && longer.x > 0 && hidden.x > tolerance) ||
        (list.vertical && longer.y > 0 && hidden.y > tolerance))
      AddFault(list, "cuts off its first or last entry, even if the player scrolls there");
  }

  // Finds texts that overlap others or a button, or that are hidden.
  void CheckOverlaps() const {
    constexpr float visibleOverlap = 0.12f;
    for (size_t i = 0; i < parts.size(); ++i)
      for (size_t j = i + 1; j < parts.size(); ++j) {
        const Part &below = parts[i], &above = parts[j];
        const SceneObject &covered = *below.widget->object, &covering = *above.widget->object;
        const bool involvesText =
            below.kind == Part::Kind::Words || (above.kind == Part::Kind::Words && below.kind == Part::Kind::Button);
        if (!involvesText || Overlap(below.box, above.box) < visibleOverlap) continue;
        if (Within(&covering, &covered) || Within(&covered, &covering) || LetsTouchesThrough(covering) ||
            IsInWindowAbove(covering, covered))
          continue;
        AddFault(*below.widget, "is covered by " + covering.Path());
        break;
      }
  }

  bool operator()(const SceneObject& object) const {
    if (!object.Active()) return false;
    if (const Group* group = object.Get<Group>(); group && group->alpha < minVisibleAlpha) return false;
    if (const Canvas* inner = object.Get<Canvas>(); inner && inner != &canvas && inner->HasOwnOrder()) return false;
    for (const auto& component : object.Components()) {
      if (!component->Alive() || !component->Enabled()) continue;
      if (const Widget* widget = As<Widget>(component.get())) {
        CollectPart(*widget);
        CheckWords(*widget);
        if (const Image* image = As<Image>(component.get())) CheckPicture(*image);
        if (const ScrollView* list = As<ScrollView>(component.get())) CheckList(*list);
      }
      if (const PointerTarget* target = As<PointerTarget>(component.get())) CheckPressable(*component, *target);
    }
    return true;
  }
};

}  // namespace

std::vector<std::string> ScreenFaults() {
  std::vector<std::string> faults;
  for (const Canvas* canvas : Canvas::InOrder()) {
    if (canvas->Root().place == Canvas::Place::World) continue;
    std::vector<Part> parts;
    std::vector<Surface> surfaces;
    const Search search{*canvas, faults, parts, surfaces};
    canvas->object->Visit(search);
    search.CheckOverlaps();
  }
  return faults;
}

}  // namespace engine
