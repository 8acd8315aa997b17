#pragma once

#include <cstdint>

// Incremented whenever a value in any property sheet changes. State caches compare it, because a property can
// change while the pass and the sheet stay the same.
extern uint32_t gPropertyRevision;
