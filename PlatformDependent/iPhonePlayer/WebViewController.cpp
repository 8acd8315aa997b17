#include "PlatformDependent/iPhonePlayer/WebViewController.h"

#include "Platform/StatusBar.h"
#include "Runtime/Player/Player.h"

using Platform::MainStatusBar;

constexpr Platform::Rect kWebViewFrame = {0, 16, 320, 432};
constexpr Platform::Rect kCloseButtonFrame = {0, 448, 320, 32};

WebViewController::WebViewController() : m_webView(kWebViewFrame), m_closeButton(kCloseButtonFrame, "Close") {
    m_webView.onStartLoad = [this] { WebViewDidStartLoad(); };
    m_webView.onFinishLoad = [this] { WebViewDidFinishLoad(); };
    m_webView.onFailLoad = [this](const std::string& error) { WebViewDidFailLoadWithError(error); };
    m_closeButton.onTapped = [this] { Action(); };
}

void WebViewController::Load(const std::string& url) {
    m_webView.Show();
    m_closeButton.Show();
    MainStatusBar().Show();
    MainStatusBar().SetActivityIndicatorVisible(true);
    m_webView.LoadURL(url);
}

void WebViewController::Action() {
    m_webView.Hide();
    m_closeButton.Hide();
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
    m_webView.LoadHTML("<html><center><font size=+5 color='red'>An error occurred:<br>" +
                       Platform::EscapeHTML(error) + "</font></center></html>");
}
