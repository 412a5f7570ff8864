// dbXref.h
//
// Changing a drawing that is shown in others as a reference. Whoever changes it holds its file locked meanwhile, and
// the changes go into the file when he lets go.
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
  int m_file = -1;   // of the outermost lock
};
