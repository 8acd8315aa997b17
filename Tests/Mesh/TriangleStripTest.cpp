#include "Runtime/Mesh/TriangleStrip.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#include "Runtime/Math/Random.h"
#include "Runtime/Mesh/RadixSorter.h"
#include "Runtime/Mesh/TriangleStripper.h"

namespace {

using Indices = std::vector<uint32_t>;

// The non-degenerate triangles, each rotated to start at its lowest index, so that only the winding matters.
std::vector<std::array<uint32_t, 3>> Drawn(const Indices& list) {
    std::vector<std::array<uint32_t, 3>> triangles;
    for (size_t i = 0; i + 2 < list.size(); i += 3) {
        std::array triangle{list[i], list[i + 1], list[i + 2]};
        if (triangle[0] == triangle[1] || triangle[1] == triangle[2] || triangle[0] == triangle[2]) continue;
        std::rotate(triangle.begin(), std::min_element(triangle.begin(), triangle.end()), triangle.end());
        triangles.push_back(triangle);
    }
    std::sort(triangles.begin(), triangles.end());
    return triangles;
}

Indices Unfold(const Indices& strip) {
    const std::vector<uint16_t> narrow(strip.begin(), strip.end());
    Indices list;
    AppendStripAsTriangles(narrow.data(), narrow.size(), list);
    return list;
}

// A sheet of squares with a part of its triangles torn out, in any order.
Indices MakeTornSheet(uint32_t size, uint32_t percentLeft, Rand& rand) {
    std::vector<std::array<uint32_t, 3>> triangles;
    for (uint32_t y = 0; y < size; ++y) {
        for (uint32_t x = 0; x < size; ++x) {
            const uint32_t corner = y * (size + 1) + x, above = corner + size + 1;
            if (rand.Get() % 100 < percentLeft) triangles.push_back({corner, above, corner + 1});
            if (rand.Get() % 100 < percentLeft) triangles.push_back({corner + 1, above, above + 1});
        }
    }
    Indices list;
    for (size_t left = triangles.size(); left > 0; --left) {
        auto& chosen = triangles[rand.Get() % left];
        std::rotate(chosen.begin(), chosen.begin() + rand.Get() % 3, chosen.end());
        list.insert(list.end(), chosen.begin(), chosen.end());
        std::swap(chosen, triangles[left - 1]);
    }
    return list;
}

}  // namespace

TEST(TriangleStrip, ConvertsToAListWithoutDegenerateTriangles) {
    const struct {
        Indices strip, list;
    } cases[] = {
        {{0, 1, 2, 2, 3, 4}, {0, 1, 2, 3, 2, 4}},
        {{0, 1, 2, 3}, {0, 1, 2, 2, 1, 3}},
        {{0, 1}, {}},
        {{}, {}},
        {{7, 8, 7, 9}, {7, 8, 9}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Unfold(c.strip), c.list);
        EXPECT_EQ(CountStripTriangles(c.strip.data(), c.strip.size()), c.list.size() / 3);
    }
}

TEST(TriangleStrip, StripifiesListsAsExpected) {
    const struct {
        const char* what;
        Indices list, strip;
    } cases[] = {
        {"common edge", {0, 1, 2, 2, 1, 3}, {3, 2, 1, 0}},
        {"apart", {0, 1, 2, 3, 4, 5}, {2, 0, 1, 1, 5, 5, 5, 3, 4}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        Indices strip;
        ASSERT_TRUE(Stripify(c.list.data(), c.list.size(), strip));
        EXPECT_EQ(strip, c.strip);
    }

    Indices untouched{1, 2};
    const Indices threeAtAnEdge{0, 1, 2, 1, 0, 3, 0, 1, 4};
    EXPECT_FALSE(Stripify(threeAtAnEdge.data(), threeAtAnEdge.size(), untouched));
    EXPECT_FALSE(Stripify(nullptr, 0, untouched));
    EXPECT_EQ(untouched, (Indices{1, 2}));
}

TEST(TriangleStrip, DrawsTheSameTrianglesFacingTheSameWay) {
    const Indices lists[] = {
        {0, 1, 1, 2, 3, 4, 4, 3, 5},           // one triangle is a line
        {0, 1, 2, 1, 2, 3, 3, 2, 4},           // neighbours that face different ways
        {0, 1, 2, 2, 1, 0},                    // both sides of one triangle
        {0, 1, 2, 0, 2, 3, 0, 3, 1, 1, 3, 2},  // a closed solid
    };
    for (const Indices& list : lists) {
        Indices strip;
        ASSERT_TRUE(Stripify(list.data(), list.size(), strip));
        EXPECT_EQ(Drawn(Unfold(strip)), Drawn(list));
    }

    Rand rand;
    for (int i = 0; i < 300; ++i) {
        const Indices list = MakeTornSheet(1 + i % 20, 20 + i % 81, rand);
        if (list.empty()) continue;
        Indices strip;
        ASSERT_TRUE(Stripify(list.data(), list.size(), strip));
        ASSERT_EQ(Drawn(Unfold(strip)), Drawn(list)) << i;
    }
}

TEST(TriangleStrip, TakesLittleMoreThanAnIndexATriangle) {
    Rand rand;
    const Indices list = MakeTornSheet(40, 100, rand);
    Indices strip;
    ASSERT_TRUE(Stripify(list.data(), list.size(), strip));
    EXPECT_LT(strip.size(), list.size() / 3 * 1.3);
}

TEST(TriangleStripper, CanReturnSeparateStrips) {
    const Indices list{0, 1, 2, 2, 1, 3, 10, 11, 12};
    TriangleStripper stripper;
    StripperResult result;
    EXPECT_FALSE(stripper.Compute(result));

    StripperOptions options;
    options.indices = list;
    ASSERT_TRUE(stripper.Init(options));
    ASSERT_TRUE(stripper.Compute(result));
    EXPECT_EQ(result.stripLengths, (Indices{4, 3}));
    EXPECT_EQ(result.stripIndices, (Indices{3, 2, 1, 0, 12, 11, 10}));

    options.fewestNeighboursFirst = true;
    ASSERT_TRUE(stripper.Init(options));
    ASSERT_TRUE(stripper.Compute(result));
    EXPECT_EQ(result.stripLengths, (Indices{3, 4}));
}

TEST(RadixSorter, SortsBySeveralKeysAndSigns) {
    const Indices minor{5, 0x80000001, 5, 70000, 3};
    const Indices major{1, 1, 0, 0, 1};
    RadixSorter sorter;
    EXPECT_EQ(sorter.Sort(minor, true), (Indices{1, 4, 0, 2, 3}));
    EXPECT_EQ(sorter.Sort(major, true), (Indices{2, 3, 1, 4, 0}));
    EXPECT_EQ(sorter.Sort(minor, false), (Indices{4, 2, 0, 3, 1}));
    // Equal keys keep the order of the call before, unless their number changed.
    EXPECT_EQ(sorter.Sort(Indices(5, 9), false), (Indices{4, 2, 0, 3, 1}));
    EXPECT_EQ(sorter.Sort(Indices(2, 9), false), (Indices{0, 1}));
}
