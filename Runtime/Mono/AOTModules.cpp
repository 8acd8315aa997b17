#include "Runtime/Mono/AOTModules.h"

#include <mono/jit/jit.h>

void UseOnlyAOTModules(std::initializer_list<void*> modules) {
    mono_jit_set_aot_mode(MONO_AOT_MODE_FULL);
    for (void* module : modules) mono_aot_register_module(static_cast<void**>(module));
}
