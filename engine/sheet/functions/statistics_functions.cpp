// Statistics of one list of numbers: means, moments, ranks and frequencies.
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/functions/sample.h"

namespace kx::sheet {
namespace {

// ---- Means and moments

// The mean of the transformed numbers, which must all be positive.
double meanOfPositive(FunctionCall& call, double (*transform)(double)) {
    std::vector<double> numbers = call.collectNumbers();
    // The check for an empty list must come first, as the minimum of an empty range is undefined.
    if (numbers.empty() || std::ranges::min(numbers) <= 0) return kOutOfDomain;
    std::ranges::transform(numbers, numbers.begin(), transform);
    return Sample(numbers).mean;
}

// The mean of logarithms replaces a product that could overflow or underflow. For 2 and 8 it is (1
// + 3) / 2 = 2, and the result is 2^2 = 4.
xlsEvaluator GeoMean(FunctionCall& call) { return std::exp2(meanOfPositive(call, std::log2)); }

xlsEvaluator HarMean(FunctionCall& call) {
    // For 2 and 6 the mean of the reciprocals is (1/2 + 1/6) / 2 = 1/3, and the result is 3.
    return 1 / meanOfPositive(call, [](double x) { return 1 / x; });
}

xlsEvaluator DevSq(FunctionCall& call) {
    // The temporary list may go after this line, since a Sample keeps only its totals and no
    // reference to the numbers.
    const Sample sample(call.collectNumbers());
    call.require(sample.count > 0);
    return sample.squares;
}

xlsEvaluator AveDev(FunctionCall& call) {
    const std::vector<double> numbers = call.collectNumbers();
    const Sample sample(numbers);
    double sum = 0;
    for (double x : numbers) sum += std::fabs(x - sample.mean);
    return sum / sample.count;
}

// The count of the numbers, and the sum of their standard scores raised to `power`.
std::pair<double, double> standardMoment(FunctionCall& call, int power) {
    const std::vector<double> numbers = call.collectNumbers();
    const Sample sample(numbers);
    // The count must reach `power` because Skew divides by n - 2 and Kurt by n - 3. Numbers that
    // are all equal have a deviation of 0 and no standard scores.
    call.require(sample.count >= power && sample.squares > 0, CellError::DivZero);
    const double deviation = std::sqrt(sample.variance());
    double sum = 0;
    for (double x : numbers) sum += std::pow((x - sample.mean) / deviation, power);
    return {sample.count, sum};
}

xlsEvaluator Skew(FunctionCall& call) {
    const auto [n, sum] = standardMoment(call, 3);
    // For 1, 1, 4 the deviation is the root of 3 and the cubes sum to about 1.155, so the result
    // is 3 * 1.155 / (2 * 1) = 1.73.
    return n * sum / ((n - 1) * (n - 2));
}

xlsEvaluator Kurt(FunctionCall& call) {
    const auto [n, sum] = standardMoment(call, 4);
    // The subtracted part is what a normal distribution would give, so its kurtosis comes out near
    // 0.
    return (n * (n + 1) * sum / (n - 1) - 3 * (n - 1) * (n - 1)) / ((n - 2) * (n - 3));
}

// ---- Order

// It doesn't sort the numbers: columns of such formulas, each over thousands of cells, are common.
double percentileOf(std::vector<double> numbers, double fraction) {
    if (numbers.empty() || fraction < 0 || fraction > 1) return kOutOfDomain;
    // A position counted from 0 that may lie between two numbers. For the median of 1, 2, 3, 4 it
    // is 3 * 0.5 = 1.5, halfway between 2 and 3, which gives 2.5.
    const double place = static_cast<double>(numbers.size() - 1) * fraction;
    const auto below = numbers.begin() + static_cast<ptrdiff_t>(place);
    // Afterwards nothing behind `below` is smaller than it, so the next number in order is the
    // minimum of that part. The list is reordered, which is why it is passed by value.
    std::ranges::nth_element(numbers, below);
    const double beyond = place - std::floor(place);
    // With a remainder, the position lies before the last number, so the range searched for the
    // minimum is not empty.
    return beyond > 0 ? std::lerp(*below, *std::min_element(below + 1, numbers.end()), beyond) : *below;
}

xlsEvaluator Median(FunctionCall& call) { return percentileOf(call.collectNumbers(), 0.5); }
xlsEvaluator Percentile(FunctionCall& call) {
    return percentileOf(call.collectNumbers(0, 1), call.number(1));
}

xlsEvaluator Quartile(FunctionCall& call) {
    // Decimals of the quartile are dropped before the division, so 2.7 means the median.
    return percentileOf(call.collectNumbers(0, 1), std::floor(call.number(1)) / 4);
}

template <typename Order>
xlsEvaluator KthInOrder(FunctionCall& call) {
    std::vector<double> numbers = call.collectNumbers(0, 1);
    const int32_t k = call.integer(1);
    // k counts from 1, and this check also refuses any k for an empty list. The order decides
    // which end it counts from: LARGE uses greater, SMALL uses less.
    if (k < 1 || k > std::ssize(numbers)) return CellError::Num;
    std::ranges::nth_element(numbers, numbers.begin() + (k - 1), Order());
    return numbers[k - 1];
}

xlsEvaluator TrimMean(FunctionCall& call) {
    std::vector<double> sorted = call.collectNumbers(0, 1);
    std::ranges::sort(sorted);
    const double fraction = call.number(1);
    if (fraction < 0 || fraction > 1) return CellError::Num;
    // Half of the fraction goes from each end, rounded down: for 10 numbers and 0.3 that is 1.5,
    // so 1 from each end and 8 remain. A fraction of 1 with an even count leaves none, and the
    // average is #DIV/0!.
    const auto dropped =
        static_cast<size_t>(xlsFloorTolerant(fraction * static_cast<double>(sorted.size()) / 2));
    return AggregateOf(Aggregate::Average, std::span(sorted).subspan(dropped, sorted.size() - 2 * dropped));
}

xlsEvaluator Rank(FunctionCall& call) {
    const double number = call.number(0);
    const bool ascending = call.number(2) != 0;
    int32_t ahead = 0;
    bool isAmong = false;
    call.walkNumbers(1, 2, [&](double x) {
        // Counts only the numbers strictly ahead, so equal numbers share a rank and the next one
        // skips: in 9, 7, 7, 5 both sevens have rank 2 and the 5 has rank 4.
        ahead += ascending ? x < number : x > number;
        isAmong |= x == number;
    });
    call.require(isAmong, CellError::NA);
    return ahead + 1;
}

xlsEvaluator PercentRank(FunctionCall& call) {
    constexpr int32_t kMostDigits = 15;
    const std::vector<double> numbers = call.collectNumbers(0, 1);
    const double x = call.number(1);
    const int32_t digits = call.integer(2, 3);
    const auto count = static_cast<int32_t>(numbers.size());
    int32_t below = 0;
    bool isAmong = false;
    // The nearest numbers on each side of x. They are used only when x lies strictly between two
    // of the numbers, and both are finite then.
    double before = -INFINITY, next = INFINITY;
    for (double number : numbers) {
        if (number < x) {
            ++below;
            before = std::max(before, number);
        }
        if (number > x) next = std::min(next, number);
        isAmong |= number == x;
    }
    // The order of these checks decides which error appears when several apply.
    if (count == 0) return CellError::Value;
    if (!isAmong && (below == 0 || below == count)) return CellError::NA;
    if (digits < 1) return CellError::Num;
    // Avoids a division by count - 1 = 0. A single number that gets this far equals x, as any
    // other x was refused above.
    if (count == 1) return 1;

    // Interpolates between the places of the neighbours. For 1, 2, 4 and x = 3, two numbers are
    // below, so the place is 2 - (4 - 3) / (4 - 2) = 1.5 and the rank 1.5 / 2 = 0.75.
    const double place = isAmong ? below : below - (next - x) / (next - before);
    return xlsRoundUpDown(place / (count - 1), std::min(digits, kMostDigits), RoundTo::zero);
}

// ---- Frequencies

xlsEvaluator Mode(FunctionCall& call) {
    // Unlike other statistical functions, this one does not convert arguments to numbers.
    for (size_t index = 0; index < call.count(); ++index) {
        const xlsEvaluator& argument = call.argument(index);
        // A value written directly as an argument must be a number. Values that come from cells
        // are let through here and left to collectNumbers.
        if (argument.value() && !argument.isOfCell() && !argument.value()->isNumber())
            call.fail(index, argument.errorOr(CellError::Value));
    }
    const std::vector<double> numbers = call.collectNumbers();
    std::unordered_map<double, int32_t> counts;
    for (double x : numbers) ++counts[x];
    // Searches the list and not the map, whose order is arbitrary. max_element returns the first
    // of equals, so 3, 5, 5, 3 gives 3.
    const auto first = std::ranges::max_element(numbers, {}, [&](double x) { return counts[x]; });
    if (first == numbers.end() || counts[*first] < 2) return CellError::NA;
    return *first;
}

xlsEvaluator frequencyOf(FunctionCall& call) {
    const std::vector<double> bounds = call.collectNumbers(1, 2);
    const auto overflowRow = static_cast<int32_t>(bounds.size());
    // The map sorts the bounds for the search, while the stored rows keep the results in the order
    // in which the bounds were given.
    std::map<double, int32_t> rowOfBound;  // of equal bounds, the first gets the count
    for (int32_t row = 0; row < overflowRow; ++row) rowOfBound.emplace(bounds[row], row);

    // One more row than there are bounds, for the numbers above all of them.
    xlsOperandMatrix counts(overflowRow + 1, 1, 0);
    call.walkNumbers(0, 1, [&](double x) {
        // Finds the smallest bound that is not below x, so a bin includes its upper bound. With
        // bounds 10 and 20, the number 10 counts in row 0, 11 in row 1 and 25 in row 2.
        const auto bin = rowOfBound.lower_bound(x);
        xlsOperand& count = counts.element(bin == rowOfBound.end() ? overflowRow : bin->second, 0);
        count = count.getValue() + 1;
    });
    return counts;
}

xlsEvaluator Prob(FunctionCall& call) {
    constexpr double kTolerance = 1e-14;
    const MatrixPtr outcomes = call.toMatrix(0);
    const MatrixPtr chances = call.toMatrix(1);
    const double lower = call.number(2);
    // Without an upper limit, the result is the probability of exactly `lower`.
    const double upper = call.number(3, lower);
    if (outcomes->values().size() != chances->values().size()) return CellError::NA;

    Summation all;
    Summation between;
    for (size_t i = 0; i < outcomes->values().size(); ++i) {
        const xlsOperand& outcome = outcomes->values()[i];
        const double chance = chances->values()[i].getValue();
        // Any element that isn't a number is an error here, not skipped, and so is a chance of 0.
        // This holds for outcomes outside the limits too, as all chances must add up to 1.
        if (!outcome.isNumber() || !chances->values()[i].isNumber() || chance <= 0 || chance > 1)
            return CellError::Num;
        all.add(chance);
        if (outcome.getValue() >= lower && outcome.getValue() <= upper) between.add(chance);
    }
    // The tolerance allows for chances such as 0.1 that have no exact binary form, so their sum
    // may miss 1 by rounding.
    return std::fabs(all.total() - 1) > kTolerance ? kOutOfDomain : between.total();
}

constexpr xlsFunctionDef kFunctions[] = {
    {"AVEDEV", 269, 1, kMostArguments, "R", AveDev},
    {"DEVSQ", 318, 1, kMostArguments, "R", DevSq},
    {"FREQUENCY", 252, 2, 2, "F", frequencyOf, xlsFunctionDef::kReturnsArray},
    {"GEOMEAN", 319, 1, kMostArguments, "R", GeoMean},
    {"HARMEAN", 320, 1, kMostArguments, "R", HarMean},
    {"KURT", 322, 1, kMostArguments, "R", Kurt},
    {"LARGE", 325, 2, 2, "RV", KthInOrder<std::greater<>>},
    {"MEDIAN", 227, 1, kMostArguments, "R", Median},
    {"MODE", 330, 1, kMostArguments, "A", Mode},
    {"PERCENTILE", 328, 2, 2, "RV", Percentile},
    {"PERCENTRANK", 329, 2, 3, "RV", PercentRank},
    {"PROB", 317, 3, 4, "AAV", Prob},
    {"QUARTILE", 327, 2, 2, "RV", Quartile},
    {"RANK", 216, 2, 3, "VRV", Rank},
    {"SKEW", 323, 1, kMostArguments, "R", Skew},
    {"SMALL", 326, 2, 2, "RV", KthInOrder<std::less<>>},
    {"TRIMMEAN", 331, 2, 2, "RV", TrimMean},
};

}  // namespace

FunctionTable StatisticsFunctions() { return kFunctions; }

}  // namespace kx::sheet
