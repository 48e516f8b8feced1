// The document of a preset library, in memory. Its root holds "preset" elements and folders, "Directory" elements,
// which hold the same again:
//
//   <Tessivarpresets>
//     <preset compressed="1" name="Air">78DA...</preset>
//     <Directory Name="Drums"> ... </Directory>
//   </Tessivarpresets>
//
// The text of a compressed preset is the whole plain element, as a zlib stream in hexadecimal digits.
#pragma once

#include "io/xml/MXMLItem.h"

class MMemoryStream;

inline constexpr char kPresetElement[] = "preset";
inline constexpr char kFolderElement[] = "Directory";

// Empty for a folder without one.
MString GetFolderName(const MXMLItem& folder);

// The presets of a folder, then those of the folders in it. A preset's place in this list is its index.
MList<MXMLItem*> CollectPresetItems(MXMLItem& folder);

// Compresses the plain presets below `root`, and answers how many. Presets without names stay plain.
int32_t CompressPresetItems(MXMLItem& root);
// Gives `settings` what the preset holds, in either form. Throws for a damaged one.
void DecompressPresetItem(const MXMLItem& preset, MXMLItem& settings);
// Reads a whole document from bytes that may be compressed. Throws for what is none, is cut off, or unpacks to more
// than `limit` bytes.
void UnpackDocument(MMemoryStream& bytes, int32_t limit, MXMLItem& document);

// For what leaves this machine: where the user keeps his sounds is nobody else's business. Answers whether the settings
// told of any.
bool ForgetSamplePaths(MXMLItem& settings);

// Whether the two hold exactly the same.
bool IsSameItem(const MXMLItem& a, const MXMLItem& b);
// A preset or folder as it would be if there had been no online exchange to mark it.
MXMLItem WithoutExchangeMarks(MXMLItem item);

// Marks the presets in and below a folder with the attribute "ExchangeIndex": all of them, or those that have none yet.
// Answers how many.
int32_t StampPresetsForExchange(MXMLItem& folder, bool all, const MString& value);

struct MMergeResult {
  int32_t added = 0;
  int32_t leftOut = 0;  // because their folder has a preset of their name, with other settings
};
// Adds to each folder of `target` the presets and folders of `source` whose names it lacks, and stamps them. Throws
// when one of either has no name.
MMergeResult MergePresetItems(MXMLItem& target, MXMLItem& source, int64_t exchangeIndex);
