#pragma once

// Included by the sources of Kit only.

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

struct btBroadphaseProxy;

namespace PhysicsKit {

// A bounding volume hierarchy that stays balanced in whatever order the boxes arrive. Bullet's own tree
// degenerates into a list when objects are created in a row, or at one position.
class BoundsTree {
 public:
    // The caller owns the leaves, the tree the nodes above them.
    struct Node {
        btDbvtVolume bounds;
        // Null for all but leaves.
        btBroadphaseProxy* proxy = nullptr;
        Node* parent = nullptr;
        Node* children[2] = {};
        int height = 0;
    };

    BoundsTree() = default;
    ~BoundsTree();
    BoundsTree(const BoundsTree&) = delete;
    BoundsTree& operator=(const BoundsTree&) = delete;

    void Insert(Node& leaf);
    void Remove(Node& leaf);

    // Calls visit(proxy) for each leaf whose bounds pass the test.
    template <class Test, class Visit>
    void Query(const Test& test, const Visit& visit) const {
        if (m_Root) Query(*m_Root, test, visit);
    }

 private:
    template <class Test, class Visit>
    static void Query(const Node& node, const Test& test, const Visit& visit) {
        if (!test(node.bounds)) return;
        if (node.proxy) {
            visit(*node.proxy);
            return;
        }
        Query(*node.children[0], test, visit);
        Query(*node.children[1], test, visit);
    }

    // The pointer through which the tree reaches the node.
    Node*& GetLink(const Node& node);
    void RefitUpwards(Node* node);

    Node* m_Root = nullptr;
};

}  // namespace PhysicsKit
