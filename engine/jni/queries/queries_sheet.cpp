// The open workbook: its sheets, the selected cells and their comments, and the selected chart.

#include "engine/api/exports/sheet_queries.h"
#include "engine/jni/natives.h"
#include "engine/jni/records/sheet_records.h"
#include "engine/jni/result_dispatch.h"

namespace kx {

void AddSheetQueries(NativeTable& natives) {
    natives.add<VxGetSheetCount>("IGetSheetCount");
    natives.add<VxGetSheetNameList>("IGetSheetNameList");
    natives.add<VxGetCurrentSheetIndex>("IGetCurrentSheetIndex");
    natives.add("IGetSheetInfo",
                [](Record<VxSheetInfo> info, int32_t index) { info.fill(VxGetSheetInfo(index)); });

    natives.add<VxGetCellType>("IGetCellType");
    natives.add<Fill<VxGetCellInfo>>("IGetCellInfo");
    natives.add<Fill<VxGetFormatInfo>>("IGetFormatInfo");

    natives.add("IGetSortRange", [](Record<SheetRange> range, ByteFlag extend) -> Flag {
        const std::optional<CellRange> cells = VxGetSortRange(extend);
        range.fill({cells.value_or(CellRange{})});
        return cells.has_value();
    });
    natives.add("ISetSortRange", [](Record<SheetRange> range) {
        if (range) VxSetSortRange(range.read().cells);
    });
    natives.add<AsInt<VxCanExtendSortRange>>("ICanExtendSortRange");
    natives.add<VxIsRunningAutoFilter>("ISheetFilterIsRunning");

    natives.add<VxGetCommentText>("IGetCommentText");
    natives.add("IGetNextCommentText", [] { return VxGetNextCommentText(BEventProcess); });
    natives.add("IGetPrevCommentText", [] { return VxGetPrevCommentText(BEventProcess); });
    natives.add("IGetCurCommentPos",
                [](Record<VxRect> place) { place.fill(VxGetCurCommentPos().value_or(VxRect(0, 0, 0, 0))); });

    natives.add<Fill<VxGetChartInfo>>("IGetChartInfo");
    natives.add<Fill<VxGetChartTitleInfo>>("IGetChartTitleInfo");
    natives.add<Fill<VxGetChartAxesInfo>>("IGetChartAxesInfo");
    natives.add<Fill<VxGetChartDataLabelInfo>>("IGetChartDataLabelInfo");
    natives.add<Fill<VxGetChartFontInfo>>("IGetChartFontData");
}

}  // namespace kx
