#include "engine/common/text/search_form.h"

#include <gtest/gtest.h>

namespace kx {
namespace {

TEST(SearchForm, IsThatOfTheKeyboard) {
    for (const auto& [typed, found] : {std::pair{u"it's \"so\"", u"It’s “So”"},
                                       {u"l'été «ici»", u"L‘ÉTÉ “ICI”"},
                                       {u"10 km, e-mail", u"10\u00A0KM, e\u2011mail"},
                                       {u"αθηνασ москва", u"ΑΘΗΝΑς МОСКВА"},
                                       {u"Αθήνα, προϊόν", u"ΑΘΗΝΑ, ΠΡΟΪΟΝ"},
                                       {u"pdf 2", u"ＰＤＦ\u3000２"}}) {
        EXPECT_EQ(ToSearchForm(typed, false), ToSearchForm(found, false));
        EXPECT_NE(ToSearchForm(typed, true), ToSearchForm(found, true));
    }
    EXPECT_EQ(ToSearchForm(u"It's", true), ToSearchForm(u"It’s", true));
    EXPECT_NE(ToSearchForm(u"résumé", false), ToSearchForm(u"resume", false));
}

}  // namespace
}  // namespace kx
