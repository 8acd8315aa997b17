#pragma once

// Marks a place in start-up, the frame or level loading that calls a subsystem still to come, under the name
// that the call will have. `./test` counts the marks.
#define PENDING_SERVICE(name) static_cast<void>(name)
