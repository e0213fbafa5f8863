/*
 * Writes a literal text, clearing the key so that no translation stays tied to it.
 */
#include "ui/common/ui_extention.h"

void UIExtention::SetValue(Label* text, std::string value) {
    if (!text) return;
    if (auto localized = text->Get<TextMutil>()) localized->key.clear();
    text->SetText(std::move(value));
}
