// An object that keeps itself as one attribute of an XML item.
#pragma once

#include "core/MObject.h"
#include "core/containers/MUserData.h"
#include "core/text/MString.h"

class MXMLItem;

class MStorable : public MObject {
 public:
  MString name = "value";  // of the attribute
  MUserData userData;      // the owner's; the context of its callbacks

  // The text that is stored, and back.
  virtual MString ToString() const { return {}; }
  virtual void FromString(const MString&) {}

  // Answers whether anything changed.
  virtual bool SetDefault() { return false; }

  // Answers true: something was written.
  virtual bool Save(MXMLItem& item) const;
  // An item without the attribute gives the default.
  virtual void Load(MXMLItem& item);
};
