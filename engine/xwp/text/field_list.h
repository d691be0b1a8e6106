// The fields and hyperlinks of a document. The text has marks with their ids, and between them the text that
// the field shows (field_marks.h).
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx {

class CFrame;

// Codes of CField::m_nType, which may have any other too: those are kept for the file.
enum FieldType : int32_t { kPlainField = 28, kHyperlinkField = 43, kValueFieldType = 58 };

class CField {
public:
    explicit CField(int32_t type = kPlainField) : m_nType(type) {}
    virtual ~CField();
    virtual std::unique_ptr<CField> cloneField() const;

    int32_t m_nType;
    int32_t m_nId = 0;  // given by the list, never 0
    RefString m_strName;
    RefString m_strDisplay;  // what it shows between its marks

protected:
    CField(const CField&) = default;
};

enum class LinkType : int32_t {
    documentTop = 0,
    bookmark = 1,
    web = 2,
    mail = 3,
    memo = 4,
};

class CHyperlink : public CField {
public:
    CHyperlink() : CField(kHyperlinkField) {}
    CHyperlink(LinkType linkType, const RefString& display, const RefString& target,
               const RefString& targetFrame = {});
    ~CHyperlink() override;
    std::unique_ptr<CField> cloneField() const override;

    LinkType m_nLinkType = LinkType::documentTop;
    int32_t m_nAnchorId = 0;     // the frame that it leads from, 0 for text
    RefString m_strTarget;       // an address, or a bookmark's name
    RefString m_strTargetFrame;  // of an HTML page
    // Of a memo that was read with them.
    RefString m_strAuthor;
    RefString m_strInitials;
    RefString m_strDate;  // ISO 8601
};

class CField58 : public CField {
public:
    CField58() : CField(kValueFieldType) {}
    ~CField58() override;
    std::unique_ptr<CField> cloneField() const override;

    uint16_t m_nValue = 0;
    RefString m_strValue;
};

// An object of the class for this type.
std::unique_ptr<CField> createField(int32_t type);
// A hyperlink to a web address.
bool IsWebLink(const CField& field);

class CFieldList {
public:
    // Gives the field the lowest free id, and a name if it has none.
    CField& addField(std::unique_ptr<CField> field);
    // For readers, whose text has marks with the ids of the file: the field keeps its id if that is free.
    CField& append(std::unique_ptr<CField> field);
    // False when no field has the id.
    bool removeById(int32_t id);
    void removeAll() { m_Fields.clear(); }

    CField* findById(int32_t id) const;
    int32_t getMaxId() const { return m_Fields.empty() ? 0 : m_Fields.back()->m_nId; }
    int32_t getCount() const { return static_cast<int32_t>(m_Fields.size()); }
    auto begin() const { return m_Fields.begin(); }
    auto end() const { return m_Fields.end(); }
    // Whether a hyperlink leads to the top of the document.
    bool hasKindZeroHyperlink() const;

    // A hyperlink may lead from a whole frame instead of from text. Null without one.
    CField* findFrameHyperlink(int32_t frameId) const;
    CField& addFrameHyperlink(std::unique_ptr<CHyperlink> link, CFrame& frame);
    // Gives the frame its own copy of another frame's hyperlink, if that has one.
    void copyFrameHyperlink(int32_t fromFrameId, CFrame& frame);
    // Removes the hyperlink of a frame that leaves the document, and returns it. Null without one.
    std::unique_ptr<CField> takeFrameHyperlink(const CFrame& frame);

    // Links are blue and underlined. In DOC, DOCX and web pages, the format of their text says how they look.
    bool m_bUnderlinesLinks = true;

private:
    CField& insert(std::unique_ptr<CField> field, int32_t id);

    std::vector<std::unique_ptr<CField>> m_Fields;  // by ascending id
};

}  // namespace kx
