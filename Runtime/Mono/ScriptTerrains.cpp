#include "Runtime/Mono/ScriptTerrains.h"

#include "Runtime/Mono/ScriptInvocation.h"
#include "Runtime/Mono/WellKnownScriptClasses.h"

void CullScriptTerrains() {
    // There is none while the script runtime does not run.
    if (MonoMethod* cull = GetWellKnownScriptClasses().cullAllTerrains)
        InvokeStaticScriptMethod(cull, nullptr);
}
