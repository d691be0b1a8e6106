// Correlation, and lines and exponential curves fitted by least squares.
#include <cmath>
#include <numeric>

#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/functions/number_arrays.h"
#include "engine/sheet/functions/sample.h"

namespace kx::sheet {
namespace {

// ---- One variable

struct Scatter {
    Scatter(FunctionCall& call, size_t firstArgument) : Scatter(NumberPairs(call, firstArgument)) {}
    // The first array of the pairs is y and the second is x. Both samples are complete before the
    // loop, which needs their means. For y = 2, 4, 6 and x = 1, 2, 3 the products sum to 4 and the
    // squares of x to 2, a slope of 2.
    explicit Scatter(const NumberPairs& pairs) : y(pairs.first), x(pairs.second) {
        for (size_t i = 0; i < pairs.first.size(); ++i)
            products += (pairs.first[i] - y.mean) * (pairs.second[i] - x.mean);
    }

    // The fitted line passes through the point of the two means, so it needs no separate
    // intercept. When all x are equal, the line would be vertical and there is no result.
    xlsOperand lineAt(double at) const {
        if (x.squares == 0) return CellError::DivZero;
        return y.mean + products / x.squares * (at - x.mean);
    }

    Sample y;
    Sample x;
    double products = 0;  // of the deviations
};

xlsEvaluator interceptOf(FunctionCall& call) { return Scatter(call, 0).lineAt(0); }
// Argument 0 is the x to predict for, so the arrays start at argument 1.
xlsEvaluator forecastOf(FunctionCall& call) { return Scatter(call, 1).lineAt(call.number(0)); }

xlsEvaluator slopeOf(FunctionCall& call) {
    const Scatter points(call, 0);
    // Covariance and variance would both be divided by the same count, which cancels out. Correl
    // and rsqOf rely on this too.
    return QuotientOrError(points.products, points.x.squares);
}

xlsEvaluator Covar(FunctionCall& call) {
    const Scatter points(call, 0);
    // Divides by the count and not by one less, so this is the covariance of a whole population.
    return QuotientOrError(points.products, points.x.count);
}

xlsEvaluator Correl(FunctionCall& call) {
    const Scatter points(call, 0);
    return QuotientOrError(points.products, std::sqrt(points.x.squares * points.y.squares));
}

xlsEvaluator rsqOf(FunctionCall& call) {
    const Scatter points(call, 0);
    return QuotientOrError(points.products * points.products, points.x.squares * points.y.squares);
}

xlsEvaluator Steyx(FunctionCall& call) {
    const Scatter points(call, 0);
    // Slope and intercept use up two degrees of freedom, so at least three points are needed for a
    // divisor above zero.
    if (points.x.count < 3 || points.x.squares == 0) return CellError::DivZero;
    // What the line leaves unexplained of the squares of y. For points on a line, rounding can
    // make it slightly negative, so it is limited to 0 before the root.
    const double residual = points.y.squares - points.products * points.products / points.x.squares;
    return std::sqrt(std::max(residual, 0.0) / (points.x.count - 2));
}

// ---- Any number of variables

enum class Curve { Line, Exponential };
constexpr int32_t kMostVariables = 1024;

// The known values. The shape of the y array determines how the x array is read.
struct Observations {
    // OneVariable pairs x and y element by element. In the other two, y is a single column or row,
    // and each column or row of x is a variable of its own.
    enum class Layout { OneVariable, VariablesInColumns, VariablesInRows };

