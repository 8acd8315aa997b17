#pragma once

#include "Runtime/Dynamics/Joint.h"

namespace Orvel {

// Holds its body to the other one as if they were one piece.
class FixedJoint : public Joint {
    ENGINE_CLASS(FixedJoint, Joint, 138)
    ENGINE_FIELDS

    using Joint::Joint;

 protected:
    PhysicsKit::JointDescription Describe() const override;
};

}  // namespace Orvel
