/*
 * Saves and restores entities, copies, deletes and transforms them, and switches the kernel's
 * journal. Saving and restoring each come in two forms, one working through callback functions and
 * one through a file path. Both forms of saving build a SaveHeader from the database and the
 * version and hand its fields to the kernel. Restoring first asks kernelReady and reports
 * RestoreFailed without it. VxDbKelCopy wraps a copy object of the kernel and forwards to it.
 */
#include "gateway.h"

#include "dbDatabase.h"
#include "hostHelpers.h"
#include "kernelCall.h"
#include "vxFile.h"
#include "vxSystem.h"
#include "vxText.h"

using Velt::ErrorStatus;

namespace VxDbKel {
namespace {

// Tries the given database, then the one in hostServicesGlobals, then the working database. The
// scale is 25.4, the millimetres in an inch, if measurement() is 0. It is 1.0 otherwise, also if
// there is no database at all.
double unitScale(VxDbDatabase* db)
{
  if (!db)
    db = hostServicesGlobals()->database;
  if (!db)
    db = workingDatabase();
  return db && db->measurement() == 0 ? 25.4 : 1.0;
}

// Returns the folder for the kernel's journal. A folder named in the product's settings lies below the temporary
// folder; it is created if necessary, and the kernel is told to use it. Without that setting, the kernel writes into
// the current folder. Empty if the folder cannot be determined or created.
VxString journalFolder()
{
  // The calls below report failure through this variable, so that a folder problem ends in an
  // empty string.
  std::error_code error;
  const auto settings = PAL::Settings::product(L"Settings.Package");
  const VxString setting = settings.good() ? settings.getString(L"KFJournalPath") : VxString();
  if (setting.isEmpty())
  {
    const auto current = PAL::FileSystem::current_path(error);
    return error ? VxString() : vxFromUtf8(current.c_str());
  }
  const auto temporary = PAL::FileSystem::temp_directory_path(error);
  if (error)
    return VxString();
  const auto folder = temporary / vxPath(setting.c_str());
  PAL::FileSystem::create_directory(folder, error);
  if (error)
    return VxString();
  // The kernel is told only after the folder has been created without error, so it does not
  // receive a path that could not be made.
  VxModeler::Debug::setJournalPath(folder.c_str());
  return vxFromUtf8(folder.c_str());
}

}   // namespace

// The last decimal digit of the version is the minor version: 217 gives major 21 and minor 7, and
// 70 gives major 7 and minor 0.
SaveHeader::SaveHeader(VxDbDatabase* db, int saveVersion)
  : scale(unitScale(db)), major(saveVersion / 10), minor(saveVersion % 10)
{}

bool isValidModelerSaveVersion(int version)
{
  return kernelReady() && VxModeler::Base::isValidSaveVersion(version);
}

ErrorStatus approximateForSave(ENTITY* entity, int version)
{
  // A null entity or a negative version is refused before the kernel is asked. Version 0 has to
  // pass the validity test as well, but then succeeds without any conversion.
  if (!entity || version < 0 || !isValidModelerSaveVersion(version))
    return Velt::InvalidInput;
  // The kernel expects an array, and the address of the parameter serves as an array of one. The
  // caller's own pointer cannot change.
  return statusOf(version == 0 || VxModeler::Base::approximateForSave(&entity, 1, version));
}

ErrorStatus saveEntities(const VxArray<ENTITY*>& entities, const VxModeler::Base::WriteFunction& write,
                         VxDbDatabase* db, int version, bool option)
{
  if (entities.isEmpty())
    return Velt::InvalidInput;
  const SaveHeader header(db, version);
  return statusOf(callKernel([&] {
    return VxModeler::Base::saveEntities(entities.asArrayPtr(), entities.length(), write, header.product, header.scale,
                                         header.major, header.minor, option, false);
  }));
}

ErrorStatus saveEntities(const VxArray<ENTITY*>& entities, const VxString& path, bool text, VxDbDatabase* db,
                         int version, bool option)
{
  if (entities.isEmpty())
    return Velt::InvalidInput;
  const SaveHeader header(db, version);
  // This kernel function returns a status itself, so statusOf is not needed as it is in the
  // overload above.
  return callKernel([&] {
    return VxModeler::VxApp::saveEntities(entities.asArrayPtr(), entities.length(), path, header.product, !text,
                                          header.scale, header.major, header.minor, option);
  });
}

ErrorStatus restoreEntities(VxArray<ENTITY*>& entities, const VxModeler::Base::ReadFunction& read,
                            const VxModeler::Base::SeekFunction& seek, const VxModeler::Base::TellFunction& tell,
                            int* version, bool option1, bool option2, bool option3)
{
  // Emptied before anything can fail, so the caller holds no entities after RestoreFailed. The
  // overload with a path does not touch the list if the kernel is not ready.
  entities.removeAll();
  if (!kernelReady())
    return Velt::RestoreFailed;
  std::vector<ENTITY*> restored;
  int error = 0;
  const VxModeler::Base::RestoreData data(read, seek, tell, option1, option2, option3);
  if (!VxModeler::Base::restoreEntities(data, restored, version, error, vxModelerKfRestoreFlag(), false))
  {
    // A failure may leave the number at 0; then there is nothing to show, and the caller learns of
    // it only through RestoreFailed.
    if (error)
      VxModeler::KelUtils::showError(error);
    return Velt::RestoreFailed;
  }
  for (ENTITY* entity : restored)
    entities.append(entity);
  return Velt::Ok;
}

ErrorStatus restoreEntities(VxArray<ENTITY*>& entities, const VxString& path, bool text, int* version, bool option1,
                            bool option2, bool option3, bool option4)
{
  if (!kernelReady())
    return Velt::RestoreFailed;
  return VxModeler::VxApp::restoreEntities(entities, path, text, vxModelerKfRestoreFlag(), version, option1, option2,
                                           option3, option4);
}

ErrorStatus setJournaling(bool on)
{
  // Without a loaded kernel the request counts as done, but it is not remembered for a later
  // start.
  if (!modelerIsLoaded())
    return Velt::Ok;
  VxModeler::Debug::setJournaling(on);
  if (!on)
    return Velt::Ok;
  const char* const path = VxModeler::Debug::getJournalPath();
  // A path the kernel already has takes precedence. Only without one is journalFolder called,
  // which may create a folder and change the kernel's path. If that yields nothing, the message is
  // left out but journaling stays on.
  const VxString location = path && *path ? vxFromUtf8(path) : journalFolder();
  if (!location.isEmpty())
    vxutPrintf(L"\nJournal files location: %s\n", location);
  return Velt::Ok;
}

ErrorStatus copyEntity(const ENTITY* source, ENTITY*& copy, bool option1, bool option2)
{
  copy = nullptr;
  // A null source succeeds with a null copy and without calling the kernel, so Ok alone does not
  // prove that there is a copy.
  return statusOf(!source ||
                  callKernel([&] { return VxModeler::Base::copyWithOwner(source, copy, option1, option2); }));
}

ErrorStatus deleteEntity(ENTITY*& entity)
{
  return statusOf(!entity || callKernel([&] { return VxModeler::Base::deleteEntity(entity); }));
}

ErrorStatus transformBody(BODY* body, const VxGeMatrix3d& matrix)
{
  // Checked before the kernel is called. A scale of 2 on all three axes passes; 2 on one axis and
  // 1 on the others returns NotUniform.
  if (!matrix.isUniScaledOrtho(VxGeContext::gTol))
    return Velt::NotUniform;
  return statusOf(callKernel([&] { return VxModeler::Base::transformBody(body, matrix); }));
}

// Owns the kernel's copy object until the destructor deletes it. The object may be missing, so the
// other methods test m_copy and then return null or do nothing.
VxDbKelCopy::VxDbKelCopy(const ENTITY* source, bool option1, bool option2)
  : m_copy(callKernel([&] { return new VxModeler::KelUtils::VxKelCopy(source, option1, option2); }))
{}

VxDbKelCopy::~VxDbKelCopy()
{
  delete m_copy;
}

ENTITY* VxDbKelCopy::copiedEntity() const
{
  return m_copy ? m_copy->copiedEntity() : nullptr;
}
ENTITY* VxDbKelCopy::getCopy(const ENTITY* original) const
{
  return m_copy ? m_copy->getCopy(original) : nullptr;
}
ENTITY* VxDbKelCopy::getOriginal(const ENTITY* copy) const
{
  return m_copy ? m_copy->getOriginal(copy) : nullptr;
}

void VxDbKelCopy::setDeleteCopiedEntity(bool on)
{
  if (m_copy)
    m_copy->setDeleteCopiedEntity(on);
}

}   // namespace VxDbKel
