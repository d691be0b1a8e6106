// XML that stays well-formed but says nonsense gets past the parser, which stops most random damage.
#pragma once

#include <fstream>
#include <random>
#include <string>

namespace kx {

// Hands `read` many copies of a file of tests/data, each with a few attribute values replaced.
template <typename Read>
void ReadSpoiledCopies(const std::string& name, const Read& read) {
    static const char* const kValues[] = {"",   "0",          "1",           "-1",     "9",   "65536",
                                          "@1", "2147483647", "-2147483648", "1e30pt", "0,0", "99999999999"};
    std::ifstream file(std::string(KX_TEST_DATA) + "/" + name, std::ios::binary);
    const std::string seed(std::istreambuf_iterator<char>(file), {});
    if (seed.find("=\"") == std::string::npos) throw std::runtime_error("no attributes in " + name);
    std::mt19937 random(1);
    for (int round = 0; round < 100; ++round) {
        std::string text = seed;
        for (int i = 0; i < 6; ++i) {
            const size_t start = std::min(text.find("=\"", random() % text.size()), text.rfind("=\"")) + 2;
            text.replace(start, text.find('"', start) - start, kValues[random() % std::size(kValues)]);
        }
        read(text);
    }
}

}  // namespace kx
