// The fixture of all tests of windows: the operations of Desktop are the test's own.
#pragma once

#include <gtest/gtest.h>

#include "support/print.h"
#include "support/printGraphics.h"
#include "support/windows/Desktop.h"

class WindowTest : public testing::Test, public Desktop {};
