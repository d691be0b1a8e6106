#include "engine/api/protocol/edit_results.h"

#include <span>

namespace kx {

namespace {

struct CodeRange {
    int first;
    int last;
    int result;  // of the first; the others follow
};

// All others keep their code.
constexpr CodeRange kEditResults[] = {
    {262, 264, 261},    {265, 271, 264},    {272, 298, 265},    {299, 305, 293},    {306, 306, 289},
    {307, 307, 282},    {336, 336, 280},    {338, 339, 262},    {512, 518, 513},    {568, 569, 579},
    {1286, 1286, 1283}, {1295, 1297, 1287}, {1298, 1298, 1297}, {1300, 1300, 1298},
};

// All others have no answer.
constexpr CodeRange kSheetResults[] = {
    {30, 30, 37},    {256, 257, 256}, {261, 261, 512}, {262, 264, 261}, {272, 273, 265}, {275, 289, 268},
    {294, 294, 287}, {299, 299, 293}, {302, 303, 296}, {307, 307, 282}, {336, 336, 280}, {768, 791, 768},
    {794, 797, 794}, {798, 798, 800}, {800, 800, 798}, {801, 801, 803},
};

std::optional<ResultCode> Find(std::span<const CodeRange> ranges, MessageCode message) {
    const int code = Number(message);
    for (const CodeRange& range : ranges) {
        if (range.first <= code && code <= range.last) return ResultCodeOf(range.result + code - range.first);
    }
    return {};
}

}  // namespace

ResultCode EditResultCode(MessageCode message) {
    return Find(kEditResults, message).value_or(ResultCodeOf(Number(message)));
}

std::optional<ResultCode> SheetResultCode(MessageCode message) {
    const bool isAlignment = 265 <= Number(message) && Number(message) <= 271;
    return isAlignment ? ResultCodeOf(264) : Find(kSheetResults, message);
}

}  // namespace kx
