#include "External/lumishade/Library/LumishadeScanner.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <string_view>
#include <vector>

#include "External/lumishade/Library/LumishadeErrors.h"
#include "External/lumishade/Library/LumishadeKeywords.h"
#include "Runtime/Utilities/Report.h"
#include "Runtime/Utilities/StringUtility.h"

using namespace Lumishade;

namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

bool IsNameStart(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == '#';
}

size_t CountDigits(std::string_view text) {
    const auto end = std::ranges::find_if_not(text, IsDigit);
    return static_cast<size_t>(end - text.begin());
}

// The Match functions return the length of the token at the start of the text, or 0.

size_t MatchName(std::string_view text) {
    if (text.empty() || !IsNameStart(text[0])) return 0;
    const auto end = std::ranges::find_if_not(text, [](char c) { return IsNameStart(c) || IsDigit(c); });
    return static_cast<size_t>(end - text.begin());
}

// Matches 1, -2, 3., 0.25 or -.5; there is no exponent.
size_t MatchNumber(std::string_view text) {
    const size_t sign = text.starts_with('-') ? 1 : 0;
    const size_t whole = CountDigits(text.substr(sign));
    const std::string_view rest = text.substr(sign + whole);
    const size_t fraction = rest.starts_with('.') ? CountDigits(rest.substr(1)) : 0;
    if (whole + fraction == 0) return 0;
    return sign + whole + (rest.starts_with('.') ? 1 + fraction : 0);
}

size_t MatchPropertyReference(std::string_view text) {
    if (!text.starts_with('[')) return 0;
    const size_t name = MatchName(text.substr(1));
    return name > 0 && text.substr(1 + name).starts_with(']') ? name + 2 : 0;
}

size_t MatchString(std::string_view text) {
    if (!text.starts_with('"')) return 0;
    const size_t end = text.find('"', 1);
    return end == text.npos ? 0 : end + 1;
}

// Matches a colour mask: the letters r, g, b, a and the digit 0.
size_t MatchColorMask(std::string_view text) {
    return std::min(text.find_first_not_of("0rgbaRGBA"), text.size());
}

int32_t GetColorMask(std::string_view letters) {
    const auto bit = [&](const char* letter, int32_t value) {
        return letters.find_first_of(letter) != letters.npos ? value : 0;
    };
    return bit("rR", 8) | bit("gG", 4) | bit("bB", 2) | bit("aA", 1);
}

constexpr std::string_view kLineDirective = "#line";

bool IsLineDirective(std::string_view text) {
    return text.starts_with('#') && MatchName(text) == kLineDirective.size() &&
           ToLowerCopy(std::string(text.substr(0, kLineDirective.size()))) == kLineDirective;
}

float ParseNumber(std::string_view text) {
    // Stays 0 if the value does not fit in a float.
    float number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed);
    return number;
}

// A source text and the current position in it.
class Scanner {
 public:
    Scanner(const char* text, ScannerMode mode) : m_Text(text), m_Mode(mode) {}

    Token Lex();
    int GetLine() const { return m_Line; }
    ScannerMode GetMode() const { return m_Mode; }

 private:
    std::string_view GetRest() const { return std::string_view(m_Text).substr(m_Position); }

    bool SkipBlanksAndComments();
    bool SkipBlockComment();
    void ObeyLineDirective();

    Token Take(TokenKind kind, size_t length);
    Token TakeKeyword(const Keyword& keyword);
    Token TakeCharacter();
    Token LexWordOfMode();

    std::string m_Text;
    size_t m_Position = 0;
    int m_Line = 1;
    ScannerMode m_Mode;
    // The mode to return to after a matrix.
    ScannerMode m_ModeAfterMatrix = ScannerMode::kGeneral;
};

// Returns false if the text ends inside a comment.
bool Scanner::SkipBlanksAndComments() {
    while (true) {
        const std::string_view rest = GetRest();
        if (rest.starts_with(' ') || rest.starts_with('\t')) {
            ++m_Position;
        } else if (rest.starts_with("\r\n") || rest.starts_with("\n\r")) {
            m_Position += 2;
            ++m_Line;
        } else if (rest.starts_with('\r') || rest.starts_with('\n')) {
            ++m_Position;
            ++m_Line;
        } else if (rest.starts_with("//")) {
            m_Position += std::min(rest.find_first_of("\r\n"), rest.size());
        } else if (rest.starts_with("/*")) {
            if (!SkipBlockComment()) return false;
        } else if (IsLineDirective(rest)) {
            ObeyLineDirective();
        } else {
            return true;
        }
    }
}

bool Scanner::SkipBlockComment() {
    m_Position += 2;
    for (; m_Position < m_Text.size(); ++m_Position) {
        if (GetRest().starts_with("*/")) {
            m_Position += 2;
            return true;
        }
        const char c = m_Text[m_Position];
        if (c == '\r' || (c == '\n' && m_Text[m_Position - 1] != '\r')) ++m_Line;
    }
    LumishadeSyntaxError("Block comment not closed (EOF in comment)");
    return false;
}

// The line number ends at the first character that is neither a digit nor a blank, which is consumed: the
// line after "#line 7" is line 7.
void Scanner::ObeyLineDirective() {
    constexpr int kMostDigits = 255;
    constexpr int64_t kLastLine = 999'999'999;
    m_Position += kLineDirective.size();
    int64_t line = 0;
    int digits = 0;
    while (m_Position < m_Text.size()) {
        const char c = m_Text[m_Position++];
        if (c == ' ' || c == '\t') continue;
        if (!IsDigit(c) || digits == kMostDigits) break;
        line = std::min(line * 10 + (c - '0'), kLastLine);
        ++digits;
    }
    m_Line = static_cast<int>(line);
}

