#pragma once

#include <cstdint>

// Grows whenever a value in any property sheet changes. Whoever remembers what it last sent to the device
// compares this too, since values that a state names may have changed without the state or the sheet being
// another.
extern uint32_t gPropertyRevision;
