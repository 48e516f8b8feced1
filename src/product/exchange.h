// What the exchange with the maker's web service needs beside the data itself.
#pragma once

#include "core/text/MString.h"

// By this text, which is another one every year, the service knows that a message comes from here. What it is made from
// is the number "SubmissionMultiplier" of the plug-in configuration.
MString MakeSubmissionCheckText();
