// The authors' reference names only what exists, and every processor.
#include <gtest/gtest.h>

#include <sstream>

#include "core/acting/act.h"
#include "engine/base/files.h"

namespace {

// Holds the authors' reference and the registered classes against each other in both directions:
// what a table row names must exist with its fields, and each processor that can be created must
// have a row.
TEST(KitReference, IsTrue) {
    std::istringstream reference(Files::Read("docs/kit.md").value() + Files::Read("docs/processors.md").value());
    std::set<const ClassDescription*> named;
    for (std::string line; std::getline(reference, line);) {
        if (!line.starts_with("| `")) continue;
        SCOPED_TRACE(line);
        // Three characters, the bar, the space and the backquote, are skipped. In a row starting
        // "| `Ab`" the closing quote is at 5, so 5 - 3 = 2 characters are kept.
        auto written = Data::Parse(line.substr(3, line.find('`', 3) - 3), "docs");
        auto& name = written.kind == Data::Text ? written.text : written.names.at(0);
        // Acts and answers are loaded for real by the acting tests.
        if (Acting::ActKinds().contains(name) || ClassDescription::FindShort(name)) continue;
        auto kind = ClassDescription::Find(name);
        // An assertion rather than an expectation, as `kind` is used right below.
        ASSERT_TRUE(kind && kind->create) << "there is no " << name;
        named.insert(kind);
        if (written.kind != Data::Map) continue;
        for (auto& field : written.items[0].names) EXPECT_TRUE(kind->FindField(field)) << name << " has no " << field;
    }
    for (auto& [name, kind] : ClassDescription::All())
        if (kind.create && name.starts_with("Processable::") && name.ends_with("Processor"))
            EXPECT_TRUE(named.contains(&kind)) << "nothing tells authors of " << name;
}

}  // namespace
