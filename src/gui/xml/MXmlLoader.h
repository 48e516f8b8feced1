// Builds controls, layouts and values from their description in XML:
//
//   <panel caption="Band">
//     <grid columns="2">
//       <static text="Gain"/>
//       <tracker id="gain"><value type="volume"/></tracker>
//     </grid>
//   </panel>
//
// The loader only knows which class an element's name stands for; each object reads its own attributes. It knows the
// layouts, the values and the plain controls by itself, and every higher layer adds its classes with a line each:
//
//   MXmlLoader::RegisterControl<MProgressBar>("progressbar", 0.0, 100.0);
//
// Names are found whatever their letter case. Only the window's thread uses the loader.
#pragma once

#include <functional>
#include <memory>

#include "gui/controls/MControl.h"

class MValue;
class MXMLItem;

class MXmlLoader {
 public:
  using ControlCreator = std::function<MControl&(MControl& parent)>;

  // The arguments are those of the constructor behind the parent and the name. A name that is registered again keeps
  // the newer class.
  template <class Control, class... Arguments>
  static void RegisterControl(const MString& element, Arguments... arguments) {
    RegisterCreator(element,
                    [=](MControl& parent) -> MControl& { return parent.Add<Control>(MString(), arguments...); });
  }
  static void RegisterCreator(const MString& element, ControlCreator create);

  // Makes what the sub-elements describe, and skips those with unknown names. Controls inside a layout's element go
  // into the parent's last layout. When this throws, what was made before stays.
  static void CreateChildren(MControl& parent, MXMLItem& element, bool addToLayout = false);
  // Null for an unknown "type"; throws without one.
  static std::unique_ptr<MValue> CreateValue(MXMLItem& element);
};
