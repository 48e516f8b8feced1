// Help texts are rich text with a few elements of their own, the short tags, which say what something is and leave its
// look to the help window or to the style sheet of the documentation:
//
//   <name>Mode</name> chooses how the band moves. <value>Fast</value> follows <reference>attack</reference>.
//
// By convention a text begins with its title in <name>. The others are shortcut, shortcutnop, control, symbol, example
// and range.
#pragma once

#include "core/text/MString.h"

// The markup that defines the short tags; it stands in front of a page.
MString GetHelpTagSets();

// Makes text of all markup that is not a help text's own. A stranger's preset can bring a help text, and the browser
// must not run what stands in it.
MString EscapeForeignTags(const MString& text);

// Rewrites short tags, colours, paragraphs and headings, as far as they have no attributes.
void ConvertHelpTagsToHtml(MString& text);

// What stands in the first <name>; empty without one.
MString GetHelpTitle(const MString& text);
