#pragma once
#include "engine/platform/WebView.h"
#include "game/Game.h"

// Web pages over the game. They always come by the secure scheme, and while one is shown the banner of the
// advertisements is hidden.
class QvWebPage : public Component {
 public:
  using WebViewEvent = Event<WebView&, const std::string&>;  // on the main thread
  WebViewEvent OnWebViewLoaded, OnWebViewErr, OnWebViewHttpErr, OnWebViewStarted, OnWebViewHooked, OnWebViewJsCallback,
      GetWebViewCookies;
  bool showCloseButton = true;

  void NavigateTo(std::string url, bool autoVisible = true);
  void InitializeWebview();
  virtual void SetVisible(bool visible);
  void ClosePressed() { SetVisible(false); }
  void UpdateMargins(int left, int right, int top, int bottom);  // pixels
  const WebView* View() const { return _webViewInst.get(); }

  void OnFocus(bool focused) override;
  MEMBERS(QvWebPage, Component, showCloseButton, ClosePressed)

 protected:
  virtual void Place() {}  // sets the margins of a new view

 private:
  std::function<void(const std::string&)> Tell(WebViewEvent QvWebPage::* event);
  std::unique_ptr<WebView> _webViewInst;
  bool _bannerWasVisible = false;
};

// The one page that fills the screen.
class QvWeb : public QvWebPage {
 public:
  static QvWeb& Page();
  static void NavigateTo(const std::string& url, bool autoVisible = true) {
    Page().QvWebPage::NavigateTo(url, autoVisible);
  }
  MEMBERS(QvWeb, QvWebPage)

 protected:
  void Place() override;
};

// A page inside its own rectangle of a screen.
class QvWebEmbeddable : public QvWebPage {
 public:
  static constexpr bool flat = true;
  glm::ivec4 GetAllowedBounds() const;  // left, right, top and bottom distances from the edges of the screen, pixels
  void SetVisible(bool visible) override;
  void OnResize() override;
  MEMBERS(QvWebEmbeddable, QvWebPage)

 private:
  Routine PlaceAgain();
  void Place() override;
};

// Tells screens with web pages that the device was turned or its window changed. No screen has a Host so far.
class UpdateNotesWebView {
 public:
  static inline int _webViewSessionId = 0;
  static inline Action<int> OnScreenChanged;
  static void CaptureScreenState();

  class Host : public Component {
   public:
    void OnUpdate() override;
    MEMBERS(Host, Component)
  };

 private:
  static inline ivec2 _lastScreen{0};
};
