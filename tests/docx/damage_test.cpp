// Parts that stay well-formed but say nonsense get past the XML parser, which stops most random damage.
#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "tests/docx/loose_parts.h"

namespace kx {
namespace {

std::string ReadSeed(const std::string& name) {
    std::ifstream file(std::string(KX_TEST_DATA) + "/docx/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void SpoilAValue(std::string& text, std::mt19937& random) {
    static const char* const kValues[] = {"",   "0",          "1",           "-1",     "9",   "65536",
                                          "@1", "2147483647", "-2147483648", "1e30pt", "0,0", "99999999999"};
    const size_t equals = std::min(text.find("=\"", random() % text.size()), text.rfind("=\""));
    const size_t start = equals + 2;
    text.replace(start, text.find('"', start) - start, kValues[random() % std::size(kValues)]);
}

TEST(DocxDamage, AnyValueCanStandInAnyAttribute) {
    std::mt19937 random(1);
    for (const char* name : {"text.docx_parts", "drawings.docx_parts"}) {
        const std::string seed = ReadSeed(name);
        ASSERT_NE(seed.find("=\""), std::string::npos);
        for (int round = 0; round < 100; ++round) {
            std::string text = seed;
            for (int i = 0; i < 6; ++i) SpoilAValue(text, random);
            ShowLooseParts(text);
        }
    }
}

}  // namespace
}  // namespace kx
