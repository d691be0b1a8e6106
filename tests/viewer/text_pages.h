// A document of a few pages with text on them, open and with its first page current, without the engine loop.
#pragma once

#include <string>
#include <vector>

#include "engine/viewer/view/context.h"
#include "tests/viewer/view_of_page.h"

namespace kx {

// They are below each other, an inch apart.
using PageTexts = std::vector<std::u16string>;

class TextPages : public ViewOfPage {
public:
    explicit TextPages(std::vector<PageTexts> pages, VxPoint screen = {480, 800});

    // Shows this page, as the app would have it.
    void goTo(int32_t page);
};

}  // namespace kx