Token Scanner::Take(TokenKind kind, size_t length) {
    Token token;
    token.kind = kind;
    token.text = m_Text.substr(m_Position, length);
    m_Position += length;
    return token;
}

Token Scanner::TakeKeyword(const Keyword& keyword) {
    Token token = Take(keyword.kind, keyword.text.size());
    token.value = keyword.value;
    if (keyword.nextMode == ScannerMode::kMatrix)
        m_ModeAfterMatrix = m_Mode == ScannerMode::kTexture ? ScannerMode::kTexture : ScannerMode::kGeneral;
    if (keyword.nextMode != ScannerMode::kUnchanged) m_Mode = keyword.nextMode;
    return token;
}

Token Scanner::TakeCharacter() {
    Token token = Take(TokenKind::kCharacter, 1);
    token.character = token.text[0];
    if (token.character == '}') {
        if (m_Mode == ScannerMode::kTexture || m_Mode == ScannerMode::kFog) m_Mode = ScannerMode::kGeneral;
        if (m_Mode == ScannerMode::kMatrixBlock) m_Mode = m_ModeAfterMatrix;
    } else if (token.character == '{' && m_Mode == ScannerMode::kMatrix) {
        m_Mode = ScannerMode::kMatrixBlock;
    }
    return token;
}

// After "zwrite" and "colormaterial" the scanner skips to the mode's next keyword, even inside another word,
// and echoes the skipped text to the console.
Token Scanner::LexWordOfMode() {
    for (; m_Position < m_Text.size(); ++m_Position) {
        if (const Keyword* keyword = FindKeyword(GetRest(), m_Mode)) return TakeKeyword(*keyword);
        std::putchar(m_Text[m_Position]);
    }
    return {};
}

Token Scanner::Lex() {
    if (m_Mode == ScannerMode::kDepthWrite || m_Mode == ScannerMode::kColorMaterial) return LexWordOfMode();
    if (!SkipBlanksAndComments() || m_Position == m_Text.size()) return {};

    // The longest match wins; among equally long ones the keyword.
    const std::string_view rest = GetRest();
    const Keyword* keyword = FindKeyword(rest, m_Mode);
    const size_t keywordLength = keyword ? keyword->text.size() : 0;
    const size_t maskLength = m_Mode == ScannerMode::kColorMask ? MatchColorMask(rest) : 0;
    const size_t nameLength = MatchName(rest);
    const size_t numberLength = MatchNumber(rest);

    if (keywordLength > 0 && keywordLength >= std::max(nameLength, numberLength))
        return TakeKeyword(*keyword);
    if (maskLength > 0 && maskLength >= std::max(nameLength, numberLength)) {
        Token token = Take(TokenKind::kColorMaskValue, maskLength);
        token.value = GetColorMask(token.text);
        m_Mode = ScannerMode::kGeneral;
        return token;
    }
    if (nameLength > 0) {
        Token token = Take(TokenKind::kName, nameLength);
        token.content = token.text;
        return token;
    }
    if (numberLength > 0) {
        Token token = Take(TokenKind::kNumber, numberLength);
        token.number = ParseNumber(token.text);
        return token;
    }
    if (const size_t length = MatchPropertyReference(rest)) {
        Token token = Take(TokenKind::kPropertyReference, length);
        token.content = token.text.substr(1, length - 2);
        if (m_Mode == ScannerMode::kMatrix) m_Mode = m_ModeAfterMatrix;
        return token;
    }
    if (const size_t length = MatchString(rest)) {
        Token token = Take(TokenKind::kString, length);
        token.content = token.text.substr(1, length - 2);
        return token;
    }
    return TakeCharacter();
}

// A stack whose last element is the current text.
std::vector<Scanner>& GetScanners() {
    static std::vector<Scanner> scanners;
    return scanners;
}

std::string& GetShaderNameText() {
    static std::string name;
    return name;
}

}  // namespace

Token LumishadeLex() {
    return GetScanners().empty() ? Token() : GetScanners().back().Lex();
}

void PushIncludeFile(const char* text, bool keepMode) {
    constexpr size_t kMostSavedTexts = 20;
    std::vector<Scanner>& scanners = GetScanners();
    if (scanners.size() > kMostSavedTexts) {
        PrintConsole("Unable to open new include file... Maximum include depth level is %d\n",
                     static_cast<int>(kMostSavedTexts));
        return;
    }
    const ScannerMode mode =
        keepMode && !scanners.empty() ? scanners.back().GetMode() : ScannerMode::kGeneral;
    scanners.emplace_back(text, mode);
}

void PopIncludeFile() {
    if (!GetScanners().empty()) GetScanners().pop_back();
}

int GetLumishadeLine() {
    return GetScanners().empty() ? 1 : GetScanners().back().GetLine();
}

const std::string& GetLumishadeShaderName() {
    return GetShaderNameText();
}

void SetLumishadeShaderName(const std::string& name) {
    GetShaderNameText() = name;
}

void LumishadeSyntaxError(const std::string& message) {
    ReportLumishadeError("Syntax error in " + GetShaderNameText() + ": " + message + " at line " +
                         std::to_string(GetLumishadeLine()));
}
