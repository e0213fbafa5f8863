/*
 * Loads the texts for the player's language and looks them up by key. There are three tables: the
 * current level's texts, the shared ones, and those delivered as JSON files. Each holds the
 * current language apart from the default, which is English. initRes rebuilds them all from the
 * stored language, and UseTextsOf replaces only the level's. Lookups go through Search, which
 * settles which table wins and reports the language of the text it found, so that FilledText can
 * capitalize by that language's rules.
 */
#include "sdk/foundation/mutil_language.h"

#include <algorithm>

#include "engine/base/data.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text_case.h"
#include "engine/platform/settings_store.h"
#include "engine/widgets/label.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/stored_language.h"

namespace {
std::string TextsIn(std::string_view levelFolder) { return std::string(levelFolder) + "/texts.yaml"; }

std::string Capitalized(std::string_view text, StateCapText cap, std::string_view language) {
    switch (cap) {
        case StateCapText::None:
            break;
        case StateCapText::FirstCap:
            return CapitalizeFirst(text, language);
        case StateCapText::FirstCapOnly:
            return CapitalizeFirst(LowerCase(text, language), language);
        case StateCapText::AllCap:
            return UpperCase(text, language);
        case StateCapText::AllLow:
            return LowerCase(text, language);
    }
    return std::string(text);
}

/// What a download's file lacks comes from the one that it hides.
std::map<std::string, std::string, std::less<>> TextsDelivered(const std::string& language) {
    constexpr size_t fewestBytes = 10;  // a shorter file counts as missing
    const std::string file = "Langs/" + language + ".json";
    std::map<std::string, std::string, std::less<>> texts;
    // Walks from the top file down to those it hides. emplace keeps the first text for a key, so
    // the upper file wins and the lower ones only fill gaps. A file that is too short or no object
    // adds nothing, and the walk goes on.
    for (int depth = 0; const auto path = Files::Find(file, depth); ++depth) {
        const std::string content = Files::Read(*path).value_or("");
        if (content.size() < fewestBytes) continue;
        const JsonValue entries = JsonDecoder::DecodeText(content);
        if (!entries.IsObject()) LogError(file + " is no JSON object");
        for (auto& [key, text] : entries.Entries())
            if (text.IsText())
                texts.emplace(key, text.Text());
            else
                LogError(file + ": '" + key + "' is no text");
    }
    return texts;
}
}  // namespace

MutilLanguage& MutilLanguage::Instance() {
    static MutilLanguage instance;
    return instance;
}

void MutilLanguage::initRes() {
    LogDebug("mysdk: mutil lang initRes 0");
    std::string code = storedLanguage;
    // The language must be settled before the tables are filled, since they pick their
    // translations by it.
    languageCode4mutil = code.empty() || code == "default" ? "en" : code;
    Label::playerLanguage = languageCode4mutil;
    shared = {};
    delivered = {TextsDelivered(languageCode4mutil), TextsDelivered("default")};
    // Search tries current texts before default ones. Without this step, the game's own English
    // texts would count as current and come before a delivered default.
    if (languageCode4mutil == "en")
        delivered.dicStringCurr.insert(delivered.dicDefault.begin(), delivered.dicDefault.end());
    for (auto& path : Files::List("texts")) shared.Add(path, languageCode4mutil);
    UseTextsOf(levelFolder);
    LogDebug("mysdk: mutil lang initRes 1");
}

void MutilLanguage::setLang(std::string_view code) {
    // Listeners are told last, when lookups already give the new language.
    storedLanguage = std::string(code);
    initRes();
    OnLanguageChanged();
}

void MutilLanguage::UseTextsOf(std::string_view folder) {
    // initRes passes levelFolder itself, so the text is copied before the old one is overwritten.
    levelFolder = std::string(folder);
    level = {};
    std::string own = TextsIn(levelFolder);
    // A level without its own file leaves the table empty, and Search goes on to the shared texts.
    if (Files::Find(own)) level.Add(own, languageCode4mutil);
}

