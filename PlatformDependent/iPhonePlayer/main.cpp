#include "PlatformDependent/iPhonePlayer/AppController.h"
#include "Runtime/Mono/AOTModules.h"
#include "Runtime/Utilities/Report.h"

int main() {
    RegisterAOTModules();
    PrintConsole("-> registered mono modules\n");
    AppController controller;
    return Platform::RunApplication(controller);
}
