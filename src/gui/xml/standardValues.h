// The kinds of value that a description may name.
#pragma once

#include <memory>

class MString;
class MValue;

// A new value with a variable of its own and the usual range of its kind; null for an unknown name.
std::unique_ptr<MValue> CreateStandardValue(const MString& type);
