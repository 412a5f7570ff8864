/*
 * Defines an entity whose body text lives, in DWG files from version 30 on, in a data record apart
 * from the fields and is read only when first asked for. Older DWG files and filers of other types
 * carry the body among the fields. The child and the extra text take other routes where the fields
 * omit them: a round-trip section and extended data. The field behaviour, which is stored with the
 * brick, selects special conduct while saving or loading, such as changing other bricks or
 * refusing the record.
 */
#include "brick.h"

#include "dbDataStore.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbMemoryFiler.h"
#include "dbOpen.h"
#include "dbResbuf.h"
#include "vxText.h"

VXDB_DEFINE_CLASS_WITH_IMP(Brick, ImpBrick)

int Brick::read = 0;

namespace {
const wchar_t* schemaName = L"BRICK_BODY";
const wchar_t* extraApplication = L"BRICK_EXTRA";
const wchar_t* childSection = L"BRICK_CHILD";
constexpr int firstWithChild = 26;

template<class Filer>
int versionOf(const Filer* filer)
{
  VxDb::VxDbDwgVersion version = 0;
  int maintenance = 0;
  filer->dwgVersion(version, maintenance);
  return version;
}

VxDsSchema* schema()
{
  static VxDsSchema* made = [] {
    IVxDsSchemaEditor* editor = nullptr;
    VxDsSchema* result = nullptr;
    if (!VxDbDs::getVxDsSchemaManager()->newSchema(schemaName, editor))
    {
      editor->addProperty(L"Body", VxDsSchema::kBlob, 0);
      editor->commit(result);
    }
    return result;
  }();
  return made;
}
}   // namespace

void Brick::enroll()
{
  vxdbStartHost();
  schema();
  // Each call of add comes through here, so the class must be registered only once.
  if (!desc())
    newVxRxClass(
      L"Brick", L"VxDbEntity", 19, 0, 0, [] { return static_cast<VxRxObject*>(new Brick); }, L"BRICK", L"Tests",
      nullptr);
}

VxDbObjectId Brick::add(VxDbDatabase& database, double size, const wchar_t* name)
{
  enroll();
  Brick* made = new Brick;
  made->brick()->size = size;
  made->brick()->name = name;
  VxDbObjectId id;
  database.addVxDbObject(made, id);
  made->close();
  return id;
}

ImpBrick* Brick::at(const VxDbObjectId& id)
{
  // The brick is closed again on return, so the pointer lasts only as long as the object stays in
  // memory.
  VxDbObjectPointer<Brick> opened(id);
  return opened ? opened->brick() : nullptr;
}

// --- the body, which stays in its record until it is first needed

VxDsPtr<IVxDsRecord> ImpBrick::record(bool create)
{
  std::vector<VxDsPtr<IVxDsRecord>> records;
  getVxDsRecords(schemaName, records);
  if (!records.empty())
    return records.front();
  if (!create)
    return {};
  VxDsPtr<IVxDsRecord> made(schema()->createRecord());
  attachVxDsRecord(made.get());
  return made;
}

const std::string& ImpBrick::body()
{
  // Once m_hasBody is set the record is not consulted, so a text from setBody is not overwritten
  // by the stored one. If there is no record or it cannot be opened, the flag stays false and the
  // next call tries again.
  VxDsPtr<IVxDsRecord> from = m_hasBody ? VxDsPtr<IVxDsRecord>() : record(false);
  IVxDsData* opened = nullptr;
  if (from && !from->openData(1, opened))
  {
    VxDsPtr<IVxDsData> data(opened);
    const VxDsFieldRef field{data->layout(), data->layout()->fieldIndex(L"Body")};
    UInt64 got = 0;
    m_body.resize(data->blobSize(field));
    data->read(field, m_body.data(), m_body.size(), 0, got);
    from->close();
    m_hasBody = true;
  }
  return m_body;
}

void ImpBrick::setBody(std::string text)
{
  m_body = std::move(text);
  m_hasBody = m_bodyChanged = true;
}

