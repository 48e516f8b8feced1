// The attributes that the description of every control may have.
#include "gui/controls/MControl.h"
#include "gui/xml/MXmlLoader.h"
#include "gui/xml/attributes.h"

// Reads the control's own attributes first and its children last. What is missing keeps the value
// that the control already has, except for "showhelp". Some values are stored straight into
// fields, others go through their setters, so the order of the lines is also the order in which
// the setters run.
void MControl::LoadFromXML(MXMLItem& element) {
  name = element.GetAttributeDefault("id", name);
  if (const auto on = FindIntAttribute(element, "visible")) SetVisible(*on);
  if (const auto text = FindTextAttribute(element, "controltype")) SetControlType(FindIdentifier<MControlType>(*text));
  if (const auto on = FindIntAttribute(element, "enabled")) SetEnabled(*on);
  ReadAttribute(element, "tabstop", flags.tabStop);
  if (const auto text = FindTextAttribute(element, "font")) SetFont(FindIdentifier<MStdFont>(*text));

  // The sizes, ratios and borders read this way are limited to -32767 to 32767.
  ReadSizeAttribute(element, "posx", posX);
  ReadSizeAttribute(element, "posy", posY);
  ReadSizeAttribute(element, "sizex", sizeX);
  ReadSizeAttribute(element, "sizey", sizeY);
  ReadSizeAttribute(element, "minclientsizex", minClientSizeX);
  ReadSizeAttribute(element, "minclientsizey", minClientSizeY);
  ReadAttribute(element, "autodetectminimalsize", flags.autoDetectMinimalSize);
  ReadAttribute(element, "overlaycontrol", flags.overlay);
  ReadAttribute(element, "adaptsize", flags.adaptSize);
  ReadAttribute(element, "plastic", flags.plastic);
  ReadAttribute(element, "plasticadaptsize", flags.plasticAdaptSize);
  ReadAttribute(element, "collapsable", flags.collapsable);
  // Follows "collapsable", so that SetCollapsed already finds this element's flag in place.
  if (const auto on = FindIntAttribute(element, "collapsed")) SetCollapsed(*on);

  ReadSizeAttribute(element, "layoutratiox", layoutRatioX);
  ReadSizeAttribute(element, "layoutratioy", layoutRatioY);
  ReadSizeAttribute(element, "layoutborderx", layoutBorderX);
  ReadSizeAttribute(element, "layoutbordery", layoutBorderY);
  // Must be settled before the loader puts this control into a layout, since AddToLastLayout
  // passes over the parent's client control. A control without a parent ignores the attribute.
  if (FindIntAttribute(element, "clientlayout").value_or(0) && parent) parent->SetClientControl(this);
  if (const auto text = FindTextAttribute(element, "layoutplacement")) layoutPlacement = ParseAlignment(*text);
  ReadAttribute(element, "layoutsaveratio", flags.layoutSaveRatio);

  if (const auto text = FindTextAttribute(element, "caption")) SetCaption(*text);
  if (const auto text = FindTextAttribute(element, "captiontype")) SetCaptionType(FindIdentifier<MCaptionType>(*text));
  // A missing attribute counts as 1, so the help button is added unless the attribute says 0. A 0
  // only refrains from adding it and doesn't remove a button that is already set.
  if (FindIntAttribute(element, "showhelp").value_or(1)) SetCaptionButtons(captionButtons | MCaptionHelp);
  if (const auto text = FindTextAttribute(element, "help")) SetHelpText(*text);
  ReadAttribute(element, "useparenthelp", flags.useParentHelp);

  ReadAttribute(element, "closeonescape", flags.closeOnEscape);
  ReadAttribute(element, "movetoscreencenter", flags.moveToScreenCenter);
  ReadAttribute(element, "autosavestate", flags.autoSaveState);
  ReadAttribute(element, "savewindowpos", flags.saveWindowPos);
  ReadAttribute(element, "savewindowsize", flags.saveWindowSize);
  ReadAttribute(element, "enablesavestate", flags.enableSaveState);
  ReadAttribute(element, "savesubcontrolstate", flags.saveSubControlState);

  // Comes last, so that the children are made in a parent whose own attributes are in place.
  // Controls directly below this element join no layout; only those inside a layout's element do.
  MXmlLoader::CreateChildren(*this, element);
}
