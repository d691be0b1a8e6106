// The names of the elements that the reader supports. Other tags are ignored, but not their content.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx::html {

// In alphabetical order.
// clang-format off
enum class Tag : int16_t {
    // Below zero, so that the enumerators after it count from 0 and serve as positions in the
    // array of names.
    unknown = -1,
    a, added, address, annotation, annotationXml, applet, area, arg, article, aside, audio, b, base, basefont,
    bgsound, big, blink, blockquote, body, br, button, canvas, caption, center, cite, cmd, code, col, colgroup,
    comment, datalist, dd, del, details, dfn, dialog, dir, div, dl, dt, em, embed, fieldset, figcaption, figure, font,
    footer, form, frame, frameset, h1, h2, h3, h4, h5, h6, h7, head, header, hgroup, hr, html, htmlTable, i, iframe,
    image, img, input, ins, isindex, item, kbd, l, label, legend, li, link, listing, lit, maction, main, map, mark,
    marquee, math, menclose, menu, merror, meta, mfenced, mfrac, mi, mlabeledtr, mmultiscripts, mn, mo, mover,
    mpadded, mphantom, mprescripts, mroot, mrow, ms, mspace, msqrt, mstyle, msub, msubsup, msup, mtable, mtd, mtext,
    // The order follows the names and not the enumerators: mathNone stands for "none", which
    // belongs between "noframes" and "noscript".
    mtr, multicol, munder, munderover, nav, nextid, nobr, noframes, mathNone, noscript, object, ol, olist, option, p,
    param, plaintext, pre, q, s, samp, script, section, select, semantics, small, spacer, span, strike, strong, style,
    sub, summary, sup, tab, table, tbody, td, templateText, textarea, tfoot, th, thead, title, tr, tt, u, ul, ulist,
    // These names begin with "v:", and a colon sorts before the letters, so they precede "var".
    vArc, vBackground, vCurve, vFill, vFomulas, vGroup, vHandles, vImage, vImagedata, vLine, vOval, vPath, vPolyline,
    vRect, vRoundrect, vShadow, vShape, vShapetype, vStroke, vTextbox, vTextpath, vTextplain, var, video, wWrap, wbr,
    xmp,
};
// clang-format on

// Ignores case.
Tag findTagByName(std::string_view name);
// Gives the name in lower case, and an empty one for Tag::unknown. Another value must be an
// enumerator, since it becomes an index without a check.
std::string_view NameOf(Tag tag);

// Relies on h1 to h6 being neighbours in Tag. h7 follows them directly and does not count as a
// heading here.
constexpr bool IsHeading(Tag tag) { return tag >= Tag::h1 && tag <= Tag::h6; }

}  // namespace kx::html