Velt::ErrorStatus ImpBrick::saveBody()
{
  // A body that was never changed stays in its record and need not be loaded for a save.
  if (!m_bodyChanged)
    return Velt::Ok;
  IVxDsData* opened = nullptr;
  VxDsPtr<IVxDsRecord> into = record(true);
  // Leaves m_bodyChanged set, so a later save tries again.
  if (const auto status = into->openData(2, opened))
    return status;
  VxDsPtr<IVxDsData> data(opened);
  const VxDsFieldRef field{data->layout(), data->layout()->fieldIndex(L"Body")};
  data->write(field, m_body.data(), m_body.size(), 0);
  // Writing "hi" over "hello" would leave "hillo" without the new size.
  data->setSize(field, m_body.size());
  into->close();
  m_bodyChanged = false;
  return Velt::Ok;
}

// --- saving and reading

void ImpBrick::changeOthers()
{
  // The child made below ends this for later saves, so the partner is renamed once.
  if (behaviour != changesOthers || !child.isNull())
    return;
  child = Brick::add(*database(), 7, L"late");
  VxDbObjectPointer<Brick> other(partner, VxDb::kForWrite);
  other->assertWriteEnabled();
  other->brick()->name = L"renamed";
}

Velt::ErrorStatus ImpBrick::dwgOutFields(VxDbDwgFiler* filer)
{
  // Only a save to a file may change other bricks; a filer of another type leaves them alone.
  if (filer->filerType() == VxDb::kFileFiler)
    changeOthers();
  VxDbImpEntity::dwgOutFields(filer);
  const int version = versionOf(filer);
  filer->writeInt32(behaviour);
  filer->writeDouble(size);
  filer->writeString(name);
  filer->writeHardPointerId(partner);
  if (version >= firstWithChild)
    filer->writeHardOwnershipId(child);
  if (filer->filerType() != VxDb::kFileFiler || version < 30)
  {
    filer->writeString(vxFromUtf8(body().c_str()));
    if (filer->filerType() != VxDb::kFileFiler)
      filer->writeString(vxFromUtf8(extra.c_str()));
  }
  else if (const auto status = saveBody())
    return status;
  return filer->filerStatus();
}

Velt::ErrorStatus ImpBrick::dwgInFields(VxDbDwgFiler* filer)
{
  assertWriteEnabled();
  ++Brick::read;
  VxDbImpEntity::dwgInFields(filer);
  const int version = versionOf(filer);
  filer->readInt32(behaviour);
  filer->readDouble(size);
  filer->readString(name);
  filer->readHardPointerId(partner);
  if (version >= firstWithChild)
    filer->readHardOwnershipId(child);
  else if (filer->filerType() == VxDb::kFileFiler)
    takeChildBack(version);
  if (filer->filerType() != VxDb::kFileFiler || version < 30)
  {
    VxString text;
    filer->readString(text);
    // Marks the body as changed, so a brick from an older file gets a record when it is next saved
    // in the new format.
    setBody(vxToUtf8(text));
    if (filer->filerType() != VxDb::kFileFiler)
    {
      filer->readString(text);
      extra = vxToUtf8(text);
    }
    return filer->filerStatus();
  }
  // Checked after the fields, since behaviour is one of them. This point is reached only for files
  // of version 30 and later.
  if (behaviour == refusesRecord)
    return Velt::UnknownVersion;
  if (ImpBrick* other = behaviour == opensPartner ? Brick::at(partner) : nullptr)
    size += other->size;
  if (behaviour == findsSuccessor)
  {
    Brick* successor = new Brick;
    successor->brick()->name = L"successor";
    return self()->handOverTo(successor, true, true);
  }
  return filer->filerStatus();
}

Velt::ErrorStatus ImpBrick::dxfOutFields(VxDbDxfFiler* filer)
{
  changeOthers();
  // The body does not appear among the items below, so it must be in its record.
  if (const auto status = saveBody())
    return status;
  VxDbImpEntity::dxfOutFields(filer);
  filer->writeItem(100, L"Brick");
  filer->writeItem(90, behaviour);
  filer->writeItem(40, size);
  filer->writeItem(1, name);
  filer->writeItem(340, partner);
  if (versionOf(filer) >= firstWithChild)
    filer->writeItem(360, child);
  return filer->filerStatus();
}

