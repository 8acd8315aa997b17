#include "Runtime/Player/CaptureScreenshot.h"

#include <filesystem>
#include <utility>

#include "Platform/Folders.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Images/PictureFiles.h"
#include "Runtime/Utilities/PathUtility.h"
#include "Runtime/Utilities/Report.h"

static std::string s_RequestedFile;

void RequestScreenshot(const std::string& fileName) {
    s_RequestedFile = fileName;
}

// The name comes from a script: it must not lead out of the folder.
static bool IsInsideFolder(const std::string& fileName) {
    return *std::filesystem::path(JoinPath(".", fileName)).lexically_normal().begin() != "..";
}

void CaptureRequestedScreenshot() {
    if (s_RequestedFile.empty()) return;
    const std::string fileName = std::exchange(s_RequestedFile, "");

    const Rectf& rect = GetRenderManager().GetWindowRect();
    const Image picture(static_cast<int32_t>(rect.width), static_cast<int32_t>(rect.height),
                        kTextureFormatRGBA32);
    if (picture.IsEmpty() ||
        !gGfxDevice->ReadPixelsRGBA(static_cast<int32_t>(rect.x), static_cast<int32_t>(rect.y),
                                    picture.GetWidth(), picture.GetHeight(), picture.GetPixels())) {
        ReportError("Failed to capture screen shot");
        return;
    }
    if (!IsInsideFolder(fileName) || !WritePNGFile(picture.ConvertTo(kTextureFormatRGB24),
                                                   JoinPath(Platform::GetDocumentsPath(), fileName)))
        ReportError("Failed to store screen shot");
}
