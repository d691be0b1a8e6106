/*
 * Runs ShowLooseParts through ReadSpoiledCopies on two stored sets of parts; the test itself
 * compares no results.
 */
#include <gtest/gtest.h>

#include "tests/docx/loose_parts.h"
#include "tests/support/spoiled_xml.h"

namespace kx {
namespace {

TEST(DocxDamage, AnyValueCanStandInAnyAttribute) {
    for (const char* name : {"docx/text.docx_parts", "docx/drawings.docx_parts"})
        ReadSpoiledCopies(name, ShowLooseParts);
}

}  // namespace
}  // namespace kx
