#include "Runtime/Shaders/CGProgram.h"

IMPLEMENT_ENGINE_CLASS(CGProgram)
