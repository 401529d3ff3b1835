// texts TEXTS SOURCES: names every fault of the texts in these folders, and fails when there is one.
#include <cstdio>

#include "TextRules.h"

int main(int count, char** arguments) {
  if (count != 3) {
    std::fputs("usage: texts TEXTS SOURCES\n", stderr);
    return 2;
  }
  const auto faults = FindTextFaults(arguments[1], arguments[2]);
  for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
  return faults.empty() ? 0 : 1;
}
