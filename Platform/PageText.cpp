#include "Platform/PageText.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdlib>
#include <span>

#include "Runtime/Utilities/StringUtility.h"

namespace Platform {

namespace {

constexpr std::string_view kWhitespace = " \t\r\n\f";
constexpr std::string_view kHiddenElements[] = {"script", "style", "title", "template"};
constexpr std::string_view kBlockElements[] = {"article", "blockquote", "br", "center", "dd", "div", "dt",
                                               "footer",  "h1",         "h2", "h3",     "h4", "h5",  "h6",
                                               "header",  "hr",         "li", "nav",    "ol", "p",   "pre",
                                               "section", "table",      "td", "th",     "tr", "ul"};

// In points, for <font size=1> to <font size=7>.
constexpr float kFontSizes[] = {10, 12, 14, 16, 19, 23, 28};
constexpr int kDefaultFontSize = 3;

constexpr std::pair<std::string_view, std::string_view> kEntities[] = {
    {"amp", "&"},  {"lt", "<"},  {"gt", ">"},    {"quot", "\""}, {"apos", "'"},   {"nbsp", "\u00A0"},
    {"copy", "©"}, {"reg", "®"}, {"ndash", "–"}, {"mdash", "—"}, {"hellip", "…"}, {"rsquo", "’"}};
constexpr std::pair<std::string_view, Color> kColors[] = {{"black", {0, 0, 0}},
                                                          {"red", {1, 0, 0}},
                                                          {"green", {0, 0.5f, 0}},
                                                          {"blue", {0, 0, 1}},
                                                          {"gray", {0.5f, 0.5f, 0.5f}}};

bool Contains(std::span<const std::string_view> names, std::string_view name) {
    return std::ranges::find(names, name) != names.end();
}

// Removes everything up to and including the next `end`, and returns what came before it.
std::string_view TakeUntil(std::string_view& text, std::string_view end) {
    const std::string_view taken = text.substr(0, text.find(end));
    text.remove_prefix(std::min(text.size(), taken.size() + end.size()));
    return taken;
}

std::string EncodeUTF8(uint32_t code) {
    if (code < 0x80) return {char(code)};
    const int continuationBytes = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    std::string bytes = {char(0xFF80 >> continuationBytes | code >> 6 * continuationBytes)};
    for (int i = continuationBytes - 1; i >= 0; --i) bytes += char(0x80 | (code >> 6 * i & 0x3F));
    return bytes;
}

// Takes what stands between "&" and ";". Returns an empty string for an unknown entity.
std::string DecodeEntity(std::string_view name) {
    constexpr uint32_t kLastCodePoint = 0x10FFFF;
    for (const auto& [known, text] : kEntities)
        if (known == name) return std::string(text);
    if (!name.starts_with('#')) return "";
    const bool isHex = name.starts_with("#x") || name.starts_with("#X");
    uint32_t code = 0;
    std::from_chars(name.data() + (isHex ? 2 : 1), name.data() + name.size(), code, isHex ? 16 : 10);
    return code != 0 && code <= kLastCodePoint ? EncodeUTF8(code) : "";
}

// Takes the attribute's name with its "=". Returns an empty string if the tag doesn't have it.
std::string FindAttribute(std::string_view tag, std::string_view name) {
    TakeUntil(tag, name);
    if (tag.starts_with('"') || tag.starts_with('\'')) tag.remove_prefix(1);
    return std::string(tag.substr(0, tag.find_first_of("\"' \t\r\n")));
}

float GetFontSize(long htmlSize) {
    return kFontSizes[std::clamp<long>(htmlSize, 1, std::size(kFontSizes)) - 1];
}

void ApplyFontTag(std::string_view tag, TextStyle& style) {
    const std::string size = FindAttribute(tag, "size=");
    if (!size.empty()) {
        const bool isRelative = size[0] == '+' || size[0] == '-';
        const long steps = std::clamp(std::strtol(size.c_str(), nullptr, 10), -9L, 9L);
        style.size = GetFontSize(steps + (isRelative ? kDefaultFontSize : 0));
    }
    const std::string color = FindAttribute(tag, "color=");
    for (const auto& [name, value] : kColors)
        if (name == color) style.color = value;
}

class PageParser {
 public:
    explicit PageParser(std::string_view html) : m_Rest(html) {}

