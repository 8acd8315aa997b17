#include "Runtime/Dynamics/Kit/Solver/BodyMatrix.h"

#include <algorithm>

#include "Runtime/Utilities/Assert.h"

namespace PhysicsKit {

// The compiler would copy the whole array with an instruction that is slow to start.
static void Copy(const Matrix6& source, Matrix6& target) {
#pragma GCC unroll 6
    for (size_t row = 0; row < 6; ++row) target[row] = source[row];
}

// Adds to the upper triangle of a symmetric block. The lower one is never read.
static void AddToUpper(Vector6& sum, size_t row, const Vector6& term, double factor) {
    for (size_t pair = row / 2; pair < 3; ++pair) sum.pairs[pair] += term.pairs[pair] * factor;
}

// Subtracts transposed(a) * b.
static void SubtractProduct(Matrix6& difference, const Matrix6& a, const Matrix6& b) {
    for (size_t row = 0; row < difference.size(); ++row)
        for (size_t i = 0; i < a.size(); ++i) difference[row] -= b[i] * a[i][row];
}

// An explicit inverse would not be exact enough for stiff rows.
void BodyMatrix::Factors::Decompose(const Matrix6& matrix) {
    Matrix6 rest = matrix;
#pragma GCC unroll 6
    for (size_t pivot = 0; pivot < 6; ++pivot) {
        inversePivots[pivot] = 1 / rest[pivot][pivot];
#pragma GCC unroll 6
        for (size_t row = pivot + 1; row < 6; ++row) {
            lower[row][pivot] = rest[pivot][row] * inversePivots[pivot];
            rest[row] -= rest[pivot] * lower[row][pivot];
        }
    }
}

template <class Row>
void BodyMatrix::Factors::Solve(std::array<Row, 6>& rows) const {
#pragma GCC unroll 6
    for (size_t i = 0; i < 6; ++i)
#pragma GCC unroll 6
        for (size_t row = i + 1; row < 6; ++row) rows[row] -= rows[i] * lower[row][i];
    for (size_t i = 0; i < 6; ++i) rows[i] = rows[i] * inversePivots[i];
#pragma GCC unroll 6
    for (size_t end = 6; end > 1; --end)
#pragma GCC unroll 6
        for (size_t row = 0; row < end - 1; ++row) rows[row] -= rows[end - 1] * lower[end - 1][row];
}

void BodyMatrix::SetStructure(size_t bodyCount, std::span<const Connection> connections) {
    m_Count = bodyCount;
    if (m_Nodes.size() < bodyCount) m_Nodes.resize(bodyCount);
    for (size_t i = 0; i < bodyCount; ++i) m_Nodes[i].blocks.clear();
    const auto connect = [&](size_t body, size_t other) {
        std::vector<Block>& blocks = m_Nodes[body].blocks;
        const auto place =
            std::ranges::find_if(blocks, [&](const Block& block) { return block.other <= other; });
        if (place == blocks.end() || place->other != other) blocks.emplace(place)->other = other;
    };
    for (const auto& [first, second] : connections)
        if (first != second) connect(std::max(first, second), std::min(first, second));
    // Without a body, those that it is connected to depend on each other.
    for (size_t body = bodyCount; body-- > 0;) {
        const std::vector<Block>& blocks = m_Nodes[body].blocks;
        for (size_t i = 1; i < blocks.size(); ++i) connect(blocks[0].other, blocks[i].other);
    }
}

void BodyMatrix::SetIdentity() {
    Matrix6 identity{};
    for (size_t i = 0; i < identity.size(); ++i) identity[i].pairs[i / 2][i % 2] = 1;
    for (size_t i = 0; i < m_Count; ++i) {
        Copy(identity, m_Nodes[i].sum);
        m_Nodes[i].isFactorized = false;
        for (Block& block : m_Nodes[i].blocks) Copy({}, block.sum);
    }
}

BodyMatrix::Block& BodyMatrix::GetBlock(size_t body, size_t other) {
    std::vector<Block>& blocks = m_Nodes[body].blocks;
    const auto block = std::ranges::find(blocks, other, &Block::other);
    ORVEL_ASSERT(block != blocks.end());
    return *block;
}

void BodyMatrix::Invalidate(size_t body) {
    while (m_Nodes[body].isFactorized) {
        m_Nodes[body].isFactorized = false;
        if (m_Nodes[body].blocks.empty()) return;
        // The others depend on this one.
        body = m_Nodes[body].blocks[0].other;
    }
}

void BodyMatrix::AddProduct(const std::array<int, 2>& bodies, const std::array<Vector6, 2>& vectors,
                            double factor) {
    const int last = bodies[0] > bodies[1] ? 0 : 1;
    const int body = bodies[last], other = bodies[1 - last];
    const Vector6 vector = vectors[last], otherVector = vectors[1 - last];
    const auto addSquare = [&](int index, const Vector6& v) {
        if (index < 0) return;
        Invalidate(index);
#pragma GCC unroll 6
        for (size_t row = 0; row < 6; ++row) AddToUpper(m_Nodes[index].sum[row], row, v, v[row] * factor);
    };
    addSquare(body, vector);
    addSquare(other, otherVector);
    if (other < 0) return;
    Matrix6& sum = GetBlock(body, other).sum;
#pragma GCC unroll 6
    for (size_t row = 0; row < 6; ++row) sum[row] += otherVector * (vector[row] * factor);
}

void BodyMatrix::Factorize() {
    for (size_t i = 0; i < m_Count; ++i) {
        Node& node = m_Nodes[i];
        if (node.isFactorized) continue;
        Copy(node.sum, node.rest);
        for (Block& block : node.blocks) Copy(block.sum, block.rest);
    }
    for (size_t i = m_Count; i-- > 0;) {
        Node& node = m_Nodes[i];
        if (!node.isFactorized) {
            node.isFactorized = true;
            node.factors.Decompose(node.rest);
            for (Block& block : node.blocks) {
                Copy(block.rest, block.response);
                node.factors.Solve(block.response);
            }
        }
        for (size_t a = 0; a < node.blocks.size(); ++a) {
            const Block& block = node.blocks[a];
            Node& other = m_Nodes[block.other];
            if (other.isFactorized) continue;
#pragma GCC unroll 6
            for (size_t row = 0; row < 6; ++row)
                for (size_t k = 0; k < 6; ++k)
                    AddToUpper(other.rest[row], row, block.response[k], -block.rest[k][row]);
            for (size_t b = a + 1; b < node.blocks.size(); ++b)
                SubtractProduct(GetBlock(block.other, node.blocks[b].other).rest, block.rest,
                                node.blocks[b].response);
        }
    }
}

void BodyMatrix::Solve(std::span<Vector6> values) const {
    for (size_t i = m_Count; i-- > 0;)
        for (const Block& block : m_Nodes[i].blocks)
            for (size_t k = 0; k < 6; ++k) values[block.other] -= block.response[k] * values[i][k];
    for (size_t i = 0; i < m_Count; ++i) {
        std::array<double, 6> value;
        for (size_t k = 0; k < 6; ++k) value[k] = values[i][k];
        m_Nodes[i].factors.Solve(value);
        for (const Block& block : m_Nodes[i].blocks)
            for (size_t k = 0; k < 6; ++k) value[k] -= Dot(block.response[k], values[block.other]);
        values[i] = {Double2{value[0], value[1]}, Double2{value[2], value[3]}, Double2{value[4], value[5]}};
    }
}

}  // namespace PhysicsKit
