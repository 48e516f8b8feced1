// What the exchange with the maker's web service needs beside the data itself.
#pragma once

#include "core/text/MString.h"

class MXMLItem;

// Marks the presets of a library's folder, and of those inside, with the attribute "ExchangeIndex": all of them, or
// those that have none yet. Answers how many.
int32_t StampPresetsForExchange(MXMLItem& folder, bool all, const MString& value);

// By this text, which is another one every year, the service knows that a message comes from here. What it is made from
// is the number "SubmissionMultiplier" of the plug-in configuration.
MString MakeSubmissionCheckText();
