// Walks a binary presentation without the reader's leniency: whatever does not add up is a fault.
#pragma once

#include <string>
#include <vector>

namespace kx::ppt {

struct WalkedDeck {
    std::string faults;               // a line each
    std::vector<std::string> slides;  // whole records, in their order
    std::vector<std::string> masters;
    size_t pictures = 0;
};

WalkedDeck WalkStrictly(const std::string& path);

}  // namespace kx::ppt
