// CONVERT, with the units of each quantity.
#include <algorithm>
#include <array>

#include "engine/sheet/functions/function_tables.h"

namespace kx::sheet {
namespace {

// The values are only compared for equality, so their order is free. What matters is the order of
// the rows in kUnits.
enum class Quantity { Temperature, Mass, Distance, Time, Pressure, Force, Energy, Power, Magnetism, Volume };
// Whether a letter of kPrefixLetters may stand before the name: "kg" is accepted, but "kft" is
// not, as "ft" takes none.
enum Prefixing { kNoPrefix, kTakesPrefix };

// One row of kUnits. The rows of a quantity have to stay together, because a unit's place among
// them is also its column in the factors of each of those rows. A new unit therefore needs a row
// and, at the same place, a new factor in every row of its quantity. Energy, with nine units,
// fills the array; shorter rows end in zeros, which Convert does not reach, as it stays within one
// quantity.
struct Unit {
    std::u16string_view name;
    Quantity quantity;
    Prefixing prefixing;
    // The factors to each unit of the quantity, in the order of the table. They are not each other's exact
    // reciprocals.
    std::array<double, 9> factors;
};

// clang-format off
constexpr Unit kUnits[] = {
    {u"C", Quantity::Temperature, kNoPrefix, {1, 1.8, 1}},
    {u"F", Quantity::Temperature, kNoPrefix, {0.555555555555556, 1, 0.555555555555556}},
    {u"K", Quantity::Temperature, kTakesPrefix, {1, 1.8, 1}},
    {u"g", Quantity::Mass, kTakesPrefix, {1, 6.8521779647661e-05, 0.00220462262184878,
     6.02213665167516e+23, 0.0352739619495804}},
    {u"sg", Quantity::Mass, kNoPrefix, {14593.9, 1, 32.1740420809988, 8.78864600808821e+27,
     514.784673295982}},
    {u"lbm", Quantity::Mass, kNoPrefix, {453.59237, 0.0310809564270003, 1, 2.7315952362972e+26, 16}},
    {u"u", Quantity::Mass, kTakesPrefix, {1.6605402e-24, 1.13783169680483e-28, 3.66086448940929e-27, 1,
     5.85738318305486e-26}},
    {u"ozm", Quantity::Mass, kNoPrefix, {28.349523125, 0.00194255977668752, 0.0625, 1.70724702268575e+25, 1}},
    {u"m", Quantity::Distance, kTakesPrefix, {1, 0.000621371192237334, 0.000539956803455724,
     39.3700787401575, 3.28083989501312, 1.09361329833771, 10000000000.0, 2834.64566929134}},
    {u"mi", Quantity::Distance, kNoPrefix, {1609.344, 1, 0.868976241900648, 63360, 5280, 1760,
     16093440000000.0, 4561920}},
    {u"Nmi", Quantity::Distance, kNoPrefix, {1852, 1.15077944802354, 1, 72913.3858267717,
     6076.1154855643, 2025.37182852143, 18520000000000.0, 5249763.77952756}},
    {u"in", Quantity::Distance, kNoPrefix, {0.0254, 1.57828282828282e-05, 1.37149028077754e-05, 1,
     0.0833333333333333, 0.0277777777777778, 254000000.0, 72}},
    {u"ft", Quantity::Distance, kNoPrefix, {0.3048, 0.000189393939393939, 0.000164578833693305, 12, 1,
     0.333333333333333, 3048000000.0, 864}},
    {u"yd", Quantity::Distance, kNoPrefix, {0.9144, 0.000568181818181818, 0.000493736501079914, 36, 3,
     1, 9144000000.0, 2592}},
    {u"ang", Quantity::Distance, kTakesPrefix, {1e-10, 6.21371192237334e-14, 5.39956803455724e-14,
     3.93700787401575e-09, 3.28083989501312e-10, 1.09361329833771e-10, 1, 2.83464566929134e-07}},
    {u"Pica", Quantity::Distance, kNoPrefix, {0.000352777777777778, 2.19205948372615e-07,
     1.90484761219102e-07, 0.0138888888888888, 0.0011574074074074, 0.000385802469135802, 3527777.77777778,
     1}},
    {u"yr", Quantity::Time, kNoPrefix, {1, 365.25, 8766, 525960, 31557600}},
    {u"day", Quantity::Time, kNoPrefix, {0.0027378507871321, 1, 24, 1440, 86400}},
    {u"hr", Quantity::Time, kNoPrefix, {0.000114077116130504, 0.0416666666666667, 1, 60, 3600}},
    {u"mn", Quantity::Time, kNoPrefix, {1.90128526884174e-06, 0.000694444444444444, 0.0166666666666667,
     1, 60}},
    {u"sec", Quantity::Time, kTakesPrefix, {3.16880878140289e-08, 1.15740740740741e-05,
     0.000277777777777778, 0.0166666666666667, 1}},
    {u"Pa", Quantity::Pressure, kTakesPrefix, {1, 9.86923266716013e-06, 0.0075006168270417}},
    {u"atm", Quantity::Pressure, kTakesPrefix, {101325, 1, 760}},
    {u"mmHg", Quantity::Pressure, kTakesPrefix, {133.322368421053, 0.00131578947368421, 1}},
    {u"N", Quantity::Force, kTakesPrefix, {1, 100000, 0.224808943099711}},
    {u"dyn", Quantity::Force, kTakesPrefix, {1e-05, 1, 2.24808943099711e-06}},
    {u"lbf", Quantity::Force, kNoPrefix, {4.4482216152605, 444822.16152605, 1}},
    {u"J", Quantity::Energy, kTakesPrefix, {1, 10000000, 0.239005736137667, 0.238845896627496,
     6.24150636309403e+18, 3.72506121802856e-07, 0.000277777777777778, 23.7303604570562,
     0.000947816987913438}},
    {u"e", Quantity::Energy, kTakesPrefix, {1e-07, 1, 2.39005736137667e-08, 2.38845896627496e-08,
     624150636309.403, 3.72506121802856e-14, 2.77777777777778e-11, 2.37303604570562e-06,
     9.47816987913438e-11}},
    {u"c", Quantity::Energy, kTakesPrefix, {4.184, 41840000, 1, 0.999331231489443, 2.61144626231854e+19,
     1.55856561362315e-06, 0.00116222222222222, 99.2878281523233, 0.00396566627742982}},
    {u"cal", Quantity::Energy, kTakesPrefix, {4.1868, 41868000, 1.00066921606119, 1,
     2.61319388410021e+19, 1.5596086307642e-06, 0.001163, 99.354273161603, 0.00396832016499598}},
    {u"eV", Quantity::Energy, kTakesPrefix, {1.60217733e-19, 1.60217733e-12, 3.82929572179732e-20,
     3.82673480940097e-20, 1, 5.96820863638755e-26, 4.45049258333333e-23, 3.80202455570239e-18,
     1.51857089102379e-22}},
    {u"HPh", Quantity::Energy, kNoPrefix, {2684519.64, 26845196400000.0, 641615.592734226,
     641186.500429923, 1.67554464149109e+25, 1, 745.6999, 63704618.7112468, 2544.43331917927}},
    {u"Wh", Quantity::Energy, kTakesPrefix, {3600, 36000000000.0, 860.420650095602, 859.845227858985,
     2.24694229071385e+22, 0.00134102203849028, 1, 85429.2976454024, 3.41214115648838}},
    {u"flb", Quantity::Energy, kNoPrefix, {0.04214011, 421401.1, 0.0100717280114723, 0.0100649923569313,
     2.63017764706482e+17, 1.56974489484458e-08, 1.17055861111111e-05, 1, 3.99411121305409e-05}},
    {u"BTU", Quantity::Energy, kNoPrefix, {1055.056, 10550560000.0, 252.164435946463, 251.995796312219,
     6.58513873742053e+21, 0.000393014818844834, 0.293071111111111, 25036.8591823799, 1}},
    {u"HP", Quantity::Power, kNoPrefix, {1, 745.6999}},
    {u"W", Quantity::Power, kTakesPrefix, {0.00134102203849028, 1}},
    {u"T", Quantity::Magnetism, kTakesPrefix, {1, 10000}},
    {u"ga", Quantity::Magnetism, kTakesPrefix, {0.0001, 1}},
    {u"tsp", Quantity::Volume, kNoPrefix, {1, 0.333333333333333, 0.166666666666666, 0.0208333333333333,
     0.0104166666666666, 0.00520833333333333, 0.00130208333333333, 0.00492892166666667}},
    {u"tbs", Quantity::Volume, kNoPrefix, {3, 1, 0.5, 0.0625, 0.03125, 0.015625, 0.00390625, 0.014786765}},
    {u"oz", Quantity::Volume, kNoPrefix, {6, 2, 1, 0.125, 0.0625, 0.03125, 0.0078125, 0.02957353}},
    {u"cup", Quantity::Volume, kNoPrefix, {48, 16, 8, 1, 0.5, 0.25, 0.0625, 0.23658824}},
    {u"pt", Quantity::Volume, kNoPrefix, {96, 32, 16, 2, 1, 0.5, 0.125, 0.4731765}},
    {u"qt", Quantity::Volume, kNoPrefix, {192, 64, 32, 4, 2, 1, 0.25, 0.9463529}},
    {u"gal", Quantity::Volume, kNoPrefix, {768, 256, 128, 16, 8, 4, 1, 3.785412}},
    {u"l", Quantity::Volume, kTakesPrefix, {202.884133209664, 67.6280444032214, 33.8140222016107,
     4.22675277520134, 2.11337629827348, 1.05668826079573, 0.264172037284185, 1}},
};
// clang-format on

// Added after the factor; from the row's unit to the column's.
constexpr double kTemperatureOffsets[3][3] = {
    {0, 32, 273.15},
    {-17.7777777777778, 0, 255.372222222222},
    {-273.15, -459.67, 0},
};

// Each letter has its value at the same index of kPrefixValues, so the two change together. Case
// matters: "M" is 1e6 and "m" is 1e-3. Ten is the single letter "e", at index 7.
constexpr std::u16string_view kPrefixLetters = u"EPTGMkhedcmunpfa";
constexpr double kPrefixValues[] = {1e18, 1e15, 1e12, 1e9,  1e6,  1e3,   1e2,   1e1,
                                    1e-1, 1e-2, 1e-3, 1e-6, 1e-9, 1e-12, 1e-15, 1e-18};

// A unit as the user wrote it: "km" is the row of "m" with the prefix 1e3, and "mi" is its own row
// with the prefix 1. The pointer has to point into kUnits, because placeInQuantity subtracts
// addresses within that array.
struct PrefixedUnit {
    const Unit* unit;
    double prefix;

