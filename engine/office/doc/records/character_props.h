// The character properties of a run, as far as the model supports them ([MS-DOC] 2.6.1).
#pragma once

#include "engine/office/doc/records/borders.h"
#include "engine/office/doc/records/modifiers.h"
#include "engine/office/doc/records/prop_rmark.h"

namespace kx::doc {

enum ScriptCode : uint8_t { issNormal, issSuperscript, issSubscript };

struct Chp {
    static constexpr uint16_t kNoFont = 0xFFFF;

    bool fBold = false;
    bool fItalic = false;
    bool fStrike = false;
    bool fDStrike = false;
    bool fOutline = false;
    bool fShadow = false;
    bool fEmboss = false;
    bool fImprint = false;
    bool fSmallCaps = false;
    bool fCaps = false;
    bool fVanish = false;
    bool fBiDi = false;
    bool fComplexScripts = false;  // as Thai and Hindi have it
    bool fRMarkDel = false;        // in tracked changes
    bool fRMarkIns = false;
    bool hidesChanges = false;  // the file shows the text as if they were accepted
    bool fSpec = false;         // its characters are special characters
    bool fData = false;         // fcPic refers to the data of a field, not to a picture
    bool fOle2 = false;         // fcPic is the number of an embedded object
    uint16_t istd = 0;          // of its character style; 0 for none
    uint8_t kul = 0;
    uint8_t iss = issNormal;

    uint16_t ftcAscii = kNoFont;
    uint16_t ftcFE = kNoFont;
    uint16_t hps = 20;  // half points
    // Used instead of the others for text that is right-to-left or of complex scripts.
    bool fBoldBi = false;
    bool fItalicBi = false;
    uint16_t ftcBi = kNoFont;
    uint16_t hpsBi = 20;
    uint16_t wCharScale = 100;
    int16_t dxaSpace = 0;
    int16_t hpsPos = 0;  // half points above the baseline
    uint32_t colour = cvAuto;
    uint32_t highlightColour = cvAuto;
    uint32_t underlineColour = cvAuto;
    uint8_t kcd = 0;  // the kind of its emphasis marks
    ShadingRecord shading;
    BorderRecord border;

    // The authors of the tracked changes, by their index in the list, and the dates.
    uint16_t ibstRMark = 0;
    uint16_t ibstRMarkDel = 0;
    uint32_t dttmRMark = 0;
    uint32_t dttmRMarkDel = 0;
    PropRMark propRMark;

    // The languages of Latin, East Asian and right-to-left text: see engine/common/text/language.h.
    uint16_t lidDefault = 0;
    uint16_t lidFE = 0;
    uint16_t lidBi = 0;

    std::optional<uint32_t> fcPic;  // in the stream "Data"
    uint16_t ftcSym = kNoFont;      // of a symbol, for which the text has a placeholder
    char16_t xchSym = 0;

    bool isShownInserted() const { return fRMarkIns && !hidesChanges; }
    bool isShownDeleted() const { return fRMarkDel && !hidesChanges; }
    bool isDropped() const { return fRMarkDel && hidesChanges; }
};

// Ignores unknown modifiers, and sprmCIstd, which is handled by StyleSheet.
void decodeCharSprm(Chp& chp, Sprm sprm);

}  // namespace kx::doc
