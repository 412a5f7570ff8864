/*
 * Holds a lock on the file of a drawing for as long as a VxDbXrefFileLocker lives, and can save
 * the drawing when the lock ends. Lockers of one database share a count: the first opens and locks
 * the file, and further ones only raise the count. Each also holds the lock of the database
 * object, which release() gives back last.
 */
#include "dbXref.h"

#include "dbDatabase.h"
#include "vxFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {
// Opens the file and locks it. Returns -1 if it cannot be locked, or if a save has replaced it meanwhile, for then the
// lock is on the old file.
int lockFile(const wchar_t* name)
{
  const std::filesystem::path path = vxPath(name);
  const int file = ::open(path.c_str(), O_RDWR | O_CLOEXEC);
  struct stat locked = {}, present = {};
  // LOCK_NB makes this fail at once instead of waiting for another holder.
  if (file >= 0 && ::flock(file, LOCK_EX | LOCK_NB) == 0 && ::fstat(file, &locked) == 0 &&
      ::stat(path.c_str(), &present) == 0 && locked.st_ino == present.st_ino && locked.st_dev == present.st_dev)
    return file;
  if (file >= 0)
    ::close(file);
  return -1;
}
}   // namespace

VxDbXrefFileLocker::VxDbXrefFileLocker(VxDbDatabase* database) : m_database(database)
{
  if (!database)
  {
    m_status = Velt::NoDatabase;
    return;
  }
  database->imp()->lock()->lock();
  if (database->imp()->fileLocks++ > 0)
    return;
  m_file = lockFile(database->fileName());
  if (m_file >= 0)
    return;
  // Gives back the count and the database lock taken above. The status is set afterwards.
  release();
  m_status = Velt::CannotOpenFile;
}

VxDbXrefFileLocker::~VxDbXrefFileLocker()
{
  release();
}

void VxDbXrefFileLocker::release()
{
  VxDbDatabase* const database = m_database;
  // Cleared at once, so that the destructor does nothing after a constructor that has already
  // released.
  m_database = nullptr;
  if (!database)
    return;
  if (m_file >= 0)
  {
    // Saved before the descriptor is closed, because closing it ends the lock.
    if (m_savesBack)
      m_status = database->saveDrawing(database->fileName(), database->originalFileVersion());
    ::close(m_file);
  }
  --database->imp()->fileLocks;
  database->imp()->lock()->unlock();
}

bool VxDbXrefFileLocker::isXrefDatabase(const VxDbDatabase* database)
{
  return database && !database->xrefBlockId().isNull();
}
