#include "Platform/PageText.h"

#include <gtest/gtest.h>

using namespace Platform;

TEST(PageTextTest, ExtractsVisibleTextFromAnyMarkup) {
    const std::pair<std::string, const char*> cases[] = {
        {"<!DOCTYPE html><title>T</title><P> one\n <b>tw</b>o </P>three<br/>four", "one two|three|four|"},
        {"a<SCRIPT>if (x</y) '<p>'</Script>b<!-- <p>c -->d", "abd|"},
        {"1 < 2 &amp; &#233;&#x20AC;&#x1F600; &unknown; &#0; &", "1 < 2 & é€😀 &unknown; &#0; &|"},
        {"</font></h1><font size=99999999999999999999>a<style>never closed", "a|"},
        {"a<b", "a|"},
        {EscapeHTML("<script>'&lt;\""), "<script>'&lt;\"|"},
    };
    for (const auto& [html, expected] : cases) {
        std::string text;
        for (const Paragraph& paragraph : ExtractPageText(html)) text += paragraph.text + "|";
        EXPECT_EQ(text, expected) << html;
    }
}
