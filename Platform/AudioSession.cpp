#include "Platform/AudioSession.h"

namespace Platform {

AudioSession& MainAudioSession() {
    static AudioSession session;
    return session;
}

}  // namespace Platform
