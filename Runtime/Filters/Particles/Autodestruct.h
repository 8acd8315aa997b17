#pragma once

#include <cstdint>

// Whether a component destroys its game object once it has nothing left to draw. Data files and scripts see
// only on or off.
enum class Autodestruct : int8_t {
    kOff,
    kArmed,      // nothing has been drawn yet
    kTriggered,  // something was drawn: destroy the object when nothing is left
};

// The delay of the destruction in seconds. It lies in the past, so the object goes at the first opportunity.
constexpr float kAutodestructDelay = -100;

template <class Context>
void TransferAutodestruct(Context& transfer, Autodestruct& state, const char* name) {
    bool isWanted = state != Autodestruct::kOff;
    transfer.Transfer(isWanted, name);
    if constexpr (Context::kIsReading) {
        if (!isWanted) state = Autodestruct::kOff;
        if (isWanted && state == Autodestruct::kOff) state = Autodestruct::kArmed;
    }
}
