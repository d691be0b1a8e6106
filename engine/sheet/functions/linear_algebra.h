// Dense matrices of doubles, for the matrix and regression functions.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace kx::sheet {

class NumberMatrix {
public:
    NumberMatrix(int32_t rows, int32_t columns)
        : m_rows(rows), m_columns(columns), m_values(static_cast<size_t>(rows) * columns) {}

    int32_t rows() const { return m_rows; }
    int32_t columns() const { return m_columns; }
    double& operator()(int32_t row, int32_t column) {
        return m_values[static_cast<size_t>(row) * m_columns + column];
    }
    double operator()(int32_t row, int32_t column) const {
        return m_values[static_cast<size_t>(row) * m_columns + column];
    }
    // Row by row.
    std::span<double> values() { return m_values; }
    std::span<const double> values() const { return m_values; }

    NumberMatrix transposed() const;
    // The same values, row by row, as one column.
    NumberMatrix asColumn() const;

private:
    int32_t m_rows;
    int32_t m_columns;
    std::vector<double> m_values;
};

NumberMatrix operator*(const NumberMatrix& a, const NumberMatrix& b);

struct Inversion {
    double determinant = 0;
    std::optional<NumberMatrix> inverse;  // nothing for a singular matrix
};
// Inverts a square matrix and computes its determinant.
Inversion gaussJordan(NumberMatrix matrix);

// The coefficients for which `design` times them is closest to `observed`, and the data for their errors. Of
// columns that depend linearly on each other the longest count, and the others have 0 everywhere.
struct LeastSquares {
    LeastSquares(NumberMatrix design, std::vector<double> observed);

    std::vector<double> coefficients;
    NumberMatrix covariance;  // the inverse of the design's transpose times itself
    double residualSquares = 0;
    int32_t rank = 0;
};

}  // namespace kx::sheet
