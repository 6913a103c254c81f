// What is compiled once for all tests, after program.h.

#include <gmock/gmock.h>
#include <gtest/gtest.h>
