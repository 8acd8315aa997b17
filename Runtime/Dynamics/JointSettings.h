#pragma once

#include <cstdint>

#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/TransferMetaFlags.h"

// What scripts and data files say about joints. Angles are in degrees. Scripts copy the records whole, so the
// order of the fields is that of the script API.

struct JointSpring {
    static constexpr const char* kTypeName = "JointSpring";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(spring, "spring", kMetaSetting);
        transfer.Transfer(damper, "damper", kMetaSetting);
        transfer.Transfer(targetPosition, "targetPosition", kMetaSetting);
    }

    float spring = 0;
    float damper = 0;
    float targetPosition = 0;
};

struct JointMotor {
    static constexpr const char* kTypeName = "JointMotor";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(targetVelocity, "targetVelocity", kMetaSetting);
        transfer.Transfer(force, "force");
        // Stored as a whole number.
        int32_t isFree = freeSpin;
        transfer.Transfer(isFree, "freeSpin", kMetaSwitch);
        freeSpin = isFree != 0;
    }

    float targetVelocity = 0;
    float force = 0;
    // The motor drives, but does not brake.
    bool freeSpin = false;
};

struct JointLimits {
    static constexpr const char* kTypeName = "JointLimits";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(min, "min", kMetaSetting);
        transfer.Transfer(max, "max", kMetaSetting);
        transfer.Transfer(minBounce, "minBounce", kMetaSetting);
        transfer.Transfer(maxBounce, "maxBounce", kMetaSetting);
    }

    float min = 0;
    float minBounce = 0;
    float minHardness = 0;
    float max = 0;
    float maxBounce = 0;
    float maxHardness = 0;
};

// Without a spring the limit is hard. It is a distance where it limits one.
struct SoftJointLimit {
    static constexpr const char* kTypeName = "SoftJointLimit";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(limit, "limit", kMetaSetting);
        transfer.Transfer(bouncyness, "bouncyness", kMetaSetting);
        transfer.Transfer(spring, "spring", kMetaSetting);
        transfer.Transfer(damper, "damper", kMetaSetting);
    }

    float limit = 0;
    float bouncyness = 0;
    float spring = 0;
    float damper = 0;
};

enum JointDriveMode : int32_t { kDriveNone = 0, kDrivePosition = 1, kDriveVelocity = 2 };

struct JointDrive {
    static constexpr const char* kTypeName = "JointDrive";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(mode, "mode", kMetaSetting);
        transfer.Transfer(positionSpring, "positionSpring", kMetaSetting);
        transfer.Transfer(positionDamper, "positionDamper", kMetaSetting);
        transfer.Transfer(maximumForce, "maximumForce", kMetaSetting);
    }

    // JointDriveMode bits.
    int32_t mode = kDriveNone;
    float positionSpring = 0;
    float positionDamper = 0;
    float maximumForce = 0;
};
