#include "GameData/Builder/JsonReader.h"

#include <nlohmann/json.hpp>

#include "GameData/Builder/BuildInput.h"

namespace {

using Json = nlohmann::json;

// Counts lines while the parser consumes the characters.
struct LineCounter {
    int32_t line = 1;
    char lastCharacter = 0;

    // The parser has looked one character beyond a number.
    int32_t GetLineOfToken() const { return lastCharacter == '\n' ? line - 1 : line; }
};

class CountedCharacters {
 public:
    using iterator_category = std::input_iterator_tag;
    using value_type = char;
    using difference_type = std::ptrdiff_t;
    using pointer = const char*;
    using reference = const char&;

    CountedCharacters(const char* position, LineCounter& counter)
        : m_Position(position), m_Counter(&counter) {}

    reference operator*() const { return *m_Position; }
    CountedCharacters& operator++() {
        m_Counter->lastCharacter = *m_Position++;
        if (m_Counter->lastCharacter == '\n') ++m_Counter->line;
        return *this;
    }
    bool operator==(const CountedCharacters& other) const { return m_Position == other.m_Position; }

 private:
    const char* m_Position;
    LineCounter* m_Counter;
};

// Builds values from the parser's events.
class ValueMaker : public nlohmann::json_sax<Json> {
 public:
    ValueMaker(const std::string& fileName, const LineCounter& counter, BuildInput& input)
        : m_FileName(fileName), m_Counter(counter), m_Input(input) {}

    JsonValue& GetRoot() { return m_Root; }

    bool null() override { return Put({}); }
    bool boolean(bool value) override { return Put(JsonValue::Bool({}, value)); }
    bool number_integer(number_integer_t value) override { return Put(JsonValue::Integer({}, value)); }
    bool number_unsigned(number_unsigned_t value) override {
        if (value > static_cast<uint64_t>(std::numeric_limits<int64_t>::max()))
            return Put(JsonValue::Number({}, static_cast<double>(value)));
        return Put(JsonValue::Integer({}, static_cast<int64_t>(value)));
    }
    bool number_float(number_float_t value, const string_t&) override {
        return Put(JsonValue::Number({}, value));
    }
    bool string(string_t& value) override { return Put(JsonValue::String({}, value)); }
    bool binary(binary_t&) override { return false; }

    bool start_object(size_t) override { return Open(JsonValue::Object({})); }
    bool start_array(size_t) override { return Open(JsonValue::List({})); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(string_t& name) override {
        JsonValue& object = *m_Open.back();
        if (object.Take(name).place.file) m_Input.AddError(GetPlace(), "\"" + name + "\" appears twice");
        object.members.push_back({JsonValue::String(GetPlace(), name), {}});
        return true;
    }

    bool parse_error(size_t, const std::string& token, const Json::exception& exception) override {
        // "[...] parse error at line 3, column 5: syntax error while parsing value - ..."
        const std::string message = exception.what();
        const size_t start = message.find(": ");
        m_Input.AddError(GetPlace(), start != std::string::npos ? message.substr(start + 2)
                                                                : "unexpected \"" + token + "\"");
        return false;
    }

 private:
    JsonPlace GetPlace() const { return {&m_FileName, m_Counter.GetLineOfToken()}; }

    JsonValue& Place(JsonValue value) {
        value.place = GetPlace();
        if (m_Open.empty()) return m_Root = std::move(value);
        JsonValue& parent = *m_Open.back();
        if (parent.kind == JsonKind::kObject) return parent.members.back().value = std::move(value);
        return parent.elements.emplace_back(std::move(value));
    }
    bool Put(JsonValue value) {
        Place(std::move(value));
        return true;
    }
    bool Open(JsonValue value) {
        JsonValue& opened = Place(std::move(value));
        m_Open.push_back(&opened);
        return true;
    }
    bool Close() {
        m_Open.pop_back();
        return true;
    }

    const std::string& m_FileName;
    const LineCounter& m_Counter;
    BuildInput& m_Input;
    JsonValue m_Root;
    // The innermost is last. Only the last one grows, so the pointers stay valid.
    std::vector<JsonValue*> m_Open;
};

}  // namespace

std::optional<JsonValue> ParseJson(const std::string& text, const std::string& fileName, BuildInput& input) {
    LineCounter counter;
    ValueMaker maker(fileName, counter, input);
    const char* end = text.data() + text.size();
    const bool isWhole =
        Json::sax_parse(CountedCharacters(text.data(), counter), CountedCharacters(end, counter), &maker,
                        Json::input_format_t::json, true, true);
    if (!isWhole) return std::nullopt;
    return std::move(maker.GetRoot());
}
