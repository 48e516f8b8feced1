// EXPECT_THROWS(statement, message, code): the statement ends in an MException with exactly these.
#pragma once

#include <gtest/gtest.h>

#include "core/MException.h"
#include "support/print.h"

// The statement runs in a block of its own, so what it declares is gone afterwards. An exception
// of another type passes through. After a wrong message or code the test still goes on.
#define EXPECT_THROWS(statement, message, code)                     \
  try {                                                             \
    statement;                                                      \
    ADD_FAILURE() << #statement " does not throw";                  \
  } catch (const MException& thrown) {                              \
    EXPECT_EQ(thrown.GetMessage(), MString(message)) << #statement; \
    EXPECT_EQ(thrown.GetCode(), code) << #statement;                \
  }
