#include <png.h>

#include "Runtime/Images/PictureFiles.h"
#include "Runtime/Utilities/File.h"

namespace {

// A negative stride flips the image vertically while it is read or written.
int32_t GetUpwardStride(const ImageView& image) {
    return -image.rowBytes;
}

// The image in a format that the PNG library takes.
struct PNGSource {
    explicit PNGSource(const ImageView& image) : view(image) {
        header.version = PNG_IMAGE_VERSION;
        header.width = image.width;
        header.height = image.height;
        switch (image.format) {
            case kTextureFormatRGB24:
                header.format = PNG_FORMAT_RGB;
                break;
            case kTextureFormatBGR24:
                header.format = PNG_FORMAT_BGR;
                break;
            case kTextureFormatRGBA32:
                header.format = PNG_FORMAT_RGBA;
                break;
            case kTextureFormatARGB32:
                header.format = PNG_FORMAT_ARGB;
                break;
            default:
                converted = Image(image.width, image.height, kTextureFormatRGBA32);
                ConvertImage(image, converted);
                view = converted;
                header.format = PNG_FORMAT_RGBA;
        }
    }
    ~PNGSource() { png_image_free(&header); }

    Image converted;
    ImageView view;
    png_image header = {};
};

bool CanEncode(const ImageView& image) {
    return image.pixels && !IsCompressedTextureFormat(image.format);
}

}  // namespace

bool WritePNGFile(const ImageView& image, const std::string& path) {
    if (!CanEncode(image)) return false;
    std::FILE* file = OpenFileWithMode(path, FileMode::kWrite);
    if (!file) return false;
    PNGSource source(image);
    const bool isWritten = png_image_write_to_stdio(&source.header, file, 0, source.view.pixels,
                                                    GetUpwardStride(source.view), nullptr);
    return (std::fclose(file) == 0) && isWritten;
}

std::vector<uint8_t> EncodePNG(const ImageView& image) {
    if (!CanEncode(image)) return {};
    PNGSource source(image);
    const int32_t stride = GetUpwardStride(source.view);
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(source.header);
    std::vector<uint8_t> encoded(size);
    if (!png_image_write_to_memory(&source.header, encoded.data(), &size, 0, source.view.pixels, stride,
                                   nullptr))
        return {};
    encoded.resize(size);
    return encoded;
}

Image DecodePNG(const void* data, size_t size, std::string& error) {
    png_image header = {};
    header.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&header, data, size)) {
        error = header.message;
        return {};
    }
    const bool hasAlpha = header.format & PNG_FORMAT_FLAG_ALPHA;
    header.format = hasAlpha ? PNG_FORMAT_ARGB : PNG_FORMAT_RGB;
    // Otherwise the library takes files with 16 bits a channel for linear light, unless they say more.
    header.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    Image image(header.width, header.height, hasAlpha ? kTextureFormatARGB32 : kTextureFormatRGB24);
    if (image.IsEmpty()) {
        error = "it is too large: " + std::to_string(header.width) + " x " + std::to_string(header.height);
        png_image_free(&header);
        return {};
    }
    // No background colour is given, so transparency is kept. The library frees its part of the header
    // itself.
    if (!png_image_finish_read(&header, nullptr, image.GetPixels(), GetUpwardStride(image), nullptr)) {
        error = header.message;
        return {};
    }
    return image;
}
