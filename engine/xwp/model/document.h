// The word-processor document: the one form in which notes, DOC, DOCX, HTML, plain text and the text of
// slides are held, shown and edited.
//
// The structure of a document:
//
//   CWpDocument   owns the pages, the floating frames, and what the text refers to by number: attributes,
//                 styles, fonts, fields, bookmarks, numbering, pictures
//     CPage       has a size, a page setup, and the frames through which its text runs
//       CFrame    a box; one for text owns a
//         CLineList   which is a list of
//           CLine     which holds characters, and the number of its paragraph's attributes
//             CTextChar   which is a code and the number of its attributes
//
// Text runs on from frame to frame and from page to page. A picture or text box that moves with the text is
// anchored at a character that has its id as code; the frame itself is in the document's list (m_Frames).
//
// This class holds the data. What is done with a document is in functions that take it: char_edit.h changes
// text, frame/anchor.h the frames anchored in it, text/ has styles, fields and find, layout/ breaks the text
// into lines and pages.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/api/protocol/document_kinds.h"
#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/frame_list.h"
#include "engine/xwp/model/frame_selection.h"
#include "engine/xwp/model/location.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/model/para_attr.h"
#include "engine/xwp/model/part_ptr.h"
#include "engine/xwp/model/small_records.h"

namespace kx {

class CBookmarkList;
class CCaret;
class CCmdEngine;
class CFieldList;
class CFontTable;
class CImagePool;
class CNumberingTable;
class CPageNumberTable;
class CStyleList;
class CTableSelection;
class CUndoManager;
class DocumentObserver;
class DocumentFilter;
class OpcPackage;
struct CDrawDefaults;
struct EditorState;
struct CImagePoolEntry;

namespace note {
class StoredFiles;
}

class CWpDocument {
public:
    // Each page list has one empty page.
    CWpDocument();
    ~CWpDocument();
    CWpDocument(const CWpDocument&) = delete;
    CWpDocument& operator=(const CWpDocument&) = delete;

    // Layout, view and undo history, as far as the model needs them.
    DocumentObserver& observer() const { return *m_Observer; }
    std::unique_ptr<DocumentObserver> m_Observer;

    // Expires when the document begins to be destroyed, for what may outlive it.
    std::shared_ptr<const void> m_pLife = std::make_shared<char>();

    DocumentType m_nTypeCode = DocumentType::none;
    DocumentKind m_nDocKind = DocumentKind::pages;
    RefString m_Name;  // path of the file

    // ---- What text refers to by number
    CParaAttrPool m_ParaAttrPool;
    CCharAttrPool m_CharAttrPool;
    const CCharAttr& getCharAttr(const CTextChar& cell) const { return m_CharAttrPool.get(cell.attrIndex); }
    std::unique_ptr<CFontTable> m_FontTable;
    std::unique_ptr<CStyleList> m_StyleList;
    std::unique_ptr<CFieldList> m_FieldList;
    std::unique_ptr<CBookmarkList> m_BookmarkList;
    std::unique_ptr<CPageNumberTable> m_PageNumbering;
    CNoteSettings m_FootnoteSettings;
    CNoteSettings m_EndnoteSettings;
    std::unique_ptr<CDrawDefaults> m_DrawDefaults;  // the attributes of new drawings
    PartPtr<CNumberingTable> m_Numbering;
    std::unique_ptr<CImagePool> m_ImagePool;

    // ---- Its file. Both outlive the frames, which may show their pictures.
    PartPtr<OpcPackage> m_pPackage;                // the file itself, if it is one
    std::unique_ptr<DocumentFilter> m_pDocFilter;  // its reader; null for a new document
    PartPtr<note::StoredFiles> m_pSaveState;       // the unchanged files of a note, for its next save
    RefString m_WorkingPath;                       // the file to read when m_Name is only for display
    bool m_bTemplate = false;                      // by its extension
    bool m_bShortMessage = false;

    // ---- Frames that belong to no page, cell or group
    CFrameList m_Frames;
    CFrameList m_MasterFrames;  // those on master pages

    // ---- Pages
    CPageList m_Pages;
    CPageList m_MasterPages;
    CPageList m_AltPages;  // the same text as one endless page
    bool m_bMasterEditing = false;
    bool m_bContinuousView = false;
    bool m_bTwoPageView = false;  // pages are shown side by side in pairs
    VxPoint m_szSlide;            // of a presentation; also of the slides that are not read yet
    // Which of the three the user sees.
    CPageList& getActivePages();

    // Any frame of the document: on a page, floating, in a group, or of a table's cell. Null when there is
    // none.
    CFrame* findFrameById(int32_t id) const;

    // Every frame has an id of its own. Ids are never used twice: an undo may bring any frame back.
    int32_t newFrameId() { return ++m_nLastFrameId; }
    int32_t m_nLastFrameId = 0;
    int32_t newTableId() { return ++m_nLastTableId; }
    int32_t m_nLastTableId = 0;

    // ---- How text is laid out
    bool m_bCompatLayout = false;  // as word processors do it
    bool m_bSlides = false;
    bool m_bSlideText = false;
    bool m_bEastAsianBreaks = false;
    bool m_bHangingPunctuation = false;
    bool m_bAddsSpaces = false;         // both that below and that above two paragraphs are between them
    bool m_bFitWithoutSpacing = false;  // the last line of a frame needs no room for its spacing
    bool m_bRightToLeft = false;        // the user's locale writes so
    int32_t m_nFitWidth = 0;            // wanted width of the continuous page; 0 for its own

    // ---- How far it is read and laid out
    int32_t m_nOpenValue = 0;     // the reader's progress
    int32_t m_nLoadStatus = 1;    // or the error code of a reader or writer
    int32_t m_nLaidOutPages = 0;  // up to which page
    int32_t m_nRelayoutPage = 0;  // the first page whose layout is pending, 0 for none
    bool m_bFullyRead = false;
    bool m_bLayoutComplete = true;
    bool m_bTailComposed = true;
    bool m_bRelayoutRequested = false;

    // ---- The page background
    std::shared_ptr<CImagePoolEntry> m_pBackgroundImage;  // tiled; null for none
    int32_t m_nBackgroundColor = -1;                      // -1 for none
    bool m_bWashedOutBackground = false;

    // ---- What the user may do, and did
    bool m_bViewOnly = false;
    bool m_bReadOnly = false;
    bool m_bLocked = false;  // a note with a password
    RefString m_LockPassword;
    int32_t m_nNoteTemplate = 0;
    int32_t m_nToolbarMode = 0;  // of the note editor
    bool m_bPlannerLink = false;
    std::vector<RefString> m_Revisions;
    bool m_bModified = false;  // SetDocModified

    // ---- The editor. All null in a document that is not being edited.
    PartPtr<CCmdEngine> m_CmdEngine;
    PartPtr<CTableSelection> m_TableSelection;
    PartPtr<EditorState> m_Editor;
    PartPtr<CCaret> m_Caret;
    PartPtr<CUndoManager> m_Undo;
    CFrameSelection m_ObjectSelection{*this};
    int32_t m_nActiveMemo = -1;
    VxRect m_InvalidRect;  // pixels of the view that must be painted again (view/invalidate.h)
};

// Marks the document as changed by the user, or as saved. In a presentation the page of the edited frame is
// marked, too.
void SetDocModified(CWpDocument& document, bool modified = true);
// Gives the selected object, or the frame with the caret, a type for the note app. False when there is none.
bool SetTavloObjType(CWpDocument& document, int32_t type);

}  // namespace kx
