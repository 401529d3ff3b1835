// texts CONTENT SOURCES: names every fault of the texts in these folders, and every record that lacks its
// text or its icon. Fails when there is one.
#include <algorithm>
#include <cstdio>
#include <iterator>

#include "RecordRules.h"
#include "TextRules.h"
#include "common/content/ContentLoader.h"

int main(int count, char** arguments) {
  if (count != 3) {
    std::fputs("usage: texts CONTENT SOURCES\n", stderr);
    return 2;
  }
  const Path content = arguments[1];
  auto faults = FindTextFaults(content / "texts", arguments[2]);
  try {
    const Resources resources({content});
    const Catalogues catalogues = LoadCatalogues(resources);
    std::ranges::move(
        FindRecordFaults(catalogues, WrittenTexts(resources), PaintedIcons(content), PaintedBodies(content)),
        std::back_inserter(faults));
    std::ranges::move(FindForgottenUses(catalogues, content), std::back_inserter(faults));
  } catch (const std::exception& error) {
    faults.push_back(error.what());
  }
  for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
  return faults.empty() ? 0 : 1;
}
