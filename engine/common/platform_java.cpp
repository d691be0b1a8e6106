#include "engine/common/platform_java.h"

#include <algorithm>
#include <memory>

#include "engine/common/task/task.h"

namespace kx {
namespace {

constexpr size_t kMaxFontFiles = 30;
constexpr size_t kMaxFontsInMemory = 60;

AppQueries noApp;
AppQueries* app = &noApp;
std::vector<std::vector<uint8_t>> fontsInMemory;

// The answer is shared with the main task, for the asking one may be ended meanwhile.
template <typename Question>
auto Ask(Question question) {
    auto answer = std::make_shared<decltype(question(*app))>();
    RunOnMainTask([=] { *answer = question(*app); });
    return std::move(*answer);
}

template <typename Message>
void Tell(Message message) {
    RunOnMainTask([=] { message(*app); });
}

}  // namespace

void SetAppQueries(AppQueries* queries) { app = queries ? queries : &noApp; }

std::optional<ResourceText> LoadResString(int32_t id) {
    return Ask([=](AppQueries& app) { return app.resourceText(id); });
}
std::string GetBackgroundImagePath(int32_t index) {
    return Ask([=](AppQueries& app) { return app.backgroundImagePath(index); });
}
bool IsForegroundDrawing() {
    return Ask([](AppQueries& app) { return app.isForegroundDrawing(); });
}
void BCoreNotify(int32_t code) {
    Tell([=](AppQueries& app) { app.notify(code); });
}

void BOnSetSheetScrollIInfo(const std::array<int32_t, 5>& values) {
    Tell([=](AppQueries& app) { app.setSheetScrollInfo(values); });
}
SheetScrollInfo BOnGetSheetScrollIInfo() {
    return Ask([](AppQueries& app) { return app.sheetScrollInfo(); });
}
void BOnSetFormulaFieldSelection(FormulaFieldSelection selection) {
    Tell([=](AppQueries& app) { app.setFormulaFieldSelection(selection); });
}
std::optional<FormulaFieldSelection> BOnGetFormulaFieldSelection() {
    return Ask([](AppQueries& app) { return app.formulaFieldSelection(); });
}
void BOnSetFormulaFieldText(const std::string& text) {
    Tell([=](AppQueries& app) { app.setFormulaFieldText(text); });
}
std::string BOnGetFormulaFieldText() {
    return Ask([](AppQueries& app) { return app.formulaFieldText(); });
}
void BOnSetNameBoxText(const std::string& text) {
    Tell([=](AppQueries& app) { app.setNameBoxText(text); });
}

std::vector<SystemFont> GetSystemFontInfo() {
    std::vector<SystemFont> fonts;
    for (std::string& path : Ask([](AppQueries& app) { return app.fontFiles(); })) {
        if (fonts.size() < kMaxFontFiles) fonts.push_back({std::move(path), {}});
    }
    for (const auto& bytes : fontsInMemory) fonts.push_back({{}, bytes});
    return fonts;
}

void impNativeInitSystemFontMemory() {
    impNativeClearSystemFontMemory();
    auto paths = Ask([](AppQueries& app) { return app.customFontPaths(); });
    paths.resize(std::min(paths.size(), kMaxFontsInMemory));
    for (const std::string& path : paths) {
        auto bytes = Ask([=](AppQueries& app) { return app.customFontData(path); });
        if (!bytes.empty()) fontsInMemory.push_back(std::move(bytes));
    }
}

void impNativeClearSystemFontMemory() { fontsInMemory.clear(); }

}  // namespace kx
