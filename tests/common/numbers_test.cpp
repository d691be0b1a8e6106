#include "engine/common/numbers.h"

#include <gtest/gtest.h>

#include "engine/common/maths.h"

namespace kx {
namespace {

TEST(Numbers, RoundAsThePhoneDoes) {
    struct Case {
        const char* what;
        int64_t made, expected;
    };
    for (auto [what, made, expected] : std::initializer_list<Case>{
             {"too large", ToInt(1e12), INT32_MAX},
             {"not a number", ToInt(NAN), 0},
             {"half away from zero", MulDivRound(3, 1, 2), 2},
             {"half away from zero, below it", MulDivRound(-3, 1, 2), -2},
             {"by zero", MulDivRound(-3, 1, 0), 0},
             {"a wide product", MulDivRound(INT32_MAX, 1440, 914400), 3381864},
             {"an inch", TwipsToPixels(1440, 96, 100), 96},
             {"an inch back", PixelsToTwips(96, 96, 100), 1440},
             {"half up", DivRoundF(15, 10), 2},
             {"below half", DivRoundF(14, 10), 1},
             {"one turn stays", WrapAngle16ths(5760), 5760},
             {"more than a turn", WrapAngle16ths(-5761), -1},
         }) {
        EXPECT_EQ(made, expected) << what;
    }
    EXPECT_EQ(FixedToDouble(static_cast<int32_t>(0xFFFE8000)), -1.5);
}

TEST(Numbers, ReadFromText) {
    EXPECT_EQ(ParseDecimal("abc-12x"), -12);
    EXPECT_EQ(ParseDecimalW(u"no digits"), 0);
    EXPECT_EQ(ParseHex("0x1F"), 0);
    EXPECT_EQ(ParseHex("#FFaa01"), 0xFFAA01);
    EXPECT_EQ(IntToString(-255), "-255");
    EXPECT_EQ(IntToString(-255, 16), "ffffff01");
    struct Case {
        const char* text;
        double value;
        size_t end;
    };
    for (auto [text, value, end] : std::initializer_list<Case>{
             {"  -1.5e2 x", -150, 8},
             {"+.5", 0.5, 3},
             {"0.0,1", 0, 3},
             {"12pt", 12, 2},
             {"3e", 3, 1},
             {"0.1", 0.1, 3},
             {"1e2000", 0, 0},
             {"--1", 0, 0},
             {"inf", 0, 0},
             {"", 0, 0},
         }) {
        size_t found = 99;
        EXPECT_EQ(StrToDouble(text, &found), value) << text;
        EXPECT_EQ(found, end) << text;
    }
}

// The approximations stay within their known distance of the true functions, wherever the argument lies.
TEST(Maths, ApproximatesTheTrueFunctions) {
    for (double x = -100; x < 100; x += 0.173) {
        EXPECT_NEAR(SinApprox(x), std::sin(x), 1e-8) << x;
        EXPECT_NEAR(CosApprox(x), std::cos(x), 1e-8) << x;
        EXPECT_NEAR(ArcTanApprox(x), std::atan(x), 1e-7) << x;
        EXPECT_NEAR(ArcTan2(x, 3), std::atan2(x, 3), 1e-7) << x;
        EXPECT_NEAR(ArcTan2(x, -3), std::atan2(x, -3), 1e-7) << x;
        EXPECT_NEAR(ArcSin(x / 100), std::asin(x / 100), 1e-14) << x;
        EXPECT_NEAR(ArcCos(x / 100), std::acos(x / 100), 1e-14) << x;
        EXPECT_NEAR(LogNatural(std::exp(x)), x, 1e-9) << x;
        EXPECT_NEAR(Log10Approx(std::exp(x)), x / std::log(10), 1e-6) << x;
    }
    EXPECT_EQ(LogNatural(8), 3 * 0.693147180559945);
    EXPECT_EQ(SinApprox(1e300), SinApprox(1e300)) << "ends";
}

TEST(Maths, HasAValueEverywhere) {
    EXPECT_EQ(ArcTan2(1, 0), kPi / 2);
    EXPECT_EQ(ArcTan2(0, -1), kPi);
    EXPECT_EQ(LogNatural(-1), 0);
    EXPECT_EQ(ArcSin(2), 0);
    EXPECT_EQ(SqrtNewton(-4), 0);
    EXPECT_EQ(PowD(-8, 1.0 / 3), 0);
    EXPECT_EQ(PowD(2, 10), 1024);
    EXPECT_EQ(PowD(2, -1), 0.5);
    EXPECT_EQ(PowD(0, -1), 0x1.ffffffffffffdp+1023);
    EXPECT_EQ(PowD(-10, 999), -0x1.ffffffffffffdp+1023);
}

}  // namespace
}  // namespace kx
