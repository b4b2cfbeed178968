#include "game/shared/startup/QvWeb.h"

#include "engine/interface/Canvas.h"
#include "engine/platform/OpenAddress.h"
#include "engine/platform/Window.h"
#include "game/shared/core/MainThreadDispatcher.h"
#include "game/shared/device/DeviceInfo.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(QvWebPage)
REGISTER(QvWeb)
REGISTER(QvWebEmbeddable)
REGISTER(UpdateNotesWebView::Host)

void QvWebPage::NavigateTo(std::string url, bool autoVisible) {
  if (App::Paused()) return LogError("Refusing to navigate webview; application paused.");
  if (DeviceInfo::DetectedANRs() > 0) {
    LogWarning("Falling back to old API; device has had ANRs in this version.");
    OpenAddress(url);
    return;
  }
  if (!_webViewInst) InitializeWebview();
  constexpr std::string_view plain = "http://", secure = "https://";
  for (size_t at = url.find(plain); at != std::string::npos; at = url.find(plain))
    url.replace(at, plain.size(), secure);
  SetVisible(autoVisible);
  _webViewInst->Load(url);
}

std::function<void(const std::string&)> QvWebPage::ForwardTo(WebViewEvent QvWebPage::* event) {
  return [self = Ref<QvWebPage>(this), event](const std::string& message) {
    MainThreadDispatcher::Enqueue([=] {
      if (self && self->_webViewInst) (self.Get()->*event).Raise(*self->_webViewInst, message);
    });
  };
}

void QvWebPage::InitializeWebview() {
  if (_webViewInst) return LogError("Refusing to initialize new webview; one is already active.");
  if (App::Paused()) return Log("Refusing to initialize new webview; application in background.");
  _webViewInst = std::make_unique<WebView>(WebView::Callbacks{.script = ForwardTo(&QvWebPage::OnWebViewJsCallback),
                                                              .error = ForwardTo(&QvWebPage::OnWebViewErr),
                                                              .httpError = ForwardTo(&QvWebPage::OnWebViewHttpErr),
                                                              .loaded = ForwardTo(&QvWebPage::OnWebViewLoaded),
                                                              .started = ForwardTo(&QvWebPage::OnWebViewStarted),
                                                              .hooked = ForwardTo(&QvWebPage::OnWebViewHooked),
                                                              .cookies = ForwardTo(&QvWebPage::GetWebViewCookies)},
                                           showCloseButton);
  Place();
}

// Hides the ad banner while the page is visible. Afterwards, shows it again if it was visible before.
void QvWebPage::SetVisible(bool visible) {
  const bool wasVisible = _webViewInst && _webViewInst->Visible();
  if (GameAdManager* ads = GameAdManager::IfAvailable(); ads && visible != wasVisible) {
    if (visible) _bannerWasVisible = ads->bannerShouldBeVisible;
    if (visible || _bannerWasVisible) ads->HideBanner(visible);
  }
  if (_webViewInst) _webViewInst->SetVisible(visible);
}

void QvWebPage::UpdateMargins(int left, int right, int top, int bottom) {
  if (_webViewInst) _webViewInst->SetMargins({left, top, right, bottom});  // WebView has them in a different order
}

// A page in a separate window counts as closed when the player returns to the game.
void QvWebPage::OnFocus(bool focused) {
  if (WebView::apart && focused && _webViewInst && _webViewInst->Visible()) ClosePressed();
}

QvWeb& QvWeb::Page() {
  static Ref<QvWeb> page;
  if (page) return *page;
  page = (new SceneObject("QvWebView"))->Add<QvWeb>();
  page->object->KeepAcrossScenes();
  return *page;
}

void QvWeb::Place() {
  const int margin = DeviceInfo::IsDeviceTablet() ? 100 : 50;  // pixels
  UpdateMargins(margin, margin, margin, margin);
}

glm::ivec4 QvWebEmbeddable::GetAllowedBounds() const {
  const Canvas* canvas = object->GetInParents<Canvas>();
  if (!canvas) return glm::ivec4(0);
  const Rect& rect = static_cast<const Rect&>(*transform);
  const vec2 low = canvas->ToPixels(vec2(rect.ToWorld(vec3(rect.Low(), 0))));
  const vec2 high = canvas->ToPixels(vec2(rect.ToWorld(vec3(rect.Low() + rect.Extent(), 0))));
  const vec2 screen = Window::Size();
  return {int(low.x), int(screen.x - high.x), std::max(int(screen.y - high.y), 0), std::max(int(low.y), 0)};
}

void QvWebEmbeddable::Place() {
  const glm::ivec4 bounds = GetAllowedBounds();
  UpdateMargins(bounds[0], bounds[1], bounds[2], bounds[3]);
}

void QvWebEmbeddable::SetVisible(bool visible) {
  Place();
  QvWebPage::SetVisible(visible);
}

void QvWebEmbeddable::OnResize() {
  if (object->Active()) Run(PlaceAgain());
}

// Waits for the next frame, because the layout may still move the rectangle in this one.
Routine QvWebEmbeddable::PlaceAgain() {
  co_await NextFrame{};
  Place();
}

void UpdateNotesWebView::CaptureScreenState() { _lastScreen = Window::Size(); }

void UpdateNotesWebView::Host::OnUpdate() {
  if (_lastScreen == ivec2(Window::Size())) return;
  CaptureScreenState();
  OnScreenChanged(_webViewSessionId);
}
