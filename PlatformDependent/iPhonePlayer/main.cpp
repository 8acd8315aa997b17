#include "PlatformDependent/iPhonePlayer/AppController.h"
#include "Runtime/Mono/AOTModules.h"
#include "Runtime/Utilities/Report.h"

int main() {
    // Static initialisers have registered the classes by now.
    PrintConsole("-> registered orvel classes\n");
    RegisterAOTModules();
    PrintConsole("-> registered mono modules\n");
    AppController controller;
    return Platform::RunApplication(controller);
}
