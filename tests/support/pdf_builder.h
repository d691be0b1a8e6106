// Small PDF files for tests and benchmarks, written from their content streams.
#pragma once

#include <cstdio>
#include <string>
#include <vector>

namespace kx::pdf {

struct TestPage {
    std::string content;
    std::string resources;  // beside the fonts /Sans, /Serif and /Mono
    std::string entries;    // further ones of the page's dictionary
    int width = 200;
    int height = 200;
    std::string fonts;  // further ones
};

// Objects count from 1: the catalog, the page tree, then those that are added.
class PdfBuilder {
public:
    std::string catalogEntries;

    // Answers the reference to it.
    std::string add(const std::string& object) {
        m_objects.push_back(object);
        return std::to_string(m_objects.size()) + " 0 R ";
    }
    std::string addStream(const std::string& entries, const std::string& data) {
        return add("<<" + entries + " /Length " + std::to_string(data.size()) + ">>\nstream\n" + data +
                   "\nendstream");
    }
    // The reference that an object will get when this many others are added before it.
    std::string next(size_t after = 0) const {
        return std::to_string(m_objects.size() + 1 + after) + " 0 R ";
    }

    std::string addPage(const TestPage& page) {
        if (m_fonts.empty()) {
            m_fonts = "/Sans " + add("<</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>");
            m_fonts += "/Serif " + add("<</Type /Font /Subtype /Type1 /BaseFont /Times-Roman>>");
            m_fonts += "/Mono " + add("<</Type /Font /Subtype /Type1 /BaseFont /Courier>>");
        }
        const std::string content = addStream("", page.content);
        m_pages.push_back(add("<</Type /Page /Parent 2 0 R /MediaBox [0 0 " + std::to_string(page.width) +
                              " " + std::to_string(page.height) + "] /Contents " + content +
                              "/Resources <</Font <<" + m_fonts + page.fonts + ">> " + page.resources +
                              ">> " + page.entries + ">>"));
        return m_pages.back();
    }

    std::string bytes() {
        std::string kids;
        for (const std::string& page : m_pages) kids += page;
        m_objects[0] = "<</Type /Catalog /Pages 2 0 R " + catalogEntries + ">>";
        m_objects[1] = "<</Type /Pages /Count " + std::to_string(m_pages.size()) + " /Kids [" + kids + "]>>";
        const std::string size = std::to_string(m_objects.size() + 1);
        std::string file = "%PDF-1.7\n", table = "xref\n0 " + size + "\n0000000000 65535 f \n";
        for (size_t i = 0; i < m_objects.size(); ++i) {
            char entry[32];
            std::snprintf(entry, sizeof entry, "%010zu 00000 n \n", file.size());
            table += entry;
            file += std::to_string(i + 1) + " 0 obj\n" + m_objects[i] + "\nendobj\n";
        }
        return file + table + "trailer\n<</Size " + size + " /Root 1 0 R>>\nstartxref\n" +
               std::to_string(file.size()) + "\n%%EOF\n";
    }

private:
    std::vector<std::string> m_objects{2};
    std::vector<std::string> m_pages;
    std::string m_fonts;
};

// One line of text; the place is in points from the lower left corner.
inline std::string Text(int x, int y, const std::string& text, const std::string& font = "/Sans 10") {
    return "BT " + font + " Tf " + std::to_string(x) + " " + std::to_string(y) + " Td (" + text + ") Tj ET\n";
}

// Lines of a paragraph, 12 points apart.
inline std::string Paragraph(int x, int y, const std::vector<std::string>& lines) {
    std::string content;
    for (const std::string& line : lines) content += Text(x, y, line), y -= 12;
    return content;
}

// Curves of many colours all over an A4 page, as on a map.
inline std::string Drawing(int curves) {
    std::string content;
    unsigned seed = 1;
    const auto number = [&](int from, int range) {
        return std::to_string(from + int((seed = seed * 1103515245 + 12345) >> 16) % range) + " ";
    };
    for (int i = 0; i < curves; ++i) {
        const int x = std::stoi(number(0, 540)), y = std::stoi(number(0, 780));
        for (int part = 0; part < 3; ++part) content += "0." + number(0, 10);
        content += i % 2 ? "RG " : "rg ";
        for (int point = 0; point < 7; ++point) {
            content += number(x, 50);
            content += number(y, 50) + (point == 0 ? "m " : point % 3 == 0 ? "c " : "");
        }
        content += i % 2 ? "S\n" : "f\n";
    }
    return content;
}

}  // namespace kx::pdf
