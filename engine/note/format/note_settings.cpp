/*
 * Carries the properties of the whole note between the document model and the settings part.
 * Reading fills the document and returns the highest object id, while writing takes most values
 * from a separate record, because there may be no document. The text direction read here is used
 * when the styles are read, so the settings have to come first.
 */
#include "engine/note/format/note_settings.h"

#include "engine/note/format/exact_values.h"
#include "engine/xwp/model/document.h"

namespace kx::note {

int32_t ReadSettings(Element root, CWpDocument& document) {
    // The limit leaves room in an int32_t for the ids of objects that are added later.
    constexpr int32_t kHighestId = 1 << 30;
    document.m_nNoteTemplate = root["tv:TemplateInfo"].number().value_or(0);
    document.m_nToolbarMode = root["tv:toolbarMode"].number().value_or(0);
    document.m_bPlannerLink = bool(root["tv:ConnvectWidthKalendro"]);
    document.m_bRightToLeft = bool(root["tv:Bidi"]);
    // Revisions may be inside tv:Revision or directly under the root. Those in the wrapper come
    // first in the document's list.
    for (Element list : {root["tv:Revision"], root}) {
        for (Element revision : list.children("tv:rv")) document.m_Revisions.push_back(revision.wideText());
    }
    ReadExact(root, document);
    return root["tv:MaxObjectID"].number(Element::kValue, 0, kHighestId).value_or(0);
}

void writeSettingsPart(XmlWriter& xml, const TvkSettingsRecord& settings, const CWpDocument* document) {
    XmlElementNode& root = xml.root();
    const bool isLocked = !settings.password.empty();
    // Code that handles the part as text looks for its end tag.
    xml.flush(
        AddValue(root, "tv:password", isLocked).addAttribute("tv:pw", isLocked ? settings.password : "0"));
    AddValue(root, "tv:toolbarMode", settings.toolbarMode);
    AddValue(root, "tv:pageTag", settings.hasPageTags);
    AddValue(root, "tv:pageFavorite", settings.hasFavourite);
    AddValue(root, "tv:voiceRecord", settings.hasRecords);
    root.addChildElement("tv:zoom").addAttribute("tv:percent", "100");
    AddValue(root, "tv:Totalpages", settings.pageCount);
    AddValue(root, "tv:defaultTabStop", settings.defaultTab);
    root.addChildElement("tv:noPunctuationKerning");
    AddValue(root, "tv:characterSpacingControl", "doNotCompress");
    root.addChildElement("tv:compat").addChildElement("tv:useFELayout");
    AddValue(root, "tv:TemplateInfo", settings.templateNumber);
    // Written only when set, because ReadSettings tests whether these two elements exist and
    // ignores their value.
    if (document && document->m_bPlannerLink) AddValue(root, "tv:ConnvectWidthKalendro", "on");
    if (document && document->m_bRightToLeft) AddValue(root, "tv:Bidi", "on");
    AddValue(root, "tv:MaxObjectID", settings.maxObjectId);
    // What follows comes from the document alone, so a note made from pictures ends here.
    if (!document) return;

    // The value of the wrapper is the number of revisions in it.
    XmlElementNode& revisions = AddValue(root, "tv:Revision", std::ssize(document->m_Revisions));
    for (const RefString& revision : document->m_Revisions) AddValue(revisions, "tv:rv", revision);
    PrintFields(*document).writeDifferences(root.addChildElement(kExactElement), {});
}

}  // namespace kx::note
