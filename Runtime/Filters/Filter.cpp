#include "Runtime/Filters/Filter.h"

IMPLEMENT_ENGINE_CLASS(Filter)
