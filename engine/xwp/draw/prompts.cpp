/*
 * Draws hints such as "Tap to add text" into empty frames that don't hold the caret. drawPrompt
 * first tries the placeholders of slides being edited, then the fields of note templates; tables
 * map a frame's or document's type to a text of the app and a built-in substitute. The drawing
 * functions use the table entry and the first line without testing them, so isEmptyPlaceholder or
 * isEmptyTemplateField must have succeeded before. Texts that aren't mere hints are not drawn in
 * text boxes but handed out by getTemplateFieldText.
 */
#include "engine/xwp/draw/prompts.h"

#include <algorithm>
#include <span>

#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/draw/text_in_rect.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"

namespace kx {

namespace {

struct Prompt {
    int32_t key;
    int32_t id;  // of the app's text
    std::u16string_view text;
};

// Serves body fields whose note template has no entry in kBodyPrompts.
constexpr Prompt kAnyPrompt{0, 0, u"Tap to add text"};

// By CFrame::m_nPlaceholderType.
constexpr Prompt kSlidePrompts[] = {
    {13, 1, u"Double tap to add title"},    {15, 1, u"Double tap to add title"},
    {16, 2, u"Double tap to add subtitle"}, {14, 3, u"Double tap to add text"},
    {19, 3, u"Double tap to add text"},
};

// By CFrame::m_nNoteObjType.
constexpr Prompt kFieldPrompts[] = {
    {21, 1, u"Enter title"},          {19, 4, u"Tap to add member"},
    {10, 5, u"Seoul,Korea"},          {11, 6, u"Tap to add address"},
    {12, 7, u"Tap to add date"},      {18, 8, u"Tap to add time"},
    {20, 9, u"Tap to add signature"}, {22, 10, u"Tap to add card contents"},
    {23, 11, u"Enter ingredients"},   {26, 12, u"Tap to add start time"},
    {27, 13, u"Tap to add end time"}, {28, 20, u"Tap to add text"},
};

// By CWpDocument::m_nNoteTemplate.
constexpr Prompt kBodyPrompts[] = {
    {1, 14, u"Enter travel information"},
    {2, 15, u"Enter diary content"},
    {3, 16, u"Enter recipe"},
    {5, 17, u"Type to add note contents"},
    {7, 18, u"Enter meeting information"},
    {8, 19, u"Type to add contents"},
};

// Null when no entry has the key. The result points into a constant table and stays valid.
const Prompt* Find(std::span<const Prompt> prompts, int32_t key) {
    const auto found = std::ranges::find(prompts, key, &Prompt::key);
    return found == prompts.end() ? nullptr : &*found;
}

ResourceText TextOf(const Prompt& prompt) {
    std::optional<ResourceText> own = LoadResString(prompt.id);
    // A missing or empty text of the app is replaced by the built-in one, which counts as a hint.
    // The result is therefore never empty, and Draw can look at its first character.
    return own && !own->text.empty() ? std::move(*own) : ResourceText{std::u16string(prompt.text), true};
}

bool IsEmptyAndIdle(const CWpDocument& document, const CFrame& frame) {
    const CLine* line = frame.getFirstLine();
    const auto hasOnlyItsBullet = [&] {
        // All characters but the last belong to the list label: a line of three with two label
        // characters is empty.
        return document.m_bSlides &&
               std::ranges::count_if(line->m_Chars, IsListLabelChar) == line->getCharCount() - 1;
    };
    // A single line with one character counts as empty, since that one only ends the paragraph.
    // The line is tested for null before the lambda uses it.
    return line && line == frame.getLastLine() && (line->getCharCount() == 1 || hasOnlyItsBullet()) &&
           document.observer().caretFrame() != &frame;
}

VxRect TextAreaOf(const CFrame& frame) {
    const FrameInsets& inset = frame.m_rcTextInset;
    VxRect area = frame.m_rcFrame;
    area.inflateSides(-inset.left, -inset.top, -inset.right, -inset.bottom);
    return area;
}

bool Draw(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame, std::u16string text,
          const VxRect& twips, VxPoint inset) {
    // Reversed only if both the locale and the first letter run from right to left; a Latin
    // substitute in such a locale stays as it is.
    if (IsRightToLeftLocale() && IsHebrewOrArabic(text.front())) std::ranges::reverse(text);
    const CLine& line = *frame.getFirstLine();
    VxRect box = drawing.view.toView(twips);
    // The inset is taken off after the conversion to pixels, so it doesn't grow with the zoom.
    box.inflate(-inset.x, -inset.y);
    // The last character lends its look, as the first may belong to a bullet.
    DrawTextInRect(document, drawing, text, &document.getCharAttr(*line.getLastChar()), box,
                   {document.m_ParaAttrPool.get(line.m_nParaAttr).align, frame.m_nTextAnchor,
                    frame.m_bVerticalText, true});
    return true;
}

bool drawPlaceholderPrompt(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame) {
    const CLine& line = *frame.getFirstLine();
    VxRect area = TextAreaOf(frame);
    const int32_t end = line.getCharCount() - 1;  // behind its bullet
    // Starts the hint beside the bullet. With the frame's left at 1000 and the last character at
    // 360, the area begins at 1360; in a paragraph from right to left it ends there instead.
    if (end > 0 && std::ssize(line.m_Positions) > end && !frame.m_bVerticalText) {
        const bool isAtRight = document.m_ParaAttrPool.get(line.m_nParaAttr).rightToLeft;
        (isAtRight ? area.right : area.left) = WrapAdd(frame.m_rcFrame.left, line.m_Positions[end]);
    }
    const Prompt& prompt = *Find(kSlidePrompts, frame.m_nPlaceholderType);
    return Draw(document, drawing, frame, TextOf(prompt).text, area, {5, 3});
}

bool drawTemplatePrompt(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame) {
    ResourceText prompt = TextOf(*Find(kFieldPrompts, frame.m_nNoteObjType));
    // A text that isn't a hint is left to getTemplateFieldText, so exactly one of the two uses it.
    return prompt.isHint && Draw(document, drawing, frame, std::move(prompt.text), TextAreaOf(frame), {0, 6});
}

bool drawBodyPrompt(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame) {
    const CLine& line = *frame.getFirstLine();
    // Without a place the line has no top to align the hint with, so nothing is drawn.
    if (!line.isPlaced()) return false;
    VxRect area = TextAreaOf(frame);
    if (!line.m_Positions.empty()) area.left = WrapAdd(frame.m_rcFrame.left, line.m_Positions.front());
    const int32_t spacing =
        document.m_ParaAttrPool.get(line.m_nParaAttr).getSpacingWithBorder(document, line);
    // Half the spacing goes above the hint: 120 puts it 60 below the top of the line.
    area.top = WrapAdd(frame.m_rcFrame.top, WrapAdd(line.getTop(), spacing / 2));
    const Prompt* prompt = Find(kBodyPrompts, document.m_nNoteTemplate);
    return Draw(document, drawing, frame, TextOf(prompt ? *prompt : kAnyPrompt).text, area, {});
}

}  // namespace

bool isEmptyPlaceholder(const CWpDocument& document, const CFrame& frame) {
    return Find(kSlidePrompts, frame.m_nPlaceholderType) && IsEmptyAndIdle(document, frame);
}

bool isEmptyTemplateField(const CWpDocument& document, const CFrame& frame) {
    if (!Find(kFieldPrompts, frame.m_nNoteObjType) || !IsEmptyAndIdle(document, frame)) return false;
    // Text boxes qualify at once and other frames not at all, while a body has to pass the test
    // below.
    if (frame.m_nType != FrameType::body) return frame.m_nType == FrameType::textBox;
    const CLine* before = frame.getFirstLine()->getPrevLine();
    // A body field must open the document or follow a page break, so an empty page in the middle
    // of running text gets no hint.
    return !before || !before->getLastChar() || before->endsWithPageBreak();
}

bool drawPrompt(const CWpDocument& document, const FrameDrawing& drawing, const CFrame& frame) {
    // Placeholder hints are aids for editing and go with the guides; template fields below don't
    // depend on them.
    const bool editsSlides = document.m_nDocKind == DocumentKind::slides && drawing.aids.guides;
    if (editsSlides && isEmptyPlaceholder(document, frame))
        return drawPlaceholderPrompt(document, drawing, frame);
    if (!isEmptyTemplateField(document, frame)) return false;
    return frame.m_nType == FrameType::body ? drawBodyPrompt(document, drawing, frame)
                                            : drawTemplatePrompt(document, drawing, frame);
}

std::u16string getTemplateFieldText(const CWpDocument& document, const CFrame& frame) {
    if (frame.m_nType != FrameType::textBox || !isEmptyTemplateField(document, frame)) return {};
    ResourceText prompt = TextOf(*Find(kFieldPrompts, frame.m_nNoteObjType));
    // A hint yields an empty string, just as a frame that isn't an empty field does.
    return prompt.isHint ? std::u16string() : std::move(prompt.text);
}

}  // namespace kx
