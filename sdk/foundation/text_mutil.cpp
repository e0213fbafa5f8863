/*
 * Looks up a stored key through MutilLanguage and writes the result to the label on the same
 * object. The longer setText forms store what they are given and end in the plain one, which also
 * runs on each language change, so text set directly on the label is overwritten then.
 */
#include "sdk/foundation/text_mutil.h"

#include <cmath>
#include <utility>

#include "engine/widgets/label.h"

COMPONENT(TextMutil, Component)
SHORT_FORM(TextMutil, "text", key)

void TextKey::Read(Reader& reader, const Data& data) {
    assign(data.text);
    if (!empty() && !MutilLanguage::HasKey(*this, reader.folder))
        Reader::Problem(
            data, "there is no text '" + *this + "'" + MutilLanguage::NearestKey(*this, reader.folder).Question());
}

bool TextMutil::setText() {
    auto label = Get<Label>();
    if (key.empty() || !label) return false;
    if (!fixedSize && object->GetBox() && fontSizeRate != appliedRate) {
        // The unscaled size is noted as the rate leaves 1, so going from 1.5 to 2 doubles that
        // size instead of enlarging the scaled one.
        if (std::exchange(appliedRate, fontSizeRate) == 1) ownSize = label->size;
        label->size = std::floor(ownSize * fontSizeRate);
        object->Rearrange();
    }
    const std::vector<FormatArgument> authored = {objectFormat};
    const bool usesAuthored = arguments.empty() && stateFormat != FormatText::None;
    label->SetText(MutilLanguage::FilledText(key, stateCap, usesAuthored ? authored : arguments));
    return true;
}

bool TextMutil::setText(std::string_view newKey) {
    key = TextKey(newKey);
    return setText();
}

bool TextMutil::setText(std::string_view newKey, StateCapText cap, std::vector<FormatArgument> newArguments) {
    key = TextKey(newKey);
    stateCap = cap;
    arguments = std::move(newArguments);
    return setText();
}

void TextMutil::Awake() {
    MutilLanguage::Instance().OnLanguageChanged.Add(this, [this] { setText(); });
    if (setOnAwake) setText();
}
void TextMutil::Start() {
    if (setOnStart) setText();
}
