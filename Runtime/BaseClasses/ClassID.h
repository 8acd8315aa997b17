#pragma once

#include <cstdint>

// The number under which a class is registered; data files name the classes of their objects by it.
using ClassID = int32_t;

// Identifies a live or loadable object. Always even: 0 is none, 2, 4, 6 ... are objects of data files, and
// -2, -4, -6 ... objects created at run time.
using InstanceID = int32_t;
