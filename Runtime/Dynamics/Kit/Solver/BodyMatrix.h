#pragma once

#include <array>
#include <cstddef>
#include <span>
#include <vector>

namespace PhysicsKit {

using Double2 = double __attribute__((vector_size(16)));

// Along and about three axes.
struct Vector6 {
    double operator[](size_t i) const { return pairs[i / 2][i % 2]; }
    Vector6& operator+=(const Vector6& other) {
        for (size_t i = 0; i < pairs.size(); ++i) pairs[i] += other.pairs[i];
        return *this;
    }
    Vector6& operator-=(const Vector6& other) {
        for (size_t i = 0; i < pairs.size(); ++i) pairs[i] -= other.pairs[i];
        return *this;
    }

    std::array<Double2, 3> pairs;
};
inline Vector6 operator*(const Vector6& a, double factor) {
    return {a.pairs[0] * factor, a.pairs[1] * factor, a.pairs[2] * factor};
}
inline double Dot(const Vector6& a, const Vector6& b) {
    const Double2 sum = a.pairs[0] * b.pairs[0] + a.pairs[1] * b.pairs[1] + a.pairs[2] * b.pairs[2];
    return sum[0] + sum[1];
}

// Its rows.
using Matrix6 = std::array<Vector6, 6>;

// A symmetric positive definite matrix over the six velocities of each body, in blocks that are zero unless
// the bodies are connected. It is factorised from the last body to the first. If the bodies form a tree, and
// are listed from its root, that costs linear time.
class BodyMatrix {
 public:
    // The indices of two bodies.
    struct Connection {
        size_t first, second;
    };

    // Call this first. It keeps the memory of an earlier matrix.
    void SetStructure(size_t bodyCount, std::span<const Connection> connections);
    // The next two functions have an effect from the next call of Factorize.
    void SetIdentity();
    // Adds factor * v * transposed(v), where v consists of a vector for each of the two bodies. The index of
    // a body that takes no part is -1.
    void AddProduct(const std::array<int, 2>& bodies, const std::array<Vector6, 2>& vectors, double factor);

    // Only the bodies whose blocks have changed since the last time, and those that depend on them, take
    // time.
    void Factorize();
    // Replaces the right side by the solution.
    void Solve(std::span<Vector6> values) const;

 private:
    // What a body shares with one that is listed before it. The columns are those of the other body.
    struct Block {
        size_t other;
        Matrix6 sum;
        // The sum without the share of the bodies that are listed later.
        Matrix6 rest;
        // The solution for the rest as the right side.
        Matrix6 response;
    };
    // A lower triangular matrix, whose diagonal is 1, times a diagonal one times the transposed first.
    struct Factors {
        void Decompose(const Matrix6& matrix);
        // The rows may be numbers or vectors.
        template <class Row>
        void Solve(std::array<Row, 6>& rows) const;

        std::array<std::array<double, 6>, 6> lower;
        std::array<double, 6> inversePivots;
    };
    struct Node {
        Matrix6 sum;
        Matrix6 rest;
        Factors factors;
        // From the last other body to the first.
        std::vector<Block> blocks;
        bool isFactorized;
    };

    Block& GetBlock(size_t body, size_t other);
    void Invalidate(size_t body);

    std::vector<Node> m_Nodes;
    size_t m_Count = 0;
};

}  // namespace PhysicsKit