    std::vector<Paragraph> Parse() {
        while (!m_Rest.empty()) {
            if (m_Rest.starts_with("<!--")) {
                TakeUntil(m_Rest, "-->");
            } else if (IsAtTag()) {
                HandleTag(ToLowerCopy(std::string(TakeUntil(m_Rest, ">").substr(1))));
            } else {
                AppendCharacter();
            }
        }
        return std::move(m_Paragraphs);
    }

 private:
    // A "<" that no name follows is text.
    bool IsAtTag() const {
        return m_Rest.size() > 1 && m_Rest[0] == '<' &&
               (std::isalpha(static_cast<unsigned char>(m_Rest[1])) || m_Rest[1] == '/' || m_Rest[1] == '!' ||
                m_Rest[1] == '?');
    }

    void HandleTag(std::string_view tag) {
        const bool isEndTag = tag.starts_with('/');
        if (isEndTag) tag.remove_prefix(1);
        const std::string_view name = tag.substr(0, tag.find_first_of(" \t\r\n/"));
        if (Contains(kHiddenElements, name) && !isEndTag) SkipToEndTag(name);
        if (Contains(kBlockElements, name)) m_IsInParagraph = false;

        const bool isHeading = name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6';
        if (!isHeading && name != "center" && name != "font") return;
        if (isEndTag) {
            if (m_Styles.size() > 1) m_Styles.pop_back();
            return;
        }
        TextStyle style = m_Styles.back();
        if (isHeading) style.size = GetFontSize('7' - name[1]);
        if (name == "center") style.centered = true;
        if (name == "font") ApplyFontTag(tag, style);
        m_Styles.push_back(style);
    }

    void SkipToEndTag(std::string_view name) {
        do {
            TakeUntil(m_Rest, "</");
        } while (!m_Rest.empty() && ToLowerCopy(std::string(m_Rest.substr(0, name.size()))) != name);
        TakeUntil(m_Rest, ">");
    }

    std::string TakeCharacter() {
        constexpr size_t kLongestEntity = 10;
        const size_t end = m_Rest[0] == '&' ? m_Rest.substr(0, kLongestEntity).find(';') : m_Rest.npos;
        const std::string entity = end != m_Rest.npos ? DecodeEntity(m_Rest.substr(1, end - 1)) : "";
        const std::string character = entity.empty() ? std::string(1, m_Rest[0]) : entity;
        m_Rest.remove_prefix(entity.empty() ? 1 : end + 1);
        return character;
    }

    void AppendCharacter() {
        const std::string character = TakeCharacter();
        if (kWhitespace.find(character) != kWhitespace.npos) {
            m_IsSpacePending = true;
            return;
        }
        if (!m_IsInParagraph) {
            m_Paragraphs.push_back({"", m_Styles.back()});
        } else if (m_IsSpacePending) {
            m_Paragraphs.back().text += ' ';
        }
        m_Paragraphs.back().text += character;
        m_IsInParagraph = true;
        m_IsSpacePending = false;
    }

    std::string_view m_Rest;
    std::vector<Paragraph> m_Paragraphs;
    std::vector<TextStyle> m_Styles{1};
    bool m_IsInParagraph = false;
    bool m_IsSpacePending = false;
};

}  // namespace

std::vector<Paragraph> ExtractPageText(std::string_view html) {
    return PageParser(html).Parse();
}

std::string EscapeHTML(std::string_view text) {
    std::string escaped;
    for (const char character : text) {
        const bool isMarkup = std::string_view("&<>\"'").find(character) != std::string_view::npos;
        escaped += isMarkup ? FormatString("&#%d;", character) : std::string(1, character);
    }
    return escaped;
}

}  // namespace Platform
