#pragma once

#include <cstdint>

// Whether a component destroys its game object when it has nothing to show any more. Data files and scripts
// know only whether that is wanted.
enum class Autodestruct : int8_t {
    kOff,
    kArmed,      // there was nothing to show yet
    kTriggered,  // there was: the object goes when there is nothing left
};

template <class Context>
void TransferAutodestruct(Context& transfer, Autodestruct& state, const char* name) {
    bool isWanted = state != Autodestruct::kOff;
    transfer.Transfer(isWanted, name);
    if constexpr (Context::kIsReading) {
        if (!isWanted) state = Autodestruct::kOff;
        if (isWanted && state == Autodestruct::kOff) state = Autodestruct::kArmed;
    }
}
