#pragma once

namespace PhysicsKit {

// By these lengths, in metres, contacts tell what touches. Only kContactReach may be changed alone: it
// decides how early a contact is known. The others decide together which contact it is.

// Solids that are less far apart touch. The direction of a much shorter way would be lost in rounding.
constexpr float kTouching = 0.0005f;
// Contacts that are less far apart are one.
constexpr float kSamePlace = 0.001f;
// Faces that differ less in height are one surface: a higher kerb stops a crate. The same length
// decides which triangles go on at a seam, and where a slope begins.
constexpr float kFlushTolerance = 0.002f;
// Within it, the solver knows of solids that may touch within the step.
constexpr float kContactReach = 0.02f;
// What rests on a solid overlaps it by less.
constexpr float kResting = 0.02f;

static_assert(kTouching < kSamePlace && kSamePlace < kFlushTolerance && kFlushTolerance < kContactReach &&
              kContactReach <= kResting);

}  // namespace PhysicsKit
