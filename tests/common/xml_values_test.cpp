/*
 * Checks how attribute strings become values, and that a string which is no such value gives
 * nullopt instead of a default.
 */
#include "engine/common/xml/xml_values.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(XmlValues, BooleansHaveSeveralSpellings) {
    for (const char* yes : {"1", "true", "True", "on", " t "}) EXPECT_EQ(ParseBoolean(yes), true) << yes;
    for (const char* no : {"0", "false", "off", "f"}) EXPECT_EQ(ParseBoolean(no), false) << no;
    for (const char* neither : {"", "2", "yes"}) EXPECT_EQ(ParseBoolean(neither), std::nullopt) << neither;
}

// Fractions are cut off towards zero, so -12.7 gives -12, and what is too large becomes the upper
// bound: 40 within 0 to 8 gives 8.
TEST(XmlValues, NumbersStayWithinTheirBounds) {
    EXPECT_EQ(ParseBounded("-12.7"), -12);
    EXPECT_EQ(ParseBounded("99999999999999"), INT32_MAX);
    EXPECT_EQ(ParseBounded("40", 0, 8), 8);
    EXPECT_EQ(ParseBounded("auto"), std::nullopt);
    EXPECT_EQ(ParseHexNumber("FFFFFFFE"), 0xFFFFFFFEu);
    EXPECT_EQ(ParseHexNumber("auto"), std::nullopt);
}

// A number without a unit counts in the first unit passed, here emu. A twip is 635 of them, so
// "1270" gives 2.
TEST(XmlValues, LengthsKeepFractionAndUnit) {
    const Named<double> twips[] = {{"2.5in", 3600}, {"2.54cm", 1440}, {"25.4mm", 1440}, {"-.5pt", -10},
                                   {"1pc", 240},    {"96px", 1440},   {"1270", 2},      {"635emu", 1}};
    for (auto [text, expected] : twips)
        EXPECT_NEAR(ParseLength(text, LengthUnit::emu, LengthUnit::twip).value_or(0), expected, 1e-6) << text;
    EXPECT_EQ(ParseLength("50%", LengthUnit::emu, LengthUnit::twip), std::nullopt);
}

// Asking for w:val has to pass over xmlns:val and take ns0:val, while r:id must not give the 1 of
// w:id, which comes earlier.
TEST(XmlValues, AttributesAreFoundByNameUnderAnyPrefix) {
    const char* pairs[] = {"xmlns:val", "urn:x", "ns0:val", "37.5%", "w:id", "1", "r:id", "rId7", nullptr};
    AttributeReader attributes{XmlAttributes(pairs)};
    EXPECT_EQ(attributes.percentage("w:val"), 37500);
    EXPECT_EQ(attributes.text("r:id"), "rId7");
    EXPECT_EQ(attributes.find("id"), std::nullopt);
}

}  // namespace
}  // namespace kx
