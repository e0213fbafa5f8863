// Every text that the player reads, by key and in their language.
//
// Shared texts stand in data/texts/*.yaml, those of a level in texts.yaml in its own folder:
//     hint: {en: Try the window, vi: Thử cửa sổ xem}
//     title: The cold house          # English only: the other languages show it too
//
// Texts from elsewhere need no YAML: Langs/vi.json is an object of keys and strings, those of a level with its folder
// before them, such as "levels/Level/Level52/hint". It comes before the game's own texts. Langs/default.json is the
// same for English, and so fills what a language lacks.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/base/event.h"
#include "engine/base/format.h"
#include "engine/base/nearest.h"

class Data;

enum class StateCapText { None, FirstCap, FirstCapOnly, AllCap, AllLow };
enum class FormatText { None, F_String, F_Int, F_Float };

class MutilLanguage {
  public:
    static MutilLanguage& Instance();

    /// Reads the texts of the stored language.
    void initRes();
    /// Switches to a language code such as "vi", stores it and raises OnLanguageChanged; "default" is English.
    void setLang(std::string_view code);
    Event<> OnLanguageChanged;
    /// Of the current language, for fonts, capitals and voices.
    const std::string& LanguageCode() const { return languageCode4mutil; }

    /// The texts of this data folder come before the shared ones, until another folder takes its place.
    void UseTextsOf(std::string_view levelFolder);

    /// Among the texts in use or those of this data folder.
    static bool HasKey(std::string_view key, std::string_view levelFolder = "");
    /// Of those, the one that a mistyped key was probably meant to be.
    static Nearest NearestKey(std::string_view key, std::string_view levelFolder);
    /// A missing key shows itself. Arguments fill "{0}", "{1}"... unless the format is None.
    template <class... Arguments>
    static std::string getStringWithKey(std::string_view key, StateCapText cap = StateCapText::None,
                                        FormatText format = FormatText::None, const Arguments&... arguments) {
        const FormatArgument list[] = {FormatArgument(arguments)..., FormatArgument("")};
        return FilledText(key, cap, {list, format == FormatText::None ? 0 : sizeof...(arguments)});
    }
    static std::string FilledText(std::string_view key, StateCapText cap, std::span<const FormatArgument> arguments);
    static std::string getStringWithKeyNormal(std::string_view key) { return std::string(Instance().Find(key).text); }
    /// The English text in lower case, without blanks around it; empty when the key is missing.
    static std::string getStringDefaultWithKeyNormal(std::string_view key);

  private:
    MutilLanguage() { initRes(); }

    using Texts = std::map<std::string, std::string, std::less<>>;
    struct Table {
        Texts dicStringCurr, dicDefault;  // what the language lacks is read in English

        /// What a download's file lacks, or has no English for, comes from the file that it hides.
        void Add(const std::string& dataPath, std::string_view language);
        void Add(const Data& texts, std::string_view language, bool isHidden);
    };
    struct Found {
        std::string_view text, language;
        explicit operator bool() const { return !language.empty(); }
    };

    /// Among the texts in use. Without a text it is false.
    Found Search(std::string_view key, bool isEnglish = false) const;
    /// A missing key is its own text.
    Found Find(std::string_view key) const {
        const Found found = Search(key);
        return found ? found : Found{key, "en"};
    }
    std::string languageCode4mutil = "en";
    std::string levelFolder;
    Table shared, delivered, level;
};
