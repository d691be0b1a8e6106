#include "engine/jni/platform_queries.h"

#include "engine/jni/listener.h"

namespace kx {
namespace {

using Numbers = std::vector<int32_t>;
using Texts = std::vector<std::string>;

class ListenerQueries : public AppQueries {
public:
    std::optional<ResourceText> BNativeOnGetResStringID(int32_t id) override {
        auto text = CallListener<"OnGetResStringID", std::optional<std::u16string>>(id);
        if (!text) return {};
        return ResourceText{std::move(*text), CallListener<"OnIsHintTextID", bool>(id)};
    }
    std::string BNativeGetBGImgPath(int32_t index) override {
        return CallListener<"GetBGImgPath", std::string>(index);
    }
    bool BNativeIsForegroundDrawing() override { return CallListener<"IsForegroundDrawing", bool>(); }
    void OnNotify(int32_t code) override { CallListener<"OnNotify">(code); }

    void BNativeOnSetSheetScrollIInfo(const std::array<int32_t, 5>& v) override {
        CallListener<"OnSetSheetScrollIInfo">(v[0], v[1], v[2], v[3], v[4]);
    }
    SheetScrollInfo BNativeOnGetSheetScrollIInfo() override {
        SheetScrollInfo info;
        const auto values = CallListener<"OnGetSheetScrollIInfo", Numbers>();
        std::copy_n(values.begin(), std::min(values.size(), std::size(info.values)), info.values);
        return info;
    }
    void BNativeOnSetFormulaFieldSelection(FormulaFieldSelection selection) override {
        CallListener<"OnSetFormulaFieldSelection">(selection.start, selection.end);
    }
    std::optional<FormulaFieldSelection> BNativeOnGetFormulaFieldSelection() override {
        const auto values = CallListener<"OnGetFormulaFieldSelection", Numbers>();
        if (values.size() < 2) return {};
        return FormulaFieldSelection{values[0], values[1]};
    }
    void BNativeOnSetFormulaFieldText(const std::string& text) override {
        CallListener<"OnSetFormulaFieldText">(text);
    }
    std::string BNativeOnGetFormulaFieldText() override {
        return CallListener<"OnGetFormulaFieldText", std::string>();
    }
    void BNativeOnSetNameBoxText(const std::string& text) override { CallListener<"OnSetNameBoxText">(text); }

    Texts BNativeGetSystemFontPathArray() override { return CallListener<"GetFontFileList", Texts>(); }
    Texts BNativeGetCustomFontDataPathArray() override { return CallListener<"GetCustomFontPaths", Texts>(); }
    std::vector<uint8_t> BNativeGetCustomFontDataArray(const std::string& path) override {
        return CallListener<"GetCustomFontData", std::vector<uint8_t>>(path);
    }
};

}  // namespace

AppQueries& JavaQueries() {
    static auto& queries = *new ListenerQueries;
    return queries;
}

}  // namespace kx
