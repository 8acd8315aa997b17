#include "Runtime/Audio/SourcePool.h"

#include <AL/al.h>

#include <vector>

static std::vector<ALuint> s_FreeSources;
static std::vector<ALuint> s_ReleasedSources;

uint32_t AcquireALSource() {
    ALuint source = 0;
    if (s_FreeSources.empty()) {
        alGenSources(1, &source);
    } else {
        source = s_FreeSources.back();
        s_FreeSources.pop_back();
    }
    return source;
}

void ReleaseALSource(uint32_t source) {
    alSourceStop(source);
    alSourceRewind(source);
    // The source must not hold a buffer that its clip may delete, nor pass state on to its next user.
    alSourcei(source, AL_BUFFER, 0);
    alSourcei(source, AL_LOOPING, AL_FALSE);
    alSource3f(source, AL_VELOCITY, 0, 0, 0);
    s_ReleasedSources.push_back(source);
}

void RecycleReleasedALSources() {
    s_FreeSources.insert(s_FreeSources.end(), s_ReleasedSources.begin(), s_ReleasedSources.end());
    s_ReleasedSources.clear();
}

void DeletePooledALSources() {
    RecycleReleasedALSources();
    alDeleteSources(static_cast<ALsizei>(s_FreeSources.size()), s_FreeSources.data());
    s_FreeSources.clear();
}
