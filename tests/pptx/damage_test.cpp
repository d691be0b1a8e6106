/*
 * Runs spoiled copies of four stored decks through ShowLooseDeck, and those of the slide deck also
 * through SaveLooseDeck; neither test compares a result itself.
 */
#include <gtest/gtest.h>

#include "tests/pptx/loose_deck.h"
#include "tests/support/spoiled_xml.h"

namespace kx::pptx {
namespace {

TEST(PptxDamage, AnyValueCanStandInAnyAttribute) {
    for (const std::string name : {"slide", "tree", "cycle", "list"})
        ReadSpoiledCopies("pptx/" + name + ".pptx_parts", ShowLooseDeck);
}

TEST(PptxDamage, AnyOfThoseCanBeEditedAndSaved) { ReadSpoiledCopies("pptx/slide.pptx_parts", SaveLooseDeck); }

}  // namespace
}  // namespace kx::pptx
