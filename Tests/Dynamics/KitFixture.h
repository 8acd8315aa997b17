#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "Runtime/Dynamics/Kit/Body.h"
#include "Runtime/Dynamics/Kit/CollisionMesh.h"
#include "Runtime/Dynamics/Kit/Scene.h"
#include "Runtime/Utilities/MemoryStream.h"
#include "Tests/Math/Near.h"

// Both return null for what cannot be cooked.
inline auto MakeTriangleMesh(const std::vector<Vector3f>& points, const std::vector<uint32_t>& triangles,
                             bool isMirrored = false) {
    MemoryStream stream;
    PhysicsKit::CollisionMesh::CookTriangles(points, triangles, isMirrored, stream);
    return PhysicsKit::CollisionMesh::Create(stream);
}
inline auto MakeHull(const std::vector<Vector3f>& points) {
    MemoryStream stream;
    PhysicsKit::CollisionMesh::CookHull(points, stream);
    return PhysicsKit::CollisionMesh::Create(stream);
}

// A scene with gravity and rough surfaces, without components around it.
class KitTest : public testing::Test {
 protected:
    KitTest() {
        scene.SetGravity({0, -9.81f, 0});
        scene.defaultSurface.dynamicFriction = scene.defaultSurface.staticFriction = 0.6f;
    }

    PhysicsKit::Actor& AddFixed(const PhysicsKit::Geometry& geometry, const PhysicsKit::Pose& pose = {}) {
        m_Actors.push_back(std::make_unique<PhysicsKit::Actor>(pose));
        return Enter(*m_Actors.back(), geometry);
    }
    PhysicsKit::Body& AddBody(const PhysicsKit::Geometry& geometry, const Vector3f& position,
                              float mass = 1) {
        auto body = std::make_unique<PhysicsKit::Body>(nullptr, scene.settings);
        PhysicsKit::Body& added = *body;
        m_Actors.push_back(std::move(body));
        Enter(added, geometry);
        added.UpdateMassFromShapes(0, mass);
        added.SetPose({position});
        return added;
    }
    // A floor whose surface is at y = 0.
    PhysicsKit::Actor& AddFloor() {
        return AddFixed(PhysicsKit::BoxGeometry{{50, 0.5f, 50}}, {{0, -0.5f, 0}});
    }
    void Simulate(float seconds) {
        for (int step = 0; step < seconds * 50 - 0.5f; ++step) scene.Simulate(0.02f);
    }

    PhysicsKit::Scene scene;

 private:
    PhysicsKit::Actor& Enter(PhysicsKit::Actor& actor, const PhysicsKit::Geometry& geometry) {
        PhysicsKit::ShapeDescription description;
        description.geometry = geometry;
        actor.AddShape(description);
        actor.EnterScene(scene);
        return actor;
    }

    std::vector<std::unique_ptr<PhysicsKit::Actor>> m_Actors;
};
