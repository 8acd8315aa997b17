#pragma once

#include "Runtime/BaseClasses/TextAsset.h"

// The text of a GPU program. This device runs none, but data files may hold some.
class CGProgram : public TextAsset {
    ENGINE_CLASS(CGProgram, TextAsset, 109)

    using TextAsset::TextAsset;
};
