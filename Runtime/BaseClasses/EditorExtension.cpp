#include "Runtime/BaseClasses/EditorExtension.h"

IMPLEMENT_ENGINE_CLASS(EditorExtension)
