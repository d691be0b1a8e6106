/*
 * Turns a form field into the text of a "w:fldChar" that begins a field and holds the settings in
 * a "w:ffData". MarkupOf writes what the kinds share, then passes the same element to one of three
 * writers, which adds the child for its kind. Texts that are empty leave their element out.
 */
#include "engine/office/word/form_field.h"

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/values.h"

namespace kx::docx_writer {
namespace {

using word::FormField;

void AddText(XmlElementNode& parent, const char* name, const std::u16string& text) {
    if (!text.empty()) AddValue(parent, name, std::u16string_view(text));
}

void AddHint(XmlElementNode& parent, const char* name, const std::u16string& text) {
    if (text.empty()) return;
    parent.addChildElement(name)
        .addAttribute("w:type", "text")
        .addAttribute("w:val", std::u16string_view(text));
}

void WriteTextInput(XmlElementNode& data, const FormField& form) {
    constexpr const char* kTypes[] = {"regular",     "number",      "date",
                                      "currentDate", "currentTime", "calculated"};
    XmlElementNode& input = data.addChildElement("w:textInput");
    // Type 0, "regular", is what a missing element means, so it is not written. 5 gives
    // "calculated", and 6 or more writes no type.
    if (form.textType > 0 && form.textType < std::size(kTypes))
        AddValue(input, "w:type", kTypes[form.textType]);
    AddText(input, "w:default", form.defaultText);
    if (form.longest > 0) AddNumber(input, "w:maxLength", form.longest);
    AddText(input, "w:format", form.format);
}

void WriteCheckBox(XmlElementNode& data, const FormField& form) {
    XmlElementNode& box = data.addChildElement("w:checkBox");
    if (form.boxSize > 0)
        AddNumber(box, "w:size", form.boxSize);
    else
        box.addChildElement("w:sizeAuto");
    AddNumber(box, "w:default", form.byDefault);
    // A value that is set is written even if it is 0, so a cleared box stays apart from one that
    // only has its default.
    if (form.chosen) AddNumber(box, "w:checked", *form.chosen);
}

void WriteList(XmlElementNode& data, const FormField& form) {
    XmlElementNode& list = data.addChildElement("w:ddList");
    // Written for 0 too: with a default of 2 and the first entry chosen, the list has to say 0.
    if (form.chosen) AddNumber(list, "w:result", *form.chosen);
    if (form.byDefault > 0) AddNumber(list, "w:default", form.byDefault);
    // Empty entries are kept, unlike other empty texts, because the result and the default are
    // positions in this list.
    for (const std::u16string& entry : form.entries)
        AddValue(list, "w:listEntry", std::u16string_view(entry));
}

}  // namespace

std::string MarkupOf(const FormField& form) {
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& data = root.addChildElement("w:fldChar")
                                   .addAttribute("w:fldCharType", "begin")
                                   .addChildElement("w:ffData");
        AddText(data, "w:name", form.name);
        AddNumber(data, "w:enabled", form.isEnabled);
        AddNumber(data, "w:calcOnExit", form.recalculates);
        AddText(data, "w:entryMacro", form.entryMacro);
        AddText(data, "w:exitMacro", form.exitMacro);
        AddHint(data, "w:helpText", form.help);
        AddHint(data, "w:statusText", form.status);
        const auto write = form.type == FormField::Type::text       ? WriteTextInput
                           : form.type == FormField::Type::checkBox ? WriteCheckBox
                                                                    : WriteList;
        write(data, form);
    });
}

}  // namespace kx::docx_writer
