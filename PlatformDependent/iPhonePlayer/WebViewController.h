#pragma once

#include <string>

#include "Platform/Button.h"
#include "Platform/WebView.h"

// An in-application browser for native code: a web view above a Close button, filling the portrait screen.
class WebViewController {
 public:
    WebViewController();

    // Shows the browser and starts loading. Pausing the player is up to the caller.
    void Load(const std::string& url);
    // The Close button's action: hides the browser and resumes the player.
    void Action();

    const Platform::WebView& GetWebView() const { return m_WebView; }

 private:
    void WebViewDidStartLoad();
    void WebViewDidFinishLoad();
    void WebViewDidFailLoadWithError(const std::string& error);

    Platform::WebView m_WebView;
    Platform::Button m_CloseButton;
};
