#include <gtest/gtest.h>

#include "game/islands/IslandFiles.h"

TEST(IslandFiles, ReadWhatEveryServerHasWritten) {
  const std::string owners = "3\t7\n4\t7\t KB \r\n5\t7\t2\tKB\n\n6\t7\t-4\tKB\t1700000000\n9\t0\tx\t\t0\n";
  EXPECT_EQ(IslandFiles::WriteOwners(IslandFiles::ReadOwners(owners)),
            "3\t7\t0\t\t0\n4\t7\t0\tKB\t0\n5\t7\t2\tKB\t0\n6\t7\t0\tKB\t1700000000\n9\t0\t0\t\t0\n");
  const std::string slots =
      "3\t2\t1\t0\t True \t1700000000\tfalse\n3\t1\t0\t8000\n4\t1\t-1\t0\t1\t\tTRUE\n3\t12\t2\t5\tyes\n";
  EXPECT_EQ(IslandFiles::WriteSlots(IslandFiles::ReadSlots(slots)),
            "3\t1\t0\t8000\tFalse\t0\tFalse\n3\t2\t1\t0\tTrue\t1700000000\tFalse\n"
            "3\t12\t2\t5\tFalse\t0\tFalse\n4\t1\t-1\t0\tFalse\t0\tTrue\n");
}
