// dbXref.h
//
// Changes of a drawing that other drawings show as an external reference. The file must be locked meanwhile; releasing
// the lock saves the changes.
#pragma once

#include "veltStatus.h"

class VxDbDatabase;

class VxDbXrefFileLocker
{
public:
  // status() is that of the lock: NoDatabase; CannotOpenFile when the file cannot be written or somebody else has it
  // locked. A second lock on the same drawing is part of the first.
  explicit VxDbXrefFileLocker(VxDbDatabase* database);
  ~VxDbXrefFileLocker();   // releases
  VxDbXrefFileLocker(const VxDbXrefFileLocker&) = delete;
  VxDbXrefFileLocker& operator=(const VxDbXrefFileLocker&) = delete;

  Velt::ErrorStatus status() const { return m_status; }
  void doNotSaveBack() { m_savesBack = false; }
  // Saves the drawing and unlocks its file. status() is that of the save afterwards.
  void release();

  static bool isXrefDatabase(const VxDbDatabase* database);

private:
  VxDbDatabase* m_database = nullptr;   // null once released
  Velt::ErrorStatus m_status = Velt::Ok;
  bool m_savesBack = true;
  int m_file = -1;   // descriptor of the locked file, in the outermost lock only
};