Velt::ErrorStatus ImpBrick::dxfInFields(VxDbDxfFiler* filer)
{
  assertWriteEnabled();
  ++Brick::read;
  VxDbImpEntity::dxfInFields(filer);
  if (!filer->atSubclassData(L"Brick"))
    return filer->filerStatus();
  VxDbDxfUtils::readInt(filer, behaviour);
  VxDbDxfUtils::readDouble(filer, size);
  VxDbDxfUtils::readString(filer, name);
  VxDbDxfUtils::readObjectId(filer, partner, 340);
  if (versionOf(filer) >= firstWithChild)
    VxDbDxfUtils::readObjectId(filer, child, 360);
  if (behaviour == refusesRecord)
    return Velt::UnknownVersion;
  if (ImpBrick* other = behaviour == opensPartner ? Brick::at(partner) : nullptr)
    size += other->size;
  resbuf more;
  return filer->readItem(&more);   // EndOfObject, which counts as success
}

// --- hooks that save what the fields do not contain

Velt::ErrorStatus ImpBrick::preDecomposeToCurrentVersion(bool&)
{
  if (extra.empty())
    return Velt::Ok;
  // Setting extended data needs write access, which is given back below whether or not setXData
  // succeeds.
  if (const auto status = upgradeOpen())
    return status;
  resbuf* chain = vxutBuildList(1001, extraApplication, 1000, vxFromUtf8(extra.c_str()).c_str(), 0);
  const auto status = self()->setXData(chain);
  vxutRelRb(chain);
  downgradeOpen();
  return status;
}

Velt::ErrorStatus ImpBrick::preRecomposeFromCurrentVersion(bool&)
{
  resbuf* chain = self()->xData(extraApplication);
  // The first item is the application's name and the second the text, as
  // preDecomposeToCurrentVersion builds them.
  if (chain && chain->next)
    extra = vxToUtf8(*chain->next->get<VxString>());
  vxutRelRb(chain);
  return Velt::Ok;
}

Velt::ErrorStatus ImpBrick::sendChildAround(VxDb::VxDbDwgVersion version)
{
  // Leaves a trace of the call in the name: "a" saved for 25 becomes "a for 25".
  name = VxString::format(L"%s for %d", name, version);
  return version >= firstWithChild || child.isNull()
           ? Velt::Ok
           : VxXrecRoundTrip::putSectionHardOwnershipId(self(), childSection, child);
}

void ImpBrick::takeChildBack(VxDb::VxDbDwgVersion version)
{
  // dwgInFields has made this test already, but postDxfInObjectsFromVersion calls for any version.
  if (version < firstWithChild)
    VxXrecRoundTrip::yankSectionHardOwnershipId(self(), childSection, child);
}

Velt::ErrorStatus ImpBrick::preDwgToVersion(VxDbDwgFiler* filer)
{
  return sendChildAround(versionOf(filer));
}

Velt::ErrorStatus ImpBrick::preDxfToVersion(VxDbDxfFiler* filer)
{
  return sendChildAround(versionOf(filer));
}

Velt::ErrorStatus ImpBrick::postDxfInObjectsFromVersion(VxDbDxfFiler* filer)
{
  takeChildBack(versionOf(filer));
  return Velt::Ok;
}

Velt::ErrorStatus ImpBrick::decomposeForSave(VxDb::VxDbDwgVersion, VxDbObject*& replacement,
                                             VxDbObjectId& replacementId, bool& exchangeXData)
{
  // The results are set first, so a brick with another behaviour reports no replacement. A smaller
  // one is handed over by pointer, with the id left null because it is not in the database.
  replacement = nullptr;
  replacementId.setNull();
  exchangeXData = true;
  if (behaviour == becomesSmaller)
  {
    Brick* smaller = new Brick;
    smaller->brick()->size = -1;
    replacement = smaller;
  }
  return Velt::Ok;
}
