#include "values/MStorable.h"

#include "io/xml/MXMLItem.h"

bool MStorable::Save(MXMLItem& item) const {
  item.SetAttribute(name, ToString());
  return true;
}

void MStorable::Load(MXMLItem& item) {
  if (item.HasAttribute(name)) {
    FromString(item.GetAttribute());
  } else {
    SetDefault();
  }
}
