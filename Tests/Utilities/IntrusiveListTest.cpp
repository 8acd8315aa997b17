#include "Runtime/Utilities/IntrusiveList.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace {

struct Member {
    explicit Member(char name) : name(name) {}
    char name;
    IntrusiveListNode<Member> node{this};
};

std::string Names(IntrusiveList<Member>& list) {
    std::string names;
    for (Member& member : list) names += member.name;
    return names;
}

}  // namespace

TEST(IntrusiveList, NodesMoveBetweenListsAndLeaveThem) {
    IntrusiveList<Member> first, second;
    Member a('a'), b('b');
    auto c = std::make_unique<Member>('c');
    first.Append(a.node);
    first.Append(b.node);
    first.Append(c->node);
    EXPECT_EQ(Names(first), "abc");

    second.Append(b.node);
    IntrusiveList<Member>::InsertBefore(second.First(), a.node);
    EXPECT_EQ(Names(first), "c");
    EXPECT_EQ(Names(second), "ab");

    c.reset();
    EXPECT_TRUE(first.IsEmpty());

    a.node.Unlink();
    a.node.Unlink();
    EXPECT_EQ(Names(second), "b");
    second.Clear();
    EXPECT_FALSE(b.node.IsLinked());
    EXPECT_TRUE(second.IsEmpty());
}

TEST(IntrusiveList, TheCurrentNodeMayLeaveDuringALoop) {
    IntrusiveList<Member> list;
    Member a('a'), b('b'), c('c');
    for (Member* member : {&a, &b, &c}) list.Append(member->node);
    std::string visited;
    for (Member& member : list) {
        visited += member.name;
        member.node.Unlink();
    }
    EXPECT_EQ(visited, "abc");
    EXPECT_TRUE(list.IsEmpty());
}
