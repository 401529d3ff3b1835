// texts FOLDER: names every fault of the texts in it, and fails when there is one.
#include <cstdio>

#include "TextRules.h"

int main(int count, char** arguments) {
  if (count != 2) {
    std::fputs("usage: texts FOLDER\n", stderr);
    return 2;
  }
  const auto faults = FindTextFaults(arguments[1]);
  for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
  return faults.empty() ? 0 : 1;
}
