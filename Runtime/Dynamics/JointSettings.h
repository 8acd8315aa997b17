#pragma once

#include <cstdint>

#include "Runtime/Math/FloatConversion.h"
#include "Runtime/Serialize/TransferMetaFlags.h"

// The settings of joints as scripts and data files have them. Angles are in degrees. The records are copied
// to and from scripts as they are, so their fields are in the order of the C# structs.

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
        // Stored as an integer.
        int32_t isFree = freeSpin;
        transfer.Transfer(isFree, "freeSpin", kMetaSwitch);
        freeSpin = isFree != 0;
    }

    float targetVelocity = 0;
    float force = 0;
    // If set, the motor accelerates but never brakes.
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

// The limit is an angle or a distance. It is hard if the spring is 0.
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

// A bit set.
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

    JointDriveMode mode = kDriveNone;
    float positionSpring = 0;
    float positionDamper = 0;
    float maximumForce = 0;
};
