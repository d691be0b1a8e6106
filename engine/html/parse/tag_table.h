// The names of elements that the reader knows. Tags of any other name are passed over, and their content
// stays.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx::html {

// In the order of the names.
// clang-format off
enum class Tag : int16_t {
    unknown = -1,
    a, added, address, applet, area, arg, b, base, basefont, bgsound, big, blink, blockquote, body, br,
    button, caption, center, cite, cmd, code, col, colgroup, comment, dd, dfn, dir, div, dl, dt, em, embed,
    figure, font, form, frame, frameset, h1, h2, h3, h4, h5, h6, h7, head, hr, html, htmlTable, i, iframe,
    image, img, input, isindex, item, kbd, l, li, link, listing, lit, map, marquee, menu, meta, multicol,
    nextid, nobr, noframes, object, ol, olist, option, p, param, plaintext, pre, q, s, samp, script, select,
    small, spacer, span, strike, strong, style, sub, sup, tab, table, tbody, td, textarea, tfoot, th, thead,
    title, tr, tt, u, ul, ulist, vArc, vBackground, vCurve, vFill, vFomulas, vGroup, vHandles, vImage,
    vImagedata, vLine, vOval, vPath, vPolyline, vRect, vRoundrect, vShadow, vShape, vShapetype, vStroke,
    vTextbox, vTextplain, var, wWrap, wbr, xmp,
};
// clang-format on

// In any case.
Tag findTagByName(std::string_view name);
std::string_view NameOf(Tag tag);

constexpr bool IsHeading(Tag tag) { return tag >= Tag::h1 && tag <= Tag::h6; }

}  // namespace kx::html
