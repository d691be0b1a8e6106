#include "engine/sheet/layout/paper.h"

#include <algorithm>
#include <utility>

#include "engine/sheet/model/page_setup.h"

namespace kx::sheet {

VxPoint getPaperSize(const xlsPageSetup& setup) {
    // The paper codes of [MS-XLS] 2.4.257, from letter to A6.
    static constexpr std::pair<uint16_t, VxPoint> kPapers[] = {
        {1, {12240, 15840}},  {2, {12240, 15840}},  {3, {15840, 24480}},  {4, {24480, 15840}},
        {5, {12240, 20160}},  {6, {7920, 12240}},   {7, {10440, 15120}},  {8, {16838, 23811}},
        {11, {8391, 11906}},  {12, {14570, 20636}}, {13, {10318, 14570}}, {14, {12240, 18720}},
        {17, {15840, 24480}}, {66, {23811, 33676}}, {70, {5953, 8391}},
    };
    constexpr VxPoint kA4{11906, 16838};  // also for papers that only a printer knows
    const auto* paper = std::ranges::find(kPapers, setup.paperSize, &std::pair<uint16_t, VxPoint>::first);
    const VxPoint size = paper == std::end(kPapers) ? kA4 : paper->second;
    return setup.landscape ? VxPoint(size.y, size.x) : size;
}

}  // namespace kx::sheet
