#include "Runtime/Dynamics/Kit/Contacts/BoundsTree.h"

#include <algorithm>
#include <utility>

#include "Runtime/Utilities/Assert.h"

namespace PhysicsKit {

using Node = BoundsTree::Node;

static float GetHalfArea(const btDbvtVolume& bounds) {
    const btVector3 size = bounds.Lengths();
    return size.x() * size.y() + size.y() * size.z() + size.z() * size.x();
}

// The surface area that the tree gains at this node if the leaf goes below it.
static float GetInsertionCost(const Node& node, const Node& leaf) {
    btDbvtVolume merged;
    Merge(node.bounds, leaf.bounds, merged);
    return GetHalfArea(merged) - (node.proxy ? 0 : GetHalfArea(node.bounds));
}

static void Refit(Node& node) {
    Merge(node.children[0]->bounds, node.children[1]->bounds, node.bounds);
    node.height = 1 + std::max(node.children[0]->height, node.children[1]->height);
}

static int GetTallerSide(const Node& node) {
    return node.children[1]->height > node.children[0]->height ? 1 : 0;
}

// Children have no order, so it is enough to swap the shorter child with the tallest grandchild.
static void Balance(Node& node) {
    const int side = GetTallerSide(node);
    Node& taller = *node.children[side];
    Node*& shorter = node.children[1 - side];
    if (taller.height - shorter->height < 2) return;
    Node*& grandchild = taller.children[GetTallerSide(taller)];
    std::swap(shorter->parent, grandchild->parent);
    std::swap(shorter, grandchild);
    Refit(taller);
}

BoundsTree::~BoundsTree() {
    ORVEL_ASSERT(!m_Root);
}

Node*& BoundsTree::GetLink(const Node& node) {
    if (!node.parent) return m_Root;
    return node.parent->children[node.parent->children[0] == &node ? 0 : 1];
}

void BoundsTree::RefitUpwards(Node* node) {
    for (; node; node = node->parent) {
        Balance(*node);
        Refit(*node);
    }
}

void BoundsTree::Insert(Node& leaf) {
    ORVEL_ASSERT(leaf.proxy && !leaf.parent && m_Root != &leaf);
    if (!m_Root) {
        m_Root = &leaf;
        return;
    }
    Node* sibling = m_Root;
    while (!sibling->proxy) {
        const auto [first, second] = sibling->children;
        sibling = GetInsertionCost(*first, leaf) <= GetInsertionCost(*second, leaf) ? first : second;
    }
    Node* parent = new Node{leaf.bounds, nullptr, sibling->parent, {sibling, &leaf}};
    GetLink(*sibling) = parent;
    sibling->parent = leaf.parent = parent;
    RefitUpwards(parent);
}

void BoundsTree::Remove(Node& leaf) {
    ORVEL_ASSERT(GetLink(leaf) == &leaf);
    Node* parent = std::exchange(leaf.parent, nullptr);
    if (!parent) {
        m_Root = nullptr;
        return;
    }
    Node* sibling = parent->children[parent->children[0] == &leaf ? 1 : 0];
    GetLink(*parent) = sibling;
    sibling->parent = parent->parent;
    delete parent;
    RefitUpwards(sibling->parent);
}

}  // namespace PhysicsKit
