#include <cstdio>
// The JPEG library's header needs the one above.
#include <jerror.h>
#include <jpeglib.h>

#include <csetjmp>

#include "Runtime/Images/PictureFiles.h"

namespace {

// More scans than any real image has; a small damaged file could otherwise keep the decoder busy for minutes.
constexpr int kMaxScans = 200;

struct Decoder {
    jpeg_decompress_struct jpeg = {};
    jpeg_error_mgr errors = {};
    jpeg_progress_mgr progress = {};
    std::jmp_buf onError;
    char message[JMSG_LENGTH_MAX] = {};
};

Decoder& GetDecoder(j_common_ptr jpeg) {
    return *static_cast<Decoder*>(jpeg->client_data);
}

[[noreturn]] void GiveUp(j_common_ptr jpeg) {
    Decoder& decoder = GetDecoder(jpeg);
    jpeg->err->format_message(jpeg, decoder.message);
    std::longjmp(decoder.onError, 1);
}

// Most warnings are common and harmless, but a truncated file is an error.
void JudgeWarning(j_common_ptr jpeg, int level) {
    if (level < 0 && jpeg->err->msg_code == JWRN_JPEG_EOF) GiveUp(jpeg);
}

void CountScans(j_common_ptr jpeg) {
    if (reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number <= kMaxScans) return;
    jpeg->err->msg_code = JERR_BAD_PROGRESSION;
    GiveUp(jpeg);
}

// Reading is split in two so that the library's longjmp never skips a destructor.
bool ReadHeader(Decoder& decoder, const void* data, size_t size) {
    if (setjmp(decoder.onError)) return false;
    jpeg_create_decompress(&decoder.jpeg);
    jpeg_mem_src(&decoder.jpeg, static_cast<const unsigned char*>(data), size);
    jpeg_read_header(&decoder.jpeg, TRUE);
    decoder.jpeg.out_color_space = JCS_RGB;
    jpeg_calc_output_dimensions(&decoder.jpeg);
    return true;
}

bool ReadRows(Decoder& decoder, const Image& image) {
    if (setjmp(decoder.onError)) return false;
    jpeg_start_decompress(&decoder.jpeg);
    while (decoder.jpeg.output_scanline < decoder.jpeg.output_height) {
        JSAMPROW row = image.GetRow(image.GetHeight() - 1 - decoder.jpeg.output_scanline);
        jpeg_read_scanlines(&decoder.jpeg, &row, 1);
    }
    return true;
}

}  // namespace

Image DecodeJPEG(const void* data, size_t size, std::string& error) {
    Decoder decoder;
    decoder.jpeg.err = jpeg_std_error(&decoder.errors);
    decoder.errors.error_exit = GiveUp;
    decoder.errors.emit_message = JudgeWarning;
    decoder.progress.progress_monitor = CountScans;
    decoder.jpeg.client_data = &decoder;

    Image image;
    if (ReadHeader(decoder, data, size)) {
        decoder.jpeg.progress = &decoder.progress;
        image = Image(decoder.jpeg.output_width, decoder.jpeg.output_height, kTextureFormatRGB24);
        if (image.IsEmpty())
            error = "it is too large";
        else if (!ReadRows(decoder, image))
            image = {};
    }
    if (decoder.message[0]) error = decoder.message;
    jpeg_destroy_decompress(&decoder.jpeg);
    return image;
}

Image DecodePicture(const void* data, size_t size, std::string& error) {
    const uint8_t* bytes = static_cast<const uint8_t*>(data);
    if (size >= 2 && bytes[0] == 0xFF && bytes[1] == 0xD8) return DecodeJPEG(data, size, error);
    return DecodePNG(data, size, error);
}
