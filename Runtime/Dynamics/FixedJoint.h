#pragma once

#include "Runtime/Dynamics/Joint.h"

namespace Orvel {

// Welds its body to the connected body.
class FixedJoint : public Joint {
    ENGINE_CLASS(FixedJoint, Joint, 138)
    ENGINE_FIELDS

    using Joint::Joint;

 protected:
    PhysicsKit::JointDescription Describe() const override;
};

}  // namespace Orvel
