#include <cmath>
#include <utility>

#include "Runtime/Math/Matrix4x4.h"

namespace {

// Subtracts the multiple of pivotRow from row that leaves 0 in the pivot's column.
void Eliminate(const float* pivotRow, float* row, int pivot) {
    const float factor = row[pivot] / pivotRow[pivot];
    for (int column = pivot + 1; column < 4; ++column) row[column] -= factor * pivotRow[column];
    // The right half starts as the identity, so many of its entries are still 0.
    for (int column = 4; column < 8; ++column)
        if (pivotRow[column] != 0) row[column] -= factor * pivotRow[column];
}

}  // namespace

// Gauss-Jordan elimination on the matrix beside the identity.
bool InvertMatrix4x4(const Matrix4x4f& in, Matrix4x4f& out) {
    float storage[4][8] = {};
    float* rows[4];
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) storage[row][column] = in.Get(row, column);
        storage[row][4 + row] = 1;
        rows[row] = storage[row];
    }

    for (int pivot = 0; pivot < 4; ++pivot) {
        // The greatest entry of the column bubbles up to the pivot's row.
        for (int row = 3; row > pivot; --row)
            if (std::abs(rows[row][pivot]) > std::abs(rows[row - 1][pivot]))
                std::swap(rows[row], rows[row - 1]);
        if (rows[pivot][pivot] == 0) {
            out = {};
            return false;
        }
        for (int row = pivot + 1; row < 4; ++row) Eliminate(rows[pivot], rows[row], pivot);
    }

    for (int column = 4; column < 8; ++column) {
        for (int row = 3; row >= 0; --row) {
            float value = rows[row][column];
            for (int solved = 3; solved > row; --solved) value -= rows[row][solved] * rows[solved][column];
            rows[row][column] = value / rows[row][row];
        }
    }
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) out.Get(row, column) = rows[row][4 + column];
    return true;
}

bool InvertMatrix4x4Affine(const Matrix4x4f& in, Matrix4x4f& out) {
    const auto e = [&in](int row, int column) { return in.Get(row, column); };

    // Products of like sign are summed first, since a single subtraction at the end loses the least
    // precision.
    float positive = 0, negative = 0;
    const auto add = [&](float product) { (product >= 0 ? positive : negative) += product; };
    add(e(0, 0) * e(1, 1) * e(2, 2));
    add(e(1, 0) * e(2, 1) * e(0, 2));
    add(e(2, 0) * e(0, 1) * e(1, 2));
    add(-e(2, 0) * e(1, 1) * e(0, 2));
    add(-e(1, 0) * e(0, 1) * e(2, 2));
    add(-e(0, 0) * e(2, 1) * e(1, 2));
    const float determinant = positive + negative;
    if (static_cast<double>(determinant) * determinant < 1e-25) {
        out = {};
        return false;
    }

    const float s = 1 / determinant;
    Matrix4x4f inverse = Matrix4x4f::identity;
    inverse.Get(0, 0) = (e(1, 1) * e(2, 2) - e(2, 1) * e(1, 2)) * s;
    inverse.Get(0, 1) = -(e(0, 1) * e(2, 2) - e(2, 1) * e(0, 2)) * s;
    inverse.Get(0, 2) = (e(0, 1) * e(1, 2) - e(1, 1) * e(0, 2)) * s;
    inverse.Get(1, 0) = -(e(1, 0) * e(2, 2) - e(2, 0) * e(1, 2)) * s;
    inverse.Get(1, 1) = (e(0, 0) * e(2, 2) - e(2, 0) * e(0, 2)) * s;
    inverse.Get(1, 2) = -(e(0, 0) * e(1, 2) - e(1, 0) * e(0, 2)) * s;
    inverse.Get(2, 0) = (e(1, 0) * e(2, 1) - e(2, 0) * e(1, 1)) * s;
    inverse.Get(2, 1) = -(e(0, 0) * e(2, 1) - e(2, 0) * e(0, 1)) * s;
    inverse.Get(2, 2) = (e(0, 0) * e(1, 1) - e(1, 0) * e(0, 1)) * s;
    inverse.SetTranslation(-inverse.MultiplyVector3(in.GetPosition()));
    out = inverse;
    return true;
}
