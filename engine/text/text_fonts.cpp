/*
 * Finds and opens font files and hands out, for a language and weight, the faces to try in turn.
 * FontChain fills a chain on first use through OpenFonts::Face, which keeps every result. The
 * chains point into the `faces` map, whose entries do not move when others are added.
 */
#include "engine/text/text_fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ot.h>

#include <filesystem>
#include <map>
#include <memory>
#include <string>

#include "engine/base/files.h"
#include "engine/base/log.h"

namespace {

// One family throughout, so that languages match in weight and height.
constexpr const char* families[] = {"NotoSans",    "NotoSansArabic",  "NotoSansDevanagari", "NotoSansThai",
                                    "NotoSansCJK", "NotoSansSymbols", "NotoSansSymbols2"};
constexpr std::string_view cjk = "NotoSansCJK";
constexpr const char* systemFolders[] = {"/usr/share/fonts/truetype/noto/", "/usr/share/fonts/opentype/noto/",
                                         "/system/fonts/"};

// The same sign is drawn differently in Japan, Korea and China: the file holds a font for each.
int CjkFace(std::string_view language) {
    // The index of the face inside the collection: "ko" gives 1, "zh" 2, and every other language
    // 0.
    if (language.starts_with("ko")) return 1;
    return language.starts_with("zh") ? 2 : 0;
}

std::string FindFont(const std::string& file) {
    if (auto own = Files::Find("fonts/" + file)) return *own;
    // With an error code the check reports an unreadable folder as no file instead of throwing.
    std::error_code none;
    for (std::string folder : systemFolders)
        if (std::filesystem::is_regular_file(folder + file, none)) return folder + file;
    return {};
}

class OpenFonts {
  public:
    OpenFonts() { FT_Init_FreeType(&library); }
    ~OpenFonts() {
        // Faces go before the library, since FT_Done_FreeType would free them itself and leave
        // Close with dead pointers.
        for (auto& [name, face] : faces) Close(face);
        FT_Done_FreeType(library);
    }

    /// None where the font is missing.
    const FontFace* Face(const std::string& family, bool bold, int number) {
        const auto [place, isNew] = faces.try_emplace({family, bold, number});
        // A failed search leaves an entry without a shape, so it is neither repeated nor logged
        // again.
        if (isNew) place->second = Open(family, bold, number);
        return place->second.shape ? &place->second : nullptr;
    }

    std::map<std::pair<int, bool>, std::vector<const FontFace*>> chains;

  private:
    FontFace Open(const std::string& family, bool bold, int number) {
        std::string path;
        // Bold tries -Bold.ttf, -Bold.ttc, -Regular.ttf and -Regular.ttc, and the first file found
        // wins.
        for (const char* weight : {bold ? "-Bold" : "-Regular", "-Regular"})
            for (const char* kind : {".ttf", ".ttc"})
                if (path.empty()) path = FindFont(family + weight + kind);

        FontFace face{};
        hb_blob_t* file = hb_blob_create_from_file_or_fail(path.c_str());
        unsigned length = 0;
        const char* bytes = file ? hb_blob_get_data(file, &length) : nullptr;
        if (!bytes ||
            FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(bytes), length, number, &face.outline)) {
            LogError("no font " + family);
            hb_blob_destroy(file);
            return {};
        }
        hb_face_t* tables = hb_face_create(file, unsigned(number));
        face.shape = hb_font_create(tables);
        // Makes HarfBuzz answer in thousandths of the font's size, which the layout and InkOf
        // divide by 1000.
        hb_font_set_scale(face.shape, 1000, 1000);
        hb_face_destroy(tables);
        hb_blob_destroy(file);  // kept alive by its font
        return face;
    }

    static void Close(FontFace& face) {
        if (!face.shape) return;
        // The outline first: destroying the HarfBuzz font may release the file's bytes that it
        // reads.
        FT_Done_Face(face.outline);
        hb_font_destroy(face.shape);
    }

    FT_Library library = nullptr;
    std::map<std::tuple<std::string, bool, int>, FontFace> faces;
};

}  // namespace

bool FontFace::Has(char32_t character) const {
    hb_codepoint_t found;
    return hb_font_get_nominal_glyph(shape, character, &found);
}

const std::vector<const FontFace*>& FontChain(std::string_view language, bool bold) {
    static OpenFonts fonts;
    // Only this number tells languages apart here, so "en" and "ja" share a chain.
    const int cjkFace = CjkFace(language);
    auto& chain = fonts.chains[{cjkFace, bold}];
    // Families that cannot be opened are left out, so a chain can be short or even empty, and
    // callers have to check.
    if (chain.empty())
        for (const char* family : families)
            if (auto* face = fonts.Face(family, bold, family == cjk ? cjkFace : 0)) chain.push_back(face);
    return chain;
}
