#include "engine/xwp/model/document.h"

#include "engine/xwp/frame/draw_object.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/page_number.h"
#include "engine/xwp/text/style_list.h"

namespace kx {

CWpDocument* g_pCurrentDocument = nullptr;

CWpDocument::CWpDocument()
    : m_FontTable(std::make_unique<CFontTable>()),
      m_StyleList(std::make_unique<CStyleList>()),
      m_FieldList(std::make_unique<CFieldList>()),
      m_BookmarkList(std::make_unique<CBookmarkList>()),
      m_PageNumbering(std::make_unique<CPageNumberTable>()),
      m_DrawDefaults(std::make_unique<CDrawAttr>()),
      m_Pages(this),
      m_MasterPages(this),
      m_AltPages(this) {
    g_pCurrentDocument = this;
}

CWpDocument::~CWpDocument() {
    if (g_pCurrentDocument == this) g_pCurrentDocument = nullptr;
}

}  // namespace kx
