/*
 * Writes the form control that a frame holds as an input, textarea or select element, with the
 * frame's present text as its value or content. buildFormControl chooses the writer by the kind of
 * control, and CountIn turns the frame's size in twips into the characters or rows that HTML
 * expects.
 */
#include "engine/html/export/build_form_control.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/html/form_control.h"
#include "engine/html/parse/attributes.h"
#include "engine/xwp/frame/frame.h"

namespace kx::html {

namespace {

using Kind = FormControl::Kind;

// The number of characters or rows for which a side has room.
int32_t CountIn(int32_t twips, int32_t borderPixels, int32_t pixelsEach) {
    // Only whole characters count: 100 pixels with a border of 6 and 8 for each give 94 / 8 = 11.
    // A frame smaller than its border still gets 1.
    return std::max((twipsToPx(twips) - borderPixels) / pixelsEach, 1);
}

std::u16string TextOf(const CFrame& frame) {
    std::u16string text = frame.getPlainText();
    // If there is nothing but line breaks, npos + 1 wraps to 0 and the whole text goes. Breaks
    // between lines stay.
    text.erase(text.find_last_not_of(u"\r\n") + 1);
    return text;
}

void WriteInput(HtmlTextBuffer& out, const CFrame& frame, std::string_view type) {
    AttributeText attributes;
    attributes.add("type", type);
    // An empty value is left out, since a check box without the attribute sends "on", but with an
    // empty one sends nothing for its value.
    if (const std::u16string value = TextOf(frame); !value.empty())
        attributes.add("value", Utf16ToUtf8(value));
    if (frame.m_pFormControl->isChecked) attributes.add("checked", "1");
    if (frame.m_pFormControl->kind == Kind::textField)
        attributes.add("size",
                       CountIn(frame.getWidth(), FormControl::kAroundField, FormControl::kLetterWidth));
    out.writeStartTag("input", attributes);
}

void WriteTextArea(HtmlTextBuffer& out, const CFrame& frame) {
    AttributeText attributes;
    attributes.add("rows", CountIn(frame.getHeight(), FormControl::kAboveArea, FormControl::kLineHeight))
        .add("cols", CountIn(frame.getWidth(), FormControl::kBesideArea, FormControl::kLetterWidth));
    // A textarea has its text as content, not in a "value" as an input has.
    out.writeElement("textarea", attributes, [&] { out.writeText(TextOf(frame)); });
}

// The selected option is the present text of the frame, even if that is not one of the options.
void WriteList(HtmlTextBuffer& out, const CFrame& frame) {
    const FormControl& list = *frame.m_pFormControl;
    const auto lines = CountIn(frame.getHeight(), 0, FormControl::kListLineHeight);
    out.writeElement("select", AttributeText().add("size", lines), [&] {
        // At least one round: with no options and the selected index at 0, the present text is
        // still written.
        for (size_t index = 0; index < std::max<size_t>(list.options.size(), 1); ++index) {
            const bool isChosen = index == list.selected;
            out.writeElement("option", isChosen ? AttributeText().add("selected", "1") : AttributeText(),
                             [&] { out.writeText(isChosen ? TextOf(frame) : list.options[index]); });
        }
    });
}

}  // namespace

void buildFormControl(HtmlTextBuffer& out, const CFrame& frame) {
    // The frame must have a control, which exportFrame checks before it calls this. Without a
    // default case, compilers can warn about a new kind that has no branch.
    switch (frame.m_pFormControl->kind) {
        case Kind::checkBox:
            return WriteInput(out, frame, "checkbox");
        case Kind::radioButton:
            return WriteInput(out, frame, "radio");
        case Kind::button:
            return WriteInput(out, frame, "button");
        case Kind::textField:
            return WriteInput(out, frame, "text");
        case Kind::textArea:
            return WriteTextArea(out, frame);
        case Kind::list:
            return WriteList(out, frame);
    }
}

}  // namespace kx::html
