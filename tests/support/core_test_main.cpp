#include <gtest/gtest.h>

#include <cstdlib>

#include "support/paths.h"

int main(int argc, char** argv) {
  setenv("VYR_ROOT", (buildFolder() + "/test_state").c_str(), 0);  // never the developer's own files
  testing::InitGoogleTest(&argc, argv);
  return RUN_ALL_TESTS();
}
