#include "engine/common/platform_java.h"

#include <algorithm>
#include <functional>
#include <memory>

#include "engine/common/app_fonts.h"
#include "engine/common/task/task.h"

namespace kx {
namespace {

constexpr size_t kMaxFontFiles = 30;
constexpr size_t kMaxFontsInMemory = 60;

AppQueries noApp;
AppQueries* app = &noApp;
std::vector<std::shared_ptr<const std::vector<uint8_t>>> fontsInMemory;
int openQuestions = 0;

// All calls of the app go through here.
void CallApp(const std::function<void(AppQueries&)>& call) {
    AppQuestion question;
    call(*app);
}

// The result is shared between both tasks, because the calling one may be aborted before it arrives.
template <typename Question>
auto Ask(Question question) {
    auto answer = std::make_shared<decltype(question(*app))>();
    RunOnMainTask([=] { CallApp([&](AppQueries& app) { *answer = question(app); }); });
    return std::move(*answer);
}

template <typename Message>
void Notify(Message message) {
    RunOnMainTask([=] { CallApp(message); });
}

}  // namespace

bool IsAppAnswering() { return openQuestions > 0; }

AppQuestion::AppQuestion() { ++openQuestions; }
AppQuestion::~AppQuestion() { --openQuestions; }

void SetAppQueries(AppQueries* queries) { app = queries ? queries : &noApp; }

std::optional<ResourceText> LoadResString(int32_t id) {
    return Ask([=](AppQueries& app) { return app.BNativeOnGetResStringID(id); });
}
std::string GetBackgroundImagePath(int32_t index) {
    return Ask([=](AppQueries& app) { return app.BNativeGetBGImgPath(index); });
}
bool IsForegroundDrawing() {
    return Ask([](AppQueries& app) { return app.BNativeIsForegroundDrawing(); });
}
void BCoreNotify(int32_t code) {
    Notify([=](AppQueries& app) { app.OnNotify(code); });
}

std::u16string DecodeToUnicode(int32_t codePage, std::string_view text) {
    const NoYield whole;
    return Ask(
        [=, text = std::string(text)](AppQueries& app) { return app.DecodeToUnicode(codePage, text); });
}
std::string EncodeToAscii(int32_t codePage, std::u16string_view text) {
    const NoYield whole;
    return Ask(
        [=, text = std::u16string(text)](AppQueries& app) { return app.EncodeToAscii(codePage, text); });
}

void BOnSetSheetScrollIInfo(const std::array<int32_t, 5>& values) {
    Notify([=](AppQueries& app) { app.BNativeOnSetSheetScrollIInfo(values); });
}
SheetScrollInfo BOnGetSheetScrollIInfo() {
    return Ask([](AppQueries& app) { return app.BNativeOnGetSheetScrollIInfo(); });
}
void BOnSetFormulaFieldSelection(FormulaFieldSelection selection) {
    Notify([=](AppQueries& app) { app.BNativeOnSetFormulaFieldSelection(selection); });
}
std::optional<FormulaFieldSelection> BOnGetFormulaFieldSelection() {
    return Ask([](AppQueries& app) { return app.BNativeOnGetFormulaFieldSelection(); });
}
void BOnSetFormulaFieldText(const std::string& text) {
    Notify([=](AppQueries& app) { app.BNativeOnSetFormulaFieldText(text); });
}
std::string BOnGetFormulaFieldText() {
    return Ask([](AppQueries& app) { return app.BNativeOnGetFormulaFieldText(); });
}
void BOnSetNameBoxText(const std::string& text) {
    Notify([=](AppQueries& app) { app.BNativeOnSetNameBoxText(text); });
}

std::vector<SystemFont> GetSystemFontInfo() {
    std::vector<SystemFont> fonts;
    for (std::string& path : Ask([](AppQueries& app) { return app.BNativeGetSystemFontPathArray(); })) {
        if (fonts.size() < kMaxFontFiles) fonts.push_back({std::move(path), {}});
    }
    for (const auto& bytes : fontsInMemory) fonts.push_back({{}, *bytes});
    return fonts;
}

void impNativeInitSystemFontMemory() {
    impNativeClearSystemFontMemory();
    auto paths = Ask([](AppQueries& app) { return app.BNativeGetCustomFontDataPathArray(); });
    paths.resize(std::min(paths.size(), kMaxFontsInMemory));
    for (const std::string& path : paths) {
        auto bytes = Ask([=](AppQueries& app) { return app.BNativeGetCustomFontDataArray(path); });
        if (!bytes.empty())
            fontsInMemory.push_back(std::make_shared<const std::vector<uint8_t>>(std::move(bytes)));
    }
}

void impNativeClearSystemFontMemory() { fontsInMemory.clear(); }

std::shared_ptr<const void> OwnerOfFontBytes(std::span<const uint8_t> font) {
    const auto owner =
        std::ranges::find(fontsInMemory, font.data(), [](const auto& bytes) { return bytes->data(); });
    return owner == fontsInMemory.end() ? nullptr : *owner;
}

}  // namespace kx
