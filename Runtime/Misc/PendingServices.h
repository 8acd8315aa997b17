#pragma once

// What start-up, the frame and level loading call in subsystems that are still to come, under the names that
// they will have. A subsystem that arrives brings the real declaration and takes its own away here. `./test`
// counts those left.
#define PENDING_SERVICE(name) static_cast<void>(name)
