// While one of these lives, "C:/" is a folder of its own, in which tests may write.
#pragma once

#include "platform/paths.h"
#include "support/TemporaryFolder.h"

class DriveFolder : public TemporaryFolder {
 public:
  DriveFolder() { SetDriveRoot(Native().native()); }
  ~DriveFolder() { SetDriveRoot(""); }
};
