#pragma once

#include <compare>
#include <cstdint>

// Identifies an asset on all peers.
struct AssetGUID {
    static constexpr const char* kTypeName = "GUID";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(data[0], "data[0]");
        transfer.Transfer(data[1], "data[1]");
        transfer.Transfer(data[2], "data[2]");
        transfer.Transfer(data[3], "data[3]");
    }

    uint32_t data[4] = {};

    friend auto operator<=>(const AssetGUID&, const AssetGUID&) = default;
};
