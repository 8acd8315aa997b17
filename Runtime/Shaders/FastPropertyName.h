#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// The name of a shader property as a small number, so that property sheets compare integers and not texts.
// Numbers run from 0 in the order in which names first appear and hold for one run of the program: files
// store the text.
struct FastPropertyName {
    static constexpr const char* kTypeName = "FastPropertyName";

    int32_t index = -1;

    FastPropertyName() = default;
    explicit FastPropertyName(std::string_view name) { Init(name); }

    // Takes the name's number; a new name gets the next one.
    void Init(std::string_view name);
    // "<noninit>" where there is no such name.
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