void MutilLanguage::Table::Add(const std::string& dataPath, std::string_view language) {
    Add(Data::Load(dataPath), language, false);
    // Files from depth 1 on are hidden by the one above and are added as such: they may only
    // supply missing keys.
    for (int depth = 1; const auto path = Files::Find(dataPath, depth); ++depth)
        Add(Data::Parse(Files::Read(*path).value_or(""), dataPath), language, true);
}

void MutilLanguage::Table::Add(const Data& texts, std::string_view language, bool isHidden) {
    for (size_t i = 0; i < texts.names.size(); ++i) {
        const std::string& key = texts.names[i];
        const Data& entry = texts.items[i];
        // An entry is either a map of languages or a plain text, which then counts as English.
        const Data& english = entry.kind == Data::Map ? entry["en"] : entry;
        // Checked first, so that a key already known from an upper file is neither reported as a
        // duplicate nor given a translation from the hidden one.
        if (isHidden && dicDefault.contains(key)) continue;
        if (english.kind != Data::Text) {
            LogError(entry.Where() + ": '" + key + "' has no English text");
            continue;
        }
        // The English text that came first stays; the later one is only reported.
        if (!dicDefault.emplace(key, english.text).second)
            LogError(entry.Where() + ": the text '" + key + "' stands elsewhere too");
        if (entry.Has(language)) dicStringCurr.emplace(key, entry[language].text);
    }
}

MutilLanguage::Found MutilLanguage::Search(std::string_view key, bool isEnglish) const {
    // The level comes before the shared texts, even when it has only English and they have a
    // translation. Within each, the current language comes before English, and a delivered text
    // before the game's own.
    for (const Table* own : {&level, &shared}) {
        // Delivered texts share one table, so those of a level carry its folder: the key "title"
        // in the folder "levels/3" is sought as "levels/3/title".
        const std::string deliveredKey = (own == &level ? levelFolder + "/" : "") + std::string(key);
        for (auto texts : {&Table::dicStringCurr, &Table::dicDefault}) {
            const bool isDefault = texts == &Table::dicDefault;
            if (isEnglish && !isDefault) continue;
            const auto language = isDefault ? std::string_view("en") : languageCode4mutil;
            if (auto text = (delivered.*texts).find(deliveredKey); text != (delivered.*texts).end())
                return {text->second, language};
            if (auto text = (own->*texts).find(key); text != (own->*texts).end()) return {text->second, language};
        }
    }
    return {};
}

std::string MutilLanguage::getStringDefaultWithKeyNormal(std::string_view key) {
    // Takes the English text whatever the player's language is, so the result does not change with
    // it.
    return LowerCase(Trimmed(Instance().Search(key, true).text), "en");
}

std::string MutilLanguage::FilledText(std::string_view key, StateCapText cap,
                                      std::span<const FormatArgument> arguments) {
    auto [text, language] = Instance().Find(key);
    // Arguments are filled in before the capitals are set, so AllCap changes them too. The
    // language is that of the text found, which may be English where a translation is lacking.
    return Capitalized(arguments.empty() ? std::string(text) : FormatList(text, arguments), cap, language);
}

Nearest MutilLanguage::NearestKey(std::string_view key, std::string_view levelFolder) {
    Nearest nearest(key);
    // Loads the texts of the folder asked for, since it need not be the one in use.
    if (std::string own = TextsIn(levelFolder); Files::Find(own)) nearest.Among(Data::Load(own).names);
    const MutilLanguage& texts = Instance();
    for (auto table : {&texts.level, &texts.delivered, &texts.shared}) nearest.Among(table->dicDefault);
    return nearest;
}

bool MutilLanguage::HasKey(std::string_view key, std::string_view levelFolder) {
    const std::string own = TextsIn(levelFolder);
    // Tries the loaded tables first and reads the folder's file only when they lack the key.
    return Instance().Search(key) || (Files::Find(own) && Data::Load(own).Has(key));
}
