// No catalog can name a place outside its label's folder; a damaged configuration or manifest does no harm.
#include "engine/base/json_writer.h"
#include "sdk/foundation/web/content_download_manager.h"
#include "tests/support/fuzz_home.h"

static void Check(const std::string& text) {
    for (auto& [label, files] : ContentCatalog::Parse(text).value_or(ContentCatalog()).labels) {
        const LabelUpdate update(label, files, false);
        if (update.MissingBytes() < 0) __builtin_trap();
        const std::string folder = Files::Home() + "/content/" + label + "/";
        for (const ContentFile& file : files)
            for (auto& name : {"0/" + file.name, "arrived/" + file.sha256})
                if (std::filesystem::path(folder + name).lexically_normal() != folder + name) __builtin_trap();
    }
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const FuzzHome home;
    const std::string text(reinterpret_cast<const char*>(data), size);
    ContentDownloadPanelSO::Parse(text);
    Files::Write(home.path + "/content/a/manifest.json", text);
    ContentStore::Mount();
    Check(text);

    // Random bytes would hardly get past the digest, so they also stand in a catalog that is otherwise sound.
    const JsonWriter files[] = {
        JsonWriter().Add("name", text.substr(size / 4)).Add("size", 1).Add("sha256", std::string(64, 'a'))};
    Check(JsonWriter().Add("labels", JsonWriter().Add(text.substr(0, size / 4), files).Add("a", files)).Text());
    Check(R"({"labels":{"a":[{"name":"n","sha256":")" + std::string(64, 'a') + R"(","size":)" + text + "}]}}");
    return 0;
}