    // y is read first because a missing x takes its shape and is filled with 1, 2, 3 and so on.
    Observations(FunctionCall& call, Curve curve) : y(NumberMatrixOf(call, 0)), x(y.rows(), y.columns()) {
        if (call.has(1))
            x = NumberMatrixOf(call, 1);
        else
            std::iota(x.values().begin(), x.values().end(), 1.0);

        // Two single lines of equal size are paired even if one is a row and the other a column.
        // Larger arrays need the same shape: a y of 3 by 2 with an x of 3 by 2 is six points of
        // one variable.
        const bool areLines = std::min(x.rows(), x.columns()) == 1 && std::min(y.rows(), y.columns()) == 1;
        if (x.values().size() == y.values().size() && (areLines || x.rows() == y.rows()))
            layout = Layout::OneVariable;
        else if (y.columns() == 1 && x.rows() == y.rows())
            layout = Layout::VariablesInColumns;
        else if (y.rows() == 1 && x.columns() == y.columns())
            layout = Layout::VariablesInRows;
        else
            call.require(false, CellError::Ref);
        // With 5 values of y and an x of 5 by 3, this is 15 / 5 = 3 variables. The limits are
        // checked here, before designOf builds a matrix of that size.
        const int64_t points = std::ssize(y.values()), variables = std::ssize(x.values()) / points;
        call.require(variables <= kMostVariables && IsWithinReason(points, variables, variables));

        // An exponential curve b * m^x is a straight line in the logarithm of y. The logarithms
        // replace the values in y, so the fit and its statistics work on them, and Estimate and
        // Predict undo them with exp.
        if (curve == Curve::Line) return;
        for (double& value : y.values()) {
            call.require(value > 0);
            value = std::log(value);
        }
    }

    // A row for each point and a column for each variable.
    NumberMatrix pointsOf(const NumberMatrix& values) const {
        // Also used for the points to predict, which are thus read in the layout of the known
        // values whatever their own shape.
        if (layout == Layout::OneVariable) return values.asColumn();
        return layout == Layout::VariablesInRows ? values.transposed() : values;
    }

