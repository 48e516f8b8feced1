// The system's clipboard, for text and for formats of our own, which other processes know by their names. It holds one
// format at a time. Failures throw an MException with a text for the user; so does reading a format that is not there.
// Writing nothing leaves the clipboard as it was. Window thread.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

class MMemoryStream;
class MSharedBuffer;
class MXMLItem;

// The same name gives the same number. Any thread, at any time.
uint32_t RegisterClipboardFormatByName(const MString& name);

void WriteClipboardData(uint32_t format, const MSharedBuffer& buffer);
// Others who share the buffer keep what it held.
void ReadClipboardData(uint32_t format, MSharedBuffer& buffer);

void WriteClipboardText(const MString& text);
MString GetClipboardText();

void WriteClipboardStream(uint32_t format, MMemoryStream& stream);
// The stream holds the data afterwards, and stands at its start.
void ReadClipboardStream(uint32_t format, MMemoryStream& stream);

void SaveXMLItemToClipboard(uint32_t format, const MXMLItem& item);
void LoadXMLItemFromClipboard(uint32_t format, MXMLItem& item);
