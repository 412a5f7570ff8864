// Reading drawings. Modules depend on the order of the steps, because they collect and complete data on the way.

#include "dbAdaptors.h"
#include "dbDatabase.h"
#include "dbDxfText.h"
#include "dbEvent.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "eachObject.h"
#include "textDrawing.h"
#include "vxStatusOf.h"

namespace {
using NamingServices = VxDbCore2dAssocPersSubentManagerServices;
using SurfaceServices = VxDbCore2dAssocSurfaceServices;

// While an object of this class exists, the database is the working database and is marked as being read.
class ReadSession
{
public:
  explicit ReadSession(VxDbDatabase& database) : m_database(database), m_quiet(&database)
  {
    if (VxDbHostApplicationServices* services = *VxDbHostApplicationServices::getRefPtr())
    {
      m_before = services->workingDatabase();
      services->setWorkingDatabase(&database);
    }
    database.setReading(true);
    if (NamingServices::host())
      database.imp()->setAssocFileReadPersIdsCollector(NamingServices::host()->createFileReadPersIdsCollector());
  }
  ~ReadSession()
  {
    VxDbAssocFileReadPersIdsCollector* collector = m_database.imp()->getAssocFileReadPersIdsCollector();
    m_database.imp()->setAssocFileReadPersIdsCollector(nullptr);
    if (collector && NamingServices::host())
      NamingServices::host()->deleteFileReadPersIdsCollector(collector);
    m_database.setReading(false);
    if (VxDbHostApplicationServices* services = *VxDbHostApplicationServices::getRefPtr())
      services->setWorkingDatabase(m_before);
  }
  ReadSession(const ReadSession&) = delete;
  ReadSession& operator=(const ReadSession&) = delete;

private:
  VxDbDatabase& m_database;
  VxDbDatabase* m_before = nullptr;
  VxDbDisableUndoRecordingHelper m_quiet;
};

// Lets objects that were read from text complete themselves, now that all objects are there.
void completeTexts(VxDbDatabase& database, const OpenedDrawing& drawing, const std::vector<VxDbObjectId>& ids)
{
  vxdbForEach(ids, [&](VxDbObject& object) {
    const OpenedDrawing::Release* const release = drawing.releaseOfText(object.objectId().handle());
    if (!release)
      return Velt::ErrorStatus(Velt::Ok);
    VxDbDxfTextReader filer(&database, {}, release->version, release->maintenance);
    return object.imp()->postDxfInObjectsFromVersion(&filer);
  });
}

void setVersions(VxDbDatabase& database, int version, int maintenance)
{
  VxDbDatabase::FileVersions& versions = database.fileVersions();
  versions.original = version;
  versions.originalMaintenance = maintenance;
  versions.lastSavedAs = version;
}

void finishRead(VxDbDatabase& database, const std::vector<VxDbObjectId>& readObjects,
                void (VxRxEventReactor::*complete)(VxDbDatabase*))
{
  vxdbForEach(readObjects, [&](VxDbObject& object) {
    if (NamingServices::host() && object.imp()->xData())
      NamingServices::host()->notifyAboutObjectWithUsedIdsDuringFileOpen(&database, &object);
    bool changed = false;
    return object.imp()->preRecomposeFromCurrentVersion(changed);
  });
  if (SurfaceServices::host())
    SurfaceServices::host()->insureLegacyBodiesHaveNamingData(&database);
  if (VxDbSectionServices::host())
    VxDbSectionServices::host()->rebuildSectionManagerIfFlagged(&database);
  // Must come before the event, because the first listener to that ends the collecting of names without removing unused
  // ones.
  if (NamingServices::host())
    NamingServices::host()->fileReadCompleted(&database, database.xrefBlockId().isNull());
  VxDbEventImp::vxDbEventObj()->send(complete, &database);
}
}   // namespace

Velt::ErrorStatus VxDbDatabase::readDrawing(const wchar_t* path)
{
  return vxStatusOf([&]() -> Velt::ErrorStatus {
    if (m_handles.count() > 0)
      return Velt::AlreadyInDatabase;   // a drawing is read into an empty database
    DrawingFile file;
    if (const auto status = DrawingFile::open(path, file))
      return status;

    ReadSession session(*this);
    setVersions(*this, file.version, file.maintenance);
    m_fileName = path;
    auto drawing = std::make_unique<OpenedBinary>(*this, std::move(file));
    const std::vector<VxDbObjectId> ids = drawing->objectsToReadAtOnce(NamingServices::host() != nullptr);
    OpenedBinary& binary = *drawing;
    setRecordSource(std::move(drawing));
    if (binary.hasTexts())
    {
      vxdbForEach(ids, [](VxDbObject&) { return Velt::Ok; });
      completeTexts(*this, binary, ids);
    }
    finishRead(*this, ids, &VxRxEventReactor::drawingOpened);
    return Velt::Ok;
  });
}

Velt::ErrorStatus VxDbDatabase::readDxf(const wchar_t* path)
{
  return vxStatusOf([&]() -> Velt::ErrorStatus {
    if (m_handles.count() > 0)
      return Velt::AlreadyInDatabase;
    ReadSession session(*this);
    const auto abort = [this](Velt::ErrorStatus status) {
      VxDbEventImp::vxDbEventObj()->send(&VxRxEventReactor::dxfReadAborted, this);
      return status;
    };
    std::unique_ptr<OpenedText> drawing;
    if (const auto status = OpenedText::open(path, *this, drawing))
      return abort(status);
    OpenedText& text = *drawing;
    setVersions(*this, text.release().version, text.release().maintenance);
    setRecordSource(std::move(drawing));

    const std::vector<VxDbObjectId> ids = vxdbAllObjects(*this);
    // Read all objects now, and refuse the drawing if one cannot be read: it could not be written again.
    if (const auto status = vxdbForEach(ids, [](VxDbObject&) { return Velt::Ok; }))
      return abort(status);
    text.forgetText();

    completeTexts(*this, text, ids);
    finishRead(*this, ids, &VxRxEventReactor::dxfReadComplete);
    return Velt::Ok;
  });
}
