#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// An interned shader property name, so that property sheets compare integers instead of strings. Indices are
// valid for one run of the program only: files store the string.
struct FastPropertyName {
    static constexpr const char* kTypeName = "FastPropertyName";

    int32_t index = -1;

    FastPropertyName() = default;
    explicit FastPropertyName(std::string_view name) { Init(name); }

    // Looks the name up, and registers it if it is new.
    void Init(std::string_view name);
    // Returns "<noninit>" for an invalid index.
    const std::string& GetName() const;
    bool IsInitialised() const { return index != -1; }

    friend bool operator==(FastPropertyName a, FastPropertyName b) = default;
    friend auto operator<=>(FastPropertyName a, FastPropertyName b) = default;

    template <class Context>
    void Transfer(Context& transfer) {
        std::string name = GetName();
        transfer.Transfer(name, "name");
        if constexpr (Context::kIsReading) Init(name);
    }
};

// Forgets every name; at engine shutdown only.
void CleanupPropertyNames();
