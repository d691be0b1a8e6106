// The selected drawing objects, table cells and chart of a text or slide.

#include "engine/api/exports/editor_queries.h"
#include "engine/api/loop/gui_event.h"
#include "engine/jni/natives.h"
#include "engine/jni/records/editor_records.h"
#include "engine/jni/result_dispatch.h"

namespace kx {

void AddObjectQueries(NativeTable& natives) {
    natives.add<Fill<VxGetXWPGrapAttrInfo_Editor>>("IGetXWPGrapAttrInfo");
    natives.add<VxGetTextWrap_Editor>("IGetTextWrapType");
    natives.add("IGetMultiSelectPointInfo",
                [](int32_t index, OutputArray<int32_t> points) { points.fill(VxGetMultiPointInfo(index)); });
    natives.add("IGetXwpChart", [](Record<TextChartEvent> chart) {
        chart.fill(VxGetXWPChartData_Editor());
        return true;
    });
    natives.add<VxGetChartStyle_Editor>("IGetXWPChartStyle");

    natives.add<Fill<VxGetXWPSplitCellMaxNum_Editor>>("IGetXWPSplitCellMaxNum");
    natives.add<Fill<VxGetCellProperty_Editor>>("IGetCellProperty");
    natives.add<Fill<VxGetBorderProerty_Editor>>("IGetBorderProperty");
    natives.add<VxGetXWPCellStatusInfo_Editor>("IGetXWPCellStatusInfo");
    natives.add("ICanCellDelete", [] { return VxCanCellDelete_Editor() != 0; });

    natives.add<AsInt<VxIsPenDataForSlideShow>>("IIsPenDataForSlideShow");
    natives.add("IDeletePenDataForSlideShow", [] {
        if (!VxIsPenDataForSlideShow()) return;
        VxDeletePenDataForSlideShow();
        VxSetGUIEvent({EventCode::redrawEditPage, {}}, BEventProcess);  // the show stays at this slide
    });
}

}  // namespace kx
