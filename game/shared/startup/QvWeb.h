#pragma once
#include "engine/platform/WebView.h"
#include "game/Game.h"

// Shows web pages over the game, always with https. The ad banner is hidden meanwhile.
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
  virtual void Place() {}  // sets the margins of the view

 private:
  std::function<void(const std::string&)> ForwardTo(WebViewEvent QvWebPage::* event);
  std::unique_ptr<WebView> _webViewInst;
  bool _bannerWasVisible = false;
};

// The web page that fills the screen.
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

// A web page inside its own rectangle.
class QvWebEmbeddable : public QvWebPage {
 public:
  static constexpr bool isUI = true;
  glm::ivec4 GetAllowedBounds() const;  // pixels from the left, right, top and bottom of the screen
  void SetVisible(bool visible) override;
  void OnResize() override;
  MEMBERS(QvWebEmbeddable, QvWebPage)

 private:
  Routine PlaceAgain();
  void Place() override;
};

// Notifies screens with web pages when the screen is rotated or resized. No screen has a Host so far.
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
