// Whatever is done to a document, laying out what changed gives the same as laying out all of it afresh.
#include <gtest/gtest.h>

#include <cstdlib>
#include <optional>

#include "engine/xwp/model/tracked_place.h"
#include "tests/xwp/layout/random_document.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

using enum RandomDocument::Feature;

// The features are RandomDocument bits joined with |, and 0 stands for none of them. The name
// becomes part of the test's name, where GoogleTest takes only letters, digits and underscores and
// wants no name twice.
struct Case {
    const char* name;
    uint32_t features;
    bool isCramped = false;  // no letter fits a column, and no row a page
};
// GoogleTest finds this by argument lookup; without it a failure would show a Case as raw bytes.
void PrintTo(const Case& test, std::ostream* out) { *out << test.name; }
class EditsOfAnyKind : public testing::TestWithParam<Case> {};

// Shows where two long texts part.
std::string FirstDifference(const std::string& a, const std::string& b) {
    // The mismatch stops at the end of the shorter text at the latest, so from lies within both
    // and substr can't throw. A difference at 1000 shows 600 to 1299 of either text, one at 250
    // shows them from 0.
    const size_t at = std::ranges::mismatch(a, b).in1 - a.begin(), from = at < 400 ? 0 : at - 400;
    return a == b ? "" : a.substr(from, 700) + "\n\n... but afresh ...\n\n" + b.substr(from, 700);
}

// Reflows one document after each edit and keeps a dump after every eighth, then builds the
// document anew for each round and lays it out once. A failed ASSERT leaves this function alone,
// so the caller still goes on to its next seed.
void CompareWithFreshLayout(uint32_t seed, uint32_t features, bool isCramped) {
    constexpr int32_t kRounds = 4, kEditsPerRound = 8;
    std::vector<std::string> dumps;
    {
        RandomDocument document(seed, features, isCramped);
        document.layOut();
        for (int32_t i = 1; i <= kRounds * kEditsPerRound; ++i) {
            const auto [first, last, frame] = document.edit();
            // Picked after the edit and before the reflow, so that what is checked below is the
            // work of the reflow alone.
            const TrackedPlace caret(document.pickPlace());
            const CTextChar atCaret = *caret.getChar();
            const std::u16string text = document.allText();
            frame ? reflowAroundFrame(document, *frame) : reflowRange(document, first, last);
            // A reflow may break lines and pages anew but must not lose, add or reorder a
            // character.
            ASSERT_TRUE(document.allText() == text) << "edit " << i;
            ASSERT_TRUE(caret.getChar() && *caret.getChar() == atCaret) << "edit " << i;
            // Edits 8, 16, 24 and 32 fill dumps[0] to dumps[3], which the rounds below read as
            // round - 1.
            if (i % kEditsPerRound == 0) dumps.push_back(DumpOf(document));
        }
    }
    for (int32_t round = 1; round <= kRounds; ++round) {
        RandomDocument fresh(seed, features, isCramped);
        // One seed gives the same edits only if the same calls come in the same order, so a place
        // is picked here too, though its result is dropped. It also means that an edit may not
        // depend on how the text is laid out at the time.
        for (int32_t i = 0; i < round * kEditsPerRound; ++i) fresh.edit(), fresh.pickPlace();
        const std::u16string text = fresh.allText();
        fresh.layOut();
        ASSERT_TRUE(fresh.allText() == text);
        const std::string difference = FirstDifference(dumps[round - 1], DumpOf(fresh));
        ASSERT_TRUE(difference.empty()) << "round " << round << "\n" << difference;
    }
}

// KX_LAYOUT_SEEDS: how many seeds, from KX_LAYOUT_SEED on.
TEST_P(EditsOfAnyKind, GiveTheLayoutOfAFreshDocument) {
    const auto numberFrom = [](const char* name, uint32_t otherwise) {
        const char* value = std::getenv(name);
        // Text that isn't a number reads as 0 in atoi; as a count, that runs no seed at all.
        return value ? static_cast<uint32_t>(std::atoi(value)) : otherwise;
    };
    const uint32_t first = numberFrom("KX_LAYOUT_SEED", 1), count = numberFrom("KX_LAYOUT_SEEDS", 6);
    for (uint32_t seed = first; seed < first + count; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        CompareWithFreshLayout(seed, GetParam().features, GetParam().isCramped);
    }
}

constexpr uint32_t kAll = kKeepRules | kSections | kObjects | kFootnotes | kTables;
// kVertical, kMixtures and kContinuous are left out, so they are tested only where a case below
// names them.
constexpr uint32_t kEverything = kAll | kFormats | kPlaces | kParagraphs | kLooks;
INSTANTIATE_TEST_SUITE_P(, EditsOfAnyKind,
                         testing::Values(Case{"Text", 0}, Case{"KeepRules", kKeepRules},
                                         Case{"Sections", kSections}, Case{"Objects", kObjects},
                                         Case{"Footnotes", kFootnotes}, Case{"Tables", kTables},
                                         Case{"KeptRows", kKeepRules | kTables},
                                         Case{"KeptObjects", kKeepRules | kObjects}, Case{"All", kAll},
                                         Case{"Cramped", kAll, true}, Case{"Vertical", kAll | kVertical},
                                         Case{"Formats", kAll | kFormats}, Case{"Places", kObjects | kPlaces},
                                         Case{"Looks", kTables | kLooks}, Case{"Everything", kEverything},
                                         Case{"NoNotes", kEverything & ~uint32_t{kFootnotes}},
                                         Case{"Mixtures", kEverything | kMixtures},
                                         Case{"Continuous", kObjects | kTables | kContinuous}),
                         [](const auto& test) { return test.param.name; });

// A frame behind the text of three pages decides where the first of them ends.
TEST(RareEdits, GiveTheLayoutOfAFreshDocument) {
    // These are the features of the NoNotes case, but with a fixed seed, which runs whatever the
    // environment variables say.
    CompareWithFreshLayout(770044, kEverything & ~uint32_t{kFootnotes}, false);
}

}  // namespace
}  // namespace kx