    NumberMatrix y;
    NumberMatrix x;
    Layout layout = Layout::OneVariable;
};

// With a constant, the fit has it as its first coefficient.
NumberMatrix designOf(const NumberMatrix& points, bool hasConstant) {
    // Column 0 is there even without a constant, but filled with zeros. The coefficients keep
    // their positions that way, and the first one adds nothing to a prediction.
    NumberMatrix design(points.rows(), points.columns() + 1);
    for (int32_t row = 0; row < points.rows(); ++row) {
        design(row, 0) = hasConstant;
        for (int32_t column = 0; column < points.columns(); ++column)
            design(row, column + 1) = points(row, column);
    }
    return design;
}

LeastSquares fitOf(const Observations& known, bool hasConstant) {
    return {designOf(known.pointsOf(known.x), hasConstant),
            {known.y.values().begin(), known.y.values().end()}};
}

// The four rows below the coefficients.
void addFitStatistics(xlsOperandMatrix& result, const LeastSquares& fit, std::span<const double> y,
                      bool hasConstant) {
    constexpr double kPerfectFit = 1e-24;
    // Uses the rank and not the number of columns, so a variable that depends on the others, or
    // the zero column of a fit without a constant, takes no degree of freedom.
    const double degrees = static_cast<double>(y.size()) - fit.rank;
    // With a constant, the variation is measured from the mean of y, without one from zero.
    const double total =
        hasConstant ? Sample(y).squares : std::inner_product(y.begin(), y.end(), y.begin(), 0.0);
    // A residual this small beside the total is taken for rounding noise, so an exact fit reports
    // zero errors.
    const double residual = fit.residualSquares <= kPerfectFit * total ? 0 : fit.residualSquares;
    const double variance = degrees > 0 ? residual / degrees : 0;

    const int32_t last = result.getColumns() - 1;
    // The errors stand below their coefficients, in the same reversed order. Without a constant
    // its error is skipped, and that cell keeps the #N/A that Estimate filled in.
    for (int32_t j = hasConstant ? 0 : 1; j <= last; ++j)
        result.element(1, last - j) = FiniteOrError(std::sqrt(fit.covariance(j, j) * variance));
    // When y has no variation there is nothing to explain. The fit counts as perfect, which avoids
    // a division by zero.
    result.element(2, 0) = FiniteOrError(total == 0 ? 1 : 1 - residual / total);
    result.element(2, 1) = FiniteOrError(std::sqrt(variance));
    // The F statistic: the explained squares per variable over the variance. With a variance of
    // zero the quotient isn't finite, which FiniteOrError has to deal with.
    result.element(3, 0) = FiniteOrError((total - residual) / (fit.rank - hasConstant) / variance);
    result.element(3, 1) = degrees;
    result.element(4, 0) = FiniteOrError(total - residual);
    result.element(4, 1) = FiniteOrError(residual);
}

template <Curve kCurve>
xlsEvaluator Estimate(FunctionCall& call) {
    const Observations known(call, kCurve);
    const bool hasConstant = call.boolean(2, true);
    const bool withStatistics = call.boolean(3);
    // No fit is made for a failed call, whose x and y may not match in size.
    if (call.failed()) return {};

    const LeastSquares fit = fitOf(known, hasConstant);
    const auto count = static_cast<int32_t>(fit.coefficients.size());
    // Cells that no statistic fills stay #N/A, such as those from the third column on in the last
    // three rows. The design has at least two columns, so both cells of those rows exist.
    xlsOperandMatrix result(withStatistics ? 5 : 1, count, CellError::NA);
    for (int32_t j = 0; j < count; ++j) {
        const double coefficient = fit.coefficients[j];
        // Written from right to left, with the constant last. For 3 + 2a + 5b the coefficients are
        // 3, 2, 5 and the row reads 5, 2, 3.
        result.element(0, count - 1 - j) =
            FiniteOrError(kCurve == Curve::Line ? coefficient : std::exp(coefficient));
    }
    if (withStatistics) addFitStatistics(result, fit, known.y.values(), hasConstant);
    return result;
}

template <Curve kCurve>
xlsEvaluator Predict(FunctionCall& call) {
    using Layout = Observations::Layout;
    const Observations known(call, kCurve);
    const NumberMatrix wanted = call.has(2) ? NumberMatrixOf(call, 2) : known.x;
    const bool hasConstant = call.boolean(3, true);
    if (call.failed()) return {};

    const LeastSquares fit = fitOf(known, hasConstant);
    const NumberMatrix design = designOf(known.pointsOf(wanted), hasConstant);
    // The new points must have as many variables as the known ones, or the product below would
    // read past the coefficients.
    if (design.columns() != std::ssize(fit.coefficients)) return CellError::Ref;

    // One cell for each point. Several variables shrink to one column or one row, while a single
    // variable keeps the shape of the wanted array. The flat index below depends on this size
    // matching the rows of the design.
    NumberMatrix result(known.layout == Layout::VariablesInRows ? 1 : wanted.rows(),
                        known.layout == Layout::VariablesInColumns ? 1 : wanted.columns());
    for (int32_t point = 0; point < design.rows(); ++point) {
        double value = 0;
        for (int32_t j = 0; j < design.columns(); ++j) value += design(point, j) * fit.coefficients[j];
        result.values()[point] = kCurve == Curve::Line ? value : std::exp(value);
    }
    return ArrayOf(result);
}

constexpr xlsFunctionDef kFunctions[] = {
    {"CORREL", 307, 2, 2, "A", Correl},
    {"COVAR", 308, 2, 2, "A", Covar},
    {"FORECAST", 309, 3, 3, "VA", forecastOf},
    {"GROWTH", 52, 1, 4, "FFFV", Predict<Curve::Exponential>, xlsFunctionDef::kReturnsArray},
    {"INTERCEPT", 311, 2, 2, "A", interceptOf},
    {"LINEST", 49, 1, 4, "FFV", Estimate<Curve::Line>, xlsFunctionDef::kReturnsArray},
    {"LOGEST", 51, 1, 4, "FFV", Estimate<Curve::Exponential>, xlsFunctionDef::kReturnsArray},
    {"PEARSON", 312, 2, 2, "A", Correl},
    {"RSQ", 313, 2, 2, "A", rsqOf},
    {"SLOPE", 315, 2, 2, "A", slopeOf},
    {"STEYX", 314, 2, 2, "A", Steyx},
    {"TREND", 50, 1, 4, "FFFV", Predict<Curve::Line>, xlsFunctionDef::kReturnsArray},
};

}  // namespace

FunctionTable RegressionFunctions() { return kFunctions; }

}  // namespace kx::sheet
