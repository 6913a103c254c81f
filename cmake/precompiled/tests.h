// What is compiled once for all tests, after program.h.

// As the GTest targets define it on the command line.
#define GTEST_HAS_PTHREAD 1

#include <gmock/gmock.h>
#include <gtest/gtest.h>
