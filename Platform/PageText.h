#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Platform/Canvas.h"

namespace Platform {

struct TextStyle {
    float size = 14;  // points
    Color color;
    bool centered = false;
};

// UTF-8 text with single spaces between its words. The whole paragraph has the style of its first word.
struct Paragraph {
    std::string text;
    TextStyle style;
};

// Extracts the visible text of an HTML page. Block elements and <br> separate paragraphs; headings, <center>
// and <font> style them. Images, style sheets and scripts are ignored.
std::vector<Paragraph> ExtractPageText(std::string_view html);

// Makes the text safe to insert into HTML.
std::string EscapeHTML(std::string_view text);

}  // namespace Platform
