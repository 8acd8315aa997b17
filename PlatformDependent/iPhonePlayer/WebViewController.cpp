#include "PlatformDependent/iPhonePlayer/WebViewController.h"

#include "Platform/StatusBar.h"
#include "Runtime/Player/Player.h"

using Platform::MainStatusBar;

constexpr Platform::Rect kWebViewFrame = {0, 16, 320, 432};
constexpr Platform::Rect kCloseButtonFrame = {0, 448, 320, 32};

WebViewController::WebViewController() : m_WebView(kWebViewFrame), m_CloseButton(kCloseButtonFrame, "Close") {
    m_WebView.onStartLoad = [this] { WebViewDidStartLoad(); };
    m_WebView.onFinishLoad = [this] { WebViewDidFinishLoad(); };
    m_WebView.onFailLoad = [this](const std::string& error) { WebViewDidFailLoadWithError(error); };
    m_CloseButton.onTapped = [this] { Action(); };
}

void WebViewController::Load(const std::string& url) {
    m_WebView.Show();
    m_CloseButton.Show();
    MainStatusBar().Show();
    MainStatusBar().SetActivityIndicatorVisible(true);
    m_WebView.LoadURL(url);
}

void WebViewController::Action() {
    m_WebView.Hide();
    m_CloseButton.Hide();
    MainStatusBar().Hide();
    MainStatusBar().SetActivityIndicatorVisible(false);
    PlayerSetPaused(false);
}

void WebViewController::WebViewDidStartLoad() {
    MainStatusBar().SetActivityIndicatorVisible(true);
}

void WebViewController::WebViewDidFinishLoad() {
    MainStatusBar().SetActivityIndicatorVisible(false);
}

void WebViewController::WebViewDidFailLoadWithError(const std::string& error) {
    MainStatusBar().SetActivityIndicatorVisible(false);
    // The description may quote the URL.
    m_WebView.LoadHTML("<html><center><font size=+5 color='red'>An error occurred:<br>" +
                       Platform::EscapeHTML(error) + "</font></center></html>");
}
