#include "Platform/Download.h"

#include <algorithm>

#include "Platform/MediaCodecs.h"

namespace Platform {

static constexpr int kMaxBodyBytes = 1 << 20;

static Download::Result Fetch(const std::string& url, const std::atomic<bool>& cancelled) {
    if (!url.starts_with("http://") && !url.starts_with("https://")) return {"", "Unsupported URL: " + url};

    av_log_set_level(AV_LOG_QUIET);
    AVDictionary* options = nullptr;
    // The list also applies to redirects, which must not reach local files.
    av_dict_set(&options, "protocol_whitelist", "http,https,tcp,tls", 0);
    av_dict_set_int(&options, "tls_verify", 1, 0);
    av_dict_set_int(&options, "rw_timeout", kNetworkTimeoutMicroseconds, 0);
    const AVIOInterruptCB interrupt = InterruptWhen(cancelled);
    AVIOContext* input = nullptr;
    int status = avio_open2(&input, url.c_str(), AVIO_FLAG_READ, &interrupt, &options);
    av_dict_free(&options);
    if (status < 0) return {"", DescribeMediaError(status)};

    std::string body(kMaxBodyBytes, '\0');
    body.resize(std::max(0, avio_read(input, reinterpret_cast<unsigned char*>(body.data()), kMaxBodyBytes)));
    status = input->error;
    avio_closep(&input);
    if (status < 0) return {"", DescribeMediaError(status)};
    return {std::move(body), ""};
}

Download::Download(const std::string& url)
    : m_Result(std::async(std::launch::async, Fetch, url, std::cref(m_Cancelled))) {}

std::optional<Download::Result> Download::TakeResult(bool wait) {
    if (!wait && m_Result.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return std::nullopt;
    return m_Result.get();
}

}  // namespace Platform