    size_t placeInQuantity() const {
        // The distance from the first row of the same quantity: "yr" is 0, "day" 1 and "sec" 4.
        // The search cannot fail, since the unit's own row has that quantity.
        return unit - std::ranges::find(kUnits, unit->quantity, &Unit::quantity);
    }
};

// Names are compared exactly, with their case: "C" is a temperature and "c" an energy. The result
// points into the static table, or is null for an unknown name.
const Unit* findUnit(std::u16string_view name) {
    const Unit* unit = std::ranges::find(kUnits, name, &Unit::name);
    return unit == std::end(kUnits) ? nullptr : unit;
}

std::optional<PrefixedUnit> resolveUnit(std::u16string_view text) {
    // The whole text is tried first, so a name of the table is taken as it stands and is not split
    // into a prefix and a rest.
    if (const Unit* unit = findUnit(text)) return PrefixedUnit{unit, 1};
    // front() must not be called on an empty text, and substr(1) would throw for it.
    if (text.empty()) return std::nullopt;
    const size_t prefix = kPrefixLetters.find(text.front());
    // For a single letter such as "k" the rest is empty. No row has an empty name, so a prefix
    // alone is not a unit.
    const Unit* unit = findUnit(text.substr(1));
    // These tests have to come before the return below: npos must not index kPrefixValues, and a
    // null unit must not be read.
    if (prefix == kPrefixLetters.npos || !unit || unit->prefixing == kNoPrefix) return std::nullopt;
    return PrefixedUnit{unit, kPrefixValues[prefix]};
}

// Takes the number to the target unit with one factor from the source row, and for temperatures
// one offset. There is no step through a base unit, which is why each row holds a factor for every
// unit of its quantity.
xlsEvaluator Convert(FunctionCall& call) {
    const double number = call.number(0);
    // The text may be a temporary, as the result holds only a pointer into kUnits and a number,
    // not a view of the name.
    const auto from = resolveUnit(call.text(1).view());
    const auto to = resolveUnit(call.text(2).view());
    // Newer programs support more units.
    if (!from || !to) return Unavailable(call);
    // Both units are known here but measure different things, as with "m" and "sec". Without this
    // test the target's place would pick a factor of an unrelated unit, or one of the zeros at the
    // end of a row.
    if (from->unit->quantity != to->unit->quantity) return CellError::NA;

    // The place of the target among its rows is the column to read in the source row. From "km" to
    // "mi" it is 1, the second factor of "m".
    const size_t target = to->placeInQuantity();
    // Other quantities share their zero point and need no offset. The rows and columns of the
    // offsets follow the temperature rows of kUnits: "C", "F", "K".
    const double offset = from->unit->quantity == Quantity::Temperature
                              ? kTemperatureOffsets[from->placeInQuantity()][target]
                              : 0;
    // The order matters for temperatures: the source prefix scales the number before the offset is
    // added, and the target prefix divides the sum. 100 "C" to "F" is 100 * 1.8 + 32 = 212; 1 "kK"
    // to "C" is 1000 - 273.15 = 726.85; 0 "C" to "mK" is 273.15 / 0.001 = 273150. Without an
    // offset, 5 "km" to "mi" is 5 * 0.000621371 * 1000, about 3.107.
    return (number * from->unit->factors[target] * from->prefix + offset) / to->prefix;
}

// Exactly three arguments are allowed, so Convert reads all of them without fallbacks.
constexpr xlsFunctionDef kFunctions[] = {
    {"CONVERT", kUserFunction, 3, 3, "V", Convert},
};

}  // namespace

FunctionTable UnitFunctions() { return kFunctions; }

}  // namespace kx::sheet
