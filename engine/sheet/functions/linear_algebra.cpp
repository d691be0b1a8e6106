/*
 * Matrix products, inversion with the determinant, and least squares for worksheet calculations.
 * Matrices are stored row by row, and the work is done on views of whole rows that a few small
 * helpers combine in place. Inversion applies the same row operations to the matrix and to an
 * identity matrix until the first has become the identity. The regression makes the columns of the
 * design orthogonal one at a time and builds coefficients, covariance and residuals as it goes.
 * Both treat remainders below a relative noise limit as zero, which is how singular matrices and
 * dependent columns are recognised.
 */
#include "engine/sheet/functions/linear_algebra.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace kx::sheet {
namespace {

// A remainder below this fraction of the original number is only rounding noise.
constexpr double kNoise = 1e-12;

// A view, not a copy: writing to it changes the matrix, and it must not outlive it.
std::span<double> rowOf(NumberMatrix& matrix, int32_t row) {
    return matrix.values().subspan(static_cast<size_t>(row) * matrix.columns(), matrix.columns());
}

double dot(std::span<const double> a, std::span<const double> b) {
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

// The length of `from` governs, so `other` must be at least as long. A negative factor adds.
void subtractMultiple(std::span<double> from, double factor, std::span<const double> other) {
    for (size_t i = 0; i < from.size(); ++i) from[i] -= factor * other[i];
}

void divide(std::span<double> values, double divisor) {
    for (double& x : values) x /= divisor;
}

NumberMatrix identity(int32_t order) {
    NumberMatrix matrix(order, order);
    for (int32_t i = 0; i < order; ++i) matrix(i, i) = 1;
    return matrix;
}

}  // namespace

NumberMatrix NumberMatrix::transposed() const {
    NumberMatrix result(m_columns, m_rows);
    for (int32_t row = 0; row < m_rows; ++row)
        for (int32_t column = 0; column < m_columns; ++column) result(column, row) = (*this)(row, column);
    return result;
}

// Keeps the storage order, so a 2 x 3 matrix becomes a column of 6 with the first row on top.
NumberMatrix NumberMatrix::asColumn() const {
    NumberMatrix result(m_rows * m_columns, 1);
    result.m_values = m_values;
    return result;
}

// The columns of `a` must match the rows of `b`; nothing checks it here.
NumberMatrix operator*(const NumberMatrix& a, const NumberMatrix& b) {
    NumberMatrix product(a.rows(), b.columns());
    for (int32_t row = 0; row < a.rows(); ++row)
        for (int32_t inner = 0; inner < a.columns(); ++inner)
            for (int32_t column = 0; column < b.columns(); ++column)
                product(row, column) += a(row, inner) * b(inner, column);
    return product;
}

Inversion gaussJordan(NumberMatrix matrix) {
    const int32_t order = matrix.rows();
    NumberMatrix inverse = identity(order);
    double determinant = 1;
    for (int32_t step = 0; step < order; ++step) {
        // Taking the largest candidate as pivot keeps rounding errors from being magnified by a
        // division by a small number.
        int32_t pivotRow = step;
        for (int32_t row = step + 1; row < order; ++row)
            if (std::fabs(matrix(row, step)) > std::fabs(matrix(pivotRow, step))) pivotRow = row;
        const double pivot = matrix(pivotRow, step);
        if (pivot == 0) return {};
        // Swapping two rows flips the sign: for the rows (0, 1) and (1, 0) the pivots are both 1
        // and the determinant is -1.
        determinant *= pivotRow == step ? pivot : -pivot;

        for (NumberMatrix* side : {&matrix, &inverse}) {
            if (pivotRow != step) std::ranges::swap_ranges(rowOf(*side, step), rowOf(*side, pivotRow));
            divide(rowOf(*side, step), pivot);
        }
        for (int32_t row = 0; row < order; ++row) {
            // Copied first, because the loop below overwrites this element with 0.
            const double factor = matrix(row, step);
            if (row == step || factor == 0) continue;
            subtractMultiple(rowOf(inverse, row), factor, rowOf(inverse, step));
            for (int32_t column = step; column < order; ++column) {
                const double rest = matrix(row, column) - factor * matrix(step, column);
                // Without the cut to 0, rounding could leave a tiny pivot in a singular matrix,
                // and the test for 0 above would miss it.
                matrix(row, column) = std::fabs(rest) < kNoise * std::fabs(matrix(row, column)) ? 0 : rest;
            }
        }
    }
    return {determinant, std::move(inverse)};
}

// Modified Gram-Schmidt, without the square roots. After the first column, the one goes next of which most is
// left. Row j of `mix` has the coefficients with which the design's columns add up to the direction of column j.
LeastSquares::LeastSquares(NumberMatrix design, std::vector<double> observed)
    : coefficients(design.columns()), covariance(design.columns(), design.columns()) {
    const int32_t count = design.columns();
    // Transposed so that each column of the design is one contiguous row.
    NumberMatrix directions = design.transposed();
    NumberMatrix mix = identity(count);
    const auto squaresOf = [&](int32_t j) { return dot(rowOf(directions, j), rowOf(directions, j)); };
    std::vector<double> squaresAtFirst(count);
    for (int32_t j = 0; j < count; ++j) squaresAtFirst[j] = squaresOf(j);

    std::vector<int32_t> rest(count);
    std::iota(rest.begin(), rest.end(), 0);
    // Column 0 goes first whatever its size. Erasing invalidates `next`, but the loop sets it
    // anew, and an empty `rest` yields its end.
    for (auto next = rest.begin(); next != rest.end(); next = std::ranges::max_element(rest, {}, squaresOf)) {
        const int32_t j = *next;
        rest.erase(next);
        const std::span<const double> direction = rowOf(directions, j);
        const double squares = squaresOf(j);
        // The noise limit is squared because squares are compared. A column that depends on
        // earlier ones, such as (2, 2) after (1, 1), is skipped and does not raise the rank.
        if (squares <= kNoise * kNoise * squaresAtFirst[j]) continue;
        ++rank;

        for (int32_t later : rest) {
            const double share = dot(rowOf(directions, later), direction) / squares;
            subtractMultiple(rowOf(directions, later), share, direction);
            // The same step on `mix` keeps its rows in line with the directions.
            subtractMultiple(rowOf(mix, later), share, rowOf(mix, j));
        }
        const double share = dot(observed, direction) / squares;
        // What the columns explain is taken out of `observed`, so after the loop it holds the
        // residuals. For a single column of four ones and the values 1, 2, 3, 6, the share is 12 /
        // 4 = 3 and the residual squares are 4 + 1 + 0 + 9 = 14.
        subtractMultiple(observed, share, direction);
        subtractMultiple(coefficients, -share, rowOf(mix, j));
        // Adds up the inverse of the design's transpose times the design, not scaled by the
        // residual variance; four ones give 1/4.
        for (int32_t row = 0; row < count; ++row)
            subtractMultiple(rowOf(covariance, row), -mix(j, row) / squares, rowOf(mix, j));
    }
    residualSquares = dot(observed, observed);
}

}  // namespace kx::sheet
