#pragma once

class MBitmap;
class MString;

// Saves a PNG file in the folder and answers its name: the base without slashes, cut to what the file system takes,
// and with a number when the name is taken.
MString SaveNewPicture(const MBitmap& picture, const MString& folder, MString base);
