// Reading the attributes of a style's definition. Any file may claim to be a style, so numbers are limited here, far
// beyond what makes sense, and the arithmetic behind can be plain.
#pragma once

#include <cstdint>

#include "graphics/MColor.h"
#include "io/xml/MXMLItem.h"

int32_t ReadIntegerKey(const MXMLItem& item, const MString& key, int32_t otherwise);
int32_t ReadRequiredIntegerKey(const MXMLItem& item, const MString& key);
uint8_t ReadByteKey(const MXMLItem& item, const MString& key, uint8_t otherwise);  // the low 8 bits
double ReadRealKey(const MXMLItem& item, const MString& key, double otherwise);
MColor ReadColorKey(const MXMLItem& item, const MString& key, const MString& otherwise);
MColor ReadRequiredColorKey(const MXMLItem& item, const MString& key);

// "maincolor0" and its like.
MString NumberedKey(const MString& key, size_t number);
