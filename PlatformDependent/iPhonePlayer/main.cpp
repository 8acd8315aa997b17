#include <malloc.h>

#include "PlatformDependent/iPhonePlayer/AppController.h"
#include "Runtime/Mono/AOTModules.h"
#include "Runtime/Utilities/Report.h"

// Frames free and allocate the same large blocks again and again, the graphics driver most of all. Giving
// them back to the system each time would cost more than many a frame's work.
static void KeepFreedMemory() {
    constexpr int kMegabyte = 1 << 20;
    mallopt(M_MMAP_THRESHOLD, 32 * kMegabyte);
    mallopt(M_TRIM_THRESHOLD, 128 * kMegabyte);
    mallopt(M_TOP_PAD, 4 * kMegabyte);
}

int main() {
    KeepFreedMemory();
    // Static initialisers have registered the classes by now.
    PrintConsole("-> registered orvel classes\n");
    RegisterAOTModules();
    PrintConsole("-> registered mono modules\n");
    AppController controller;
    return Platform::RunApplication(controller);
}
