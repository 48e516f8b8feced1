#pragma once

// The root of every class that has virtual operations. Owners delete through it.
class MObject {
 public:
  virtual ~MObject() = default;
};
