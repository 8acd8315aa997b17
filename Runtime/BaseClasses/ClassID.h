#pragma once

#include <cstdint>

// The number under which a class is registered; data files name the classes of their objects by it.
using ClassID = int32_t;

// The number by which a live or loadable object is known: 0 none, 2, 4, 6 ... objects of data files,
// -2, -4, -6 ... objects made at run time. Always even.
using InstanceID = int32_t;
