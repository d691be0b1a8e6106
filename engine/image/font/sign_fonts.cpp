/*
 * Translates between the codes of symbol fonts and Unicode characters through one string per font.
 * SignsOfFont picks the string; one direction indexes it by the code minus 0x20, the other
 * searches it. Each sign must be a single UTF-16 unit: a surrogate pair, or a sign added or
 * dropped in mid-table, would shift the codes of the signs after it.
 */
#include "engine/image/font/sign_fonts.h"

#include <algorithm>

#include "engine/common/text/scripts.h"

namespace kx {

// clang-format off
const SignTable kSymbolSigns =
    u" !∀#∃%&∋()∗+,−./0123456789:;<=>?"
    u"≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_"
    u"‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼ "
    u"□□□□□□□□□□□□□□□□□□□□□□□□□□□□□□□□"
    u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵"
    u"ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓"
    u"◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪ 〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭";

// Several codes share a sign, and the search back finds the first: ✉ is at 0x2A and 0x2B and gives
// 0x2A.
const SignTable kWingdingsSigns =
    u" ✏✂✁□□□□☎✆✉✉□□□□□□□□□□⌛⌨□□□□□□✇✍"
    u"✍✌□□□☜☞☝☟✋☺□☹□☠⚐⚑✈☼□❄✞✞✠✠✡☪☯ॐ☸♈♉"
    u"♊♋♌♍♎♏♐♑♒♓&&●❍■□□❑❒♦♦◆❖◆⌧⍓⌘❀✿❝❞▯"
    u"⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿❧❧❧❧❧❧❧❧·•"
    u"▪○○○◉◎○▪□▲✦★✶✴✹✵⌖⌖⟡⌑?✪✰◷◷◷◷◷◷◷◷◷"
    u"◷◷◷↵↵↵↵↵↵↵↵❧❧❧❧❧❧❧❧❧❧⌫⌦◄➢▲▼◄➲▲▼←"
    u"→↑↓↖↗↙↘←➔↑↓↖↗↙↘⇦⇨⇧⇩⇔⇳↖↗↙↘▭▫✗✔☒☑⊞";

// These three fonts have many symbols without a Unicode character, which are replaced with bullets.
constexpr SignTable kWingdings2Signs =
    u" ✎✒✎✎✄✀☎☎●●●●●●●●●●●●●●●●●●●●●☜☞"
    u"☚☛☜☞☜☞☝☟☝☟☝☟☝☟●✗✓☒☑☒☒⊗⊗⊘⊘&&&&‽‽‽"
    u"‽❧❧❧❧❧❧❧❧⓪①②③④⑤⑥⑦⑧⑨⑩⓿❶❷❸❹❺❻❼❽❾❿●"
    u"☉○☽☾●✝✝✝◷◷◷◷◷◷◷◷◷◷◷◷●•●●●○○○○◎◉▪"
    u"■□□□□□□▣▣◆◆◆◇◇◈◈●●●●●●●●●●●●●●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●";

constexpr SignTable kWingdings3Signs =
    u" ←→↑↓↖↗↙↘⇤⇥⤒⤓↖↗↙↘↔↕←→↑↓↯↲↳↰↱↰↱↲↳"
    u"↩↪↩↪⇄⇵↹⇅⇇⇉⇈⇊↶↷↶↷↻↺⎋⌤⌃⌥␣⍽⇪●←→↑↓←→"
    u"↑↓←→↑↓←→↑↓↖↗↙↘↔↕▲▼△▽◀▶◁▷◣◢◤◥◂▸▴●"
    u"▾▲▼◀▶◀▶▲▼←→↑↓←→↑↓←→↑↓←→↑↓←→↑↓←→↑"
    u"↓●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●";

constexpr SignTable kWebdingsSigns =
    u" ●●●●●●●●●●●●●●●●●●◀▶▲▼◀▶◀▶‖■●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●♥●●●●●●"
    u"●✓●□●●●■●ℹ●●●●●●●●✖?●●●●⊘⊗●●●●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●"
    u"●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●●";

const SignTable kZapfDingbatsSigns =
    u" ✁✂✃✄☎✆✇✈✉☛☞✌✍✎✏✐✑✒✓✔✕✖✗✘✙✚✛✜✝✞✟"
    u"✠✡✢✣✤✥✦✧★✩✪✫✬✭✮✯✰✱✲✳✴✵✶✷✸✹✺✻✼✽✾✿"
    u"❀❁❂❃❄❅❆❇❈❉❊❋●❍■❏❐❑❒▲▼◆❖◗❘❙❚❛❜❝❞ "
    u"❨❩❪❫❬❭❮❯❰❱❲❳❴❵                  "
    u" ❡❢❣❤❥❦❧♣♦♥♠①②③④⑤⑥⑦⑧⑨⑩❶❷❸❹❺❻❼❽❾❿"
    u"➀➁➂➃➄➅➆➇➈➉➊➋➌➍➎➏➐➑➒➓➔→↔↕➘➙➚➛➜➝➞➟"
    u"➠➡➢➣➤➥➦➧➨➩➪➫➬➭➮➯ ➱➲➳➴➵➶➷➸➹➺➻➼➽➾";

// Of the font for formulas only the signs that texts have. Others stay letters.
const SignTable kMtExtraSigns =
    u" !\"#$%&'()*+,-./0123456789:;<=>?"
    u"@AB∐DEFGH⋂J…⋯⋮⋰⋱PQRST⋃VWXYZ[\\]^_"
    u"`abcdefgℏijkℓmnopqrstuvwxyz{|}~";
// clang-format on

SignTable SignsOfFont(FontId font) {
    switch (font) {
        case FontId::symbol:
            return kSymbolSigns;
        case FontId::wingdings:
            return kWingdingsSigns;
        case FontId::wingdings2:
            return kWingdings2Signs;
        case FontId::wingdings3:
            return kWingdings3Signs;
        case FontId::webdings:
            return kWebdingsSigns;
        case FontId::zapfDingbats:
            return kZapfDingbatsSigns;
        case FontId::mtExtra:
            return kMtExtraSigns;
        default:
            // SizedFont takes an empty table to mean that the codes are ordinary characters.
            return {};
    }
}

// With the Symbol table, 0x61 and U+F061 both lead to index 65, the alpha. The comparison with
// 0x20 must come first, because the unsigned subtraction would wrap for smaller codes. Past the
// end of the table the original code is returned, not the one moved out of the symbol area.
char32_t CharacterOfSign(SignTable table, char32_t code) {
    const char32_t low = WithoutSymbolArea(code);
    return low >= 0x20 && low - 0x20u < table.size() ? table[low - 0x20u] : code;
}

std::u16string CharactersOfSigns(SignTable table, std::u16string text) {
    // The cast loses nothing: the result is a unit of the table or the unit passed in.
    for (char16_t& unit : text) unit = static_cast<char16_t>(CharacterOfSign(table, unit));
    return text;
}

char16_t SignOfCharacter(SignTable table, char32_t character) {
    // Both also fill unused codes, so a match would say nothing. The 0 they give is no valid code,
    // as those start at 0x20.
    const bool marksUnusedCodes = character == u' ' || character == u'□';
    const auto place = marksUnusedCodes ? table.end() : std::ranges::find(table, character);
    return place == table.end() ? 0 : static_cast<char16_t>(0x20 + (place - table.begin()));
}

}  // namespace kx
