// The texts of plug-in parameters, in both directions: with an empty input these answer the text of the value; any
// other input was typed and becomes the value, and the answer is empty. The value's own text leaves it as it is,
// although the text may be rounded.
#pragma once

#include "core/text/MString.h"

MString TextCallbackPercent(double& fraction, const MString& input);
MString TextCallbackTimeMS(double& seconds, const MString& input);
MString TextCallbackDegrees(double& turn, const MString& input);
MString TextCallbackVolume(double& amplitude, const MString& input);
MString TextCallbackVolumeSqr(double& root, const MString& input);
// Typed frequencies that are not positive change nothing.
MString TextCallbackFrequency(double& hertz, const MString& input);
MString TextCallbackFrequencyLog(double& log10Hertz, const MString& input);
