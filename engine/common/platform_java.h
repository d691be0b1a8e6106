// Queries to the app. The functions may be called from any task; they call the app on the main task. Without
// an app, as in tests, they return empty values.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx {

// Whether the app has been asked something, and has not answered yet. The engine is then in the middle of its
// work, so the document must not be changed or closed until the app has answered.
bool IsAppAnswering();

// Exists while the app answers: in the functions below, and in each call of the app that returns something.
class AppQuestion {
public:
    AppQuestion();
    ~AppQuestion();
    AppQuestion(const AppQuestion&) = delete;
    AppQuestion& operator=(const AppQuestion&) = delete;
};

// A text in the app's language. A hint is only displayed as a placeholder; other texts are inserted into the
// document.
struct ResourceText {
    std::u16string text;
    bool isHint = false;
};
std::optional<ResourceText> LoadResString(int32_t id);

std::string GetBackgroundImagePath(int32_t index);
bool IsForegroundDrawing();
void BCoreNotify(int32_t code);

// Convert texts of older documents: see common/text/app_code_pages.h, which alone asks for them. Both return
// an empty text if the app does not know the code page. The calling task does not end here, even if it is
// aborted.
std::u16string DecodeToUnicode(int32_t codePage, std::string_view text);
std::string EncodeToAscii(int32_t codePage, std::u16string_view text);

// The spreadsheet's scroll bars and formula field, which the app shows.
struct SheetScrollInfo {
    int32_t values[4] = {};
};
struct FormulaFieldSelection {
    int32_t start = 0;
    int32_t end = 0;
};
void BOnSetSheetScrollIInfo(const std::array<int32_t, 5>& values);
SheetScrollInfo BOnGetSheetScrollIInfo();
void BOnSetFormulaFieldSelection(FormulaFieldSelection selection);
std::optional<FormulaFieldSelection> BOnGetFormulaFieldSelection();
void BOnSetFormulaFieldText(const std::string& text);
std::string BOnGetFormulaFieldText();
void BOnSetNameBoxText(const std::string& text);

// ---- Fonts

// A font file by its path, or its bytes when the app keeps it in memory.
struct SystemFont {
    std::string path;
    std::span<const uint8_t> data;
};
// The app's font files (at most 30), then its fonts in memory (at most 60). The bytes are valid until the
// next call of one of the two functions below.
std::vector<SystemFont> GetSystemFontInfo();

// Fetches the app's own fonts into memory.
void impNativeInitSystemFontMemory();
void impNativeClearSystemFontMemory();

// ---- Implementation of the queries

// The interface behind these functions, implemented by the JNI layer and by tests. Each function is called on
// the main task.
class AppQueries {
public:
    virtual ~AppQueries() = default;

    virtual std::optional<ResourceText> BNativeOnGetResStringID(int32_t) { return {}; }
    virtual std::string BNativeGetBGImgPath(int32_t) { return {}; }
    virtual bool BNativeIsForegroundDrawing() { return false; }
    virtual void OnNotify(int32_t) {}

    virtual std::u16string DecodeToUnicode(int32_t, const std::string&) { return {}; }
    virtual std::string EncodeToAscii(int32_t, const std::u16string&) { return {}; }

    virtual void BNativeOnSetSheetScrollIInfo(const std::array<int32_t, 5>&) {}
    virtual SheetScrollInfo BNativeOnGetSheetScrollIInfo() { return {}; }
    virtual void BNativeOnSetFormulaFieldSelection(FormulaFieldSelection) {}
    virtual std::optional<FormulaFieldSelection> BNativeOnGetFormulaFieldSelection() { return {}; }
    virtual void BNativeOnSetFormulaFieldText(const std::string&) {}
    virtual std::string BNativeOnGetFormulaFieldText() { return {}; }
    virtual void BNativeOnSetNameBoxText(const std::string&) {}

    virtual std::vector<std::string> BNativeGetSystemFontPathArray() { return {}; }
    virtual std::vector<std::string> BNativeGetCustomFontDataPathArray() { return {}; }
    virtual std::vector<uint8_t> BNativeGetCustomFontDataArray(const std::string&) { return {}; }
};
// Null removes the implementation. The caller keeps ownership.
void SetAppQueries(AppQueries* queries);

}  // namespace kx
