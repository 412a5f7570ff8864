// Saves and reads a mesh: the fields of the entity, those of the mesh, then the properties of its parts. Material mappers of faces
// are not part of this record: they are kept beside the mesh in a round-trip section, in files of every release that knows meshes.
//
// In releases without meshes the entity is replaced by a block that holds its edges as polylines.

#include "dbBlockReference.h"
#include "dbDatabase.h"
#include "dbDictionary.h"
#include "dbDxf.h"
#include "dbImpSubDMesh.h"
#include "dbResbuf.h"
#include "fileRelease.h"

using Velt::ErrorStatus;

namespace {

constexpr wchar_t kMarker[] = L"VxDbSubDMesh";
constexpr wchar_t kMapperSection[] = L"RTSubDSubentMapper";

// Stored first in both forms of the record, before the fields whose layout depends on it. Both
// readers refuse a higher number before they read any field.
constexpr Int16 kFormatVersion = 2;
// The comparison in decomposeForSave includes this number: 19 gets the block of polylines, 20
// keeps the mesh.
constexpr int kLastReleaseWithoutMeshes = 19;

// Reads until the filer fails, and never reserves memory for the stored count, which may be wrong.
template<class T, class Read>
void readArray(VxDbDwgFiler* filer, VxArray<T>& values, Read&& read)
{
  Int32 count = 0;
  filer->readInt32(count);
  // A count of zero or below gives no rounds and leaves the array empty.
  for (Int32 i = 0; i < count; ++i)
  {
    T value{};
    read(value);
    // Tested between reading and appending, so a value cut off by the end of the data is not kept.
    // With a count of 1000 and data for 10 values, the eleventh round ends the loop. If the filer
    // has failed before the call, at most one round runs.
    if (filer->filerStatus())
      return;
    values.append(value);
  }
}

// A missing count means that there are no elements. WrongChunkGroup if an element has another group code.
template<class T, class Read>
ErrorStatus readArray(VxDbDxfFiler* filer, int countCode, VxArray<T>& values, Read&& read)
{
  Int32 count = 0;
  VxDbDxfUtils::readInt(filer, count, countCode);
  for (Int32 i = 0; i < count; ++i)
  {
    T value{};
    // The array keeps the elements read before the failure. The caller must drop it, as
    // dxfInFields does by returning before takeMesh.
    if (read(value))
      return Velt::WrongChunkGroup;
    values.append(value);
  }
  return Velt::Ok;
}

// Reports the failure to the filer as well: the drawing then keeps the unreadable record as a proxy. Otherwise an empty mesh would
// replace it at the next save.
ErrorStatus refuse(VxDbDwgFiler* filer, ErrorStatus status)
{
  if (status)
    filer->setFilerStatus(status);
  return status;
}
ErrorStatus refuse(VxDbDxfFiler* filer, ErrorStatus status)
{
  return status ? filer->setError(status, L"%s", veltErrorStatusText(status)) : status;
}

// Keys from a file pass this test before they enter m_records. It relies on the face and vertex
// types being the ends of one unbroken range.
bool isPart(Int64 key)
{
  return MeshKey::typeOf(key) >= kSdFace && MeshKey::typeOf(key) <= kSdVertex;
}

}   // namespace

// The mesh as it was before the drag, if there is one. Files and undo must not see the steps of a drag.
const VxDbImpSubDMesh& VxDbImpSubDMesh::stateBeforeDrag() const
{
  return m_dragStart ? *m_dragStart->imp() : *this;
}

// --- binary

ErrorStatus VxDbImpSubDMesh::dwgOutFields(VxDbDwgFiler* filer)
{
  if (const ErrorStatus status = VxDbImpEntity::dwgOutFields(filer))
    return status;
  // A copy gets the mesh as it stands now, in the middle of a drag too. Other filers get the
  // shape, level and part properties from before the drag.
  const VxDbImpSubDMesh& kept = filer->filerType() == VxDb::kCopyFiler ? *this : stateBeforeDrag();
  const MeshArrays arrays = kept.meshArrays();
  // From here on the order and width of the values must match dwgInFields exactly, because the
  // binary form has no codes by which a reader could find its place again.
  filer->writeInt16(kFormatVersion);
  filer->writeBool(m_subdivisionFlag);
  filer->writeUInt32(UInt32(kept.m_level));
  filer->writeInt32(arrays.vertices.length());
  for (const VxGePoint3d& vertex : arrays.vertices)
    filer->writePoint3d(vertex);
  // This is the count of numbers, not of faces. In the face lists walked in this class each face
  // is its corner count followed by its corners, so one quadrilateral takes five numbers.
  filer->writeInt32(arrays.faceList.length());
  for (const int number : arrays.faceList)
    filer->writeInt32(number);
  // Counts pairs: 12 edges are followed by 24 integers.
  filer->writeInt32(arrays.edges.length());
  for (const ZqSdEdge& edge : arrays.edges)
  {
    filer->writeInt32(edge.first);
    filer->writeInt32(edge.second);
  }
  filer->writeInt32(arrays.creases.length());
  for (const double crease : arrays.creases)
    filer->writeDouble(crease);
  filer->writeInt32(Int32(kept.m_records.size()));
  for (const auto& [key, properties] : kept.m_records)
  {
    // Keys are 64 bits wide in memory and 32 bits in the record. The readers widen them again
    // without a sign.
    filer->writeUInt32(UInt32(key));
    properties.dwgOut(filer);
  }
  return filer->filerStatus();
}

// Reads what dwgOutFields wrote, in the same order. The mesh is built at the end from the complete
// arrays, so a record that breaks off leaves no partial mesh.
ErrorStatus VxDbImpSubDMesh::dwgInFields(VxDbDwgFiler* filer)
{
  // Comes before the first read, so that an early return leaves an empty mesh and not the previous
  // one.
  resetMesh();
  if (const ErrorStatus status = VxDbImpEntity::dwgInFields(filer))
    return status;
  Int16 version = 0;
  filer->readInt16(version);
  if (version > kFormatVersion)
    return refuse(filer, Velt::UnknownVersion);
  UInt32 level = 0;
  MeshArrays arrays;
  filer->readBool(m_subdivisionFlag);
  filer->readUInt32(level);
  // No check is needed after each array: once the filer has failed, the later reads stop after one
  // round at most, and the test behind the part properties catches the failure.
  readArray(filer, arrays.vertices, [&](VxGePoint3d& vertex) { filer->readPoint3d(vertex); });
  readArray(filer, arrays.faceList, [&](int& number) { filer->readInt32(number); });
  readArray(filer, arrays.edges, [&](ZqSdEdge& edge) {
    filer->readInt32(edge.first);
    filer->readInt32(edge.second);
  });
  readArray(filer, arrays.creases, [&](double& crease) { filer->readDouble(crease); });
  Int32 recordCount = 0;
  filer->readInt32(recordCount);
  for (Int32 i = 0; i < recordCount && !filer->filerStatus(); ++i)
  {
    UInt32 key = 0;
    VxDbSubDMeshSubentProperties properties;
    filer->readUInt32(key);
    // A record with an unknown kind of key is read in full and then dropped, so the next one still
    // starts at the right place. If a key occurs twice, the later record wins.
    if (!properties.dwgIn(filer) && isPart(key))
      m_records[key] = std::move(properties);
  }
  if (filer->filerStatus())
    return filer->filerStatus();

  // Undo and copy filers skip this, as do files of the current release. For those of other
  // releases the mappers come from the section written by saveMappersToRoundTrip.
  if (filer->filerType() == VxDb::kFileFiler && FileRelease(*filer).version != VxDb::kCurrentDwgVersion)
    restoreMappersFromRoundTrip();
  m_level = int(level);
  // takeMesh can reject arrays that were read without trouble, and that failure has to reach the
  // filer too.
  const ErrorStatus status = refuse(filer, takeMesh(arrays));
  // Must follow takeMesh, because the clone has to contain the restored mesh.
  if (m_dragStart)   // an undo during a drag: the drag continues from the restored mesh
    m_dragStart.reset(VxDbSubDMesh::cast(clone()));
  return status;
}

// --- tagged

ErrorStatus VxDbImpSubDMesh::dxfOutFields(VxDbDxfFiler* filer)
{
  if (const ErrorStatus status = VxDbImpEntity::dxfOutFields(filer))
    return status;
  const VxDbImpSubDMesh& kept = stateBeforeDrag();
  const MeshArrays arrays = kept.meshArrays();
  filer->writeItem(100, kMarker);
  // Each array has its own code for its count, but face numbers and edge ends share code 90. The
  // reader tells them apart by count and order alone, so neither may change on one side only.
  filer->writeInt16(71, kFormatVersion);
  filer->writeInt16(72, m_subdivisionFlag);
  filer->writeInt32(91, kept.m_level);
  filer->writeInt32(92, arrays.vertices.length());
  for (const VxGePoint3d& vertex : arrays.vertices)
    filer->writeItem(10, vertex);
  filer->writeInt32(93, arrays.faceList.length());
  for (const int number : arrays.faceList)
    filer->writeInt32(90, number);
  filer->writeInt32(94, arrays.edges.length());
  for (const ZqSdEdge& edge : arrays.edges)
  {
    filer->writeInt32(90, edge.first);
    filer->writeInt32(90, edge.second);
  }
  filer->writeInt32(95, arrays.creases.length());
  for (const double crease : arrays.creases)
    filer->writeItem(140, crease);
  // Uses code 90 again, directly after the creases. The keys below reuse 91, the code of the
  // level, so here too the position decides the meaning.
  filer->writeInt32(90, Int32(kept.m_records.size()));
  for (const auto& [key, properties] : kept.m_records)
  {
    filer->writeUInt32(91, UInt32(key));
    properties.dxfOut(filer);
  }
  return filer->filerStatus();
}

ErrorStatus VxDbImpSubDMesh::dxfInFields(VxDbDxfFiler* filer)
{
  resetMesh();
  if (const ErrorStatus status = VxDbImpEntity::dxfInFields(filer))
    return status;
  // Data without the marker is no error in itself: the mesh stays empty and the result is the
  // state of the filer.
  if (!filer->atSubclassData(kMarker))
    return filer->filerStatus();
  Int16 version = 0;
  VxDbDxfUtils::readInt16(filer, version, 71);
  // The version starts at 0, so a record without group 71 is refused. The binary reader has no
  // such lower bound.
  if (version <= 0 || version > kFormatVersion)
    return refuse(filer, Velt::UnknownVersion);
  VxDbDxfUtils::readBool(filer, m_subdivisionFlag, 72);
  VxDbDxfUtils::readInt(filer, m_level, 91);

  MeshArrays arrays;
  // The arrays are read one after another until one fails. After a wrong group code the following
  // items would be taken for something else.
  ErrorStatus status =
    readArray(filer, 92, arrays.vertices, [&](VxGePoint3d& vertex) { return VxDbDxfUtils::readPoint(filer, vertex); });
  if (!status)
    status = readArray(filer, 93, arrays.faceList, [&](int& number) { return VxDbDxfUtils::readInt(filer, number); });
  if (!status)
    status = readArray(filer, 94, arrays.edges, [&](ZqSdEdge& edge) {
      const ErrorStatus first = VxDbDxfUtils::readInt(filer, edge.first);
      return first ? first : VxDbDxfUtils::readInt(filer, edge.second);
    });
  if (!status)
    status = readArray(filer, 95, arrays.creases,
                       [&](double& crease) { return VxDbDxfUtils::readDouble(filer, crease, 140); });
  if (status)
    return refuse(filer, status);

  // The key is read as a signed number and cast to UInt32 before it is widened. A stored
  // 2147483649 arrives as -2147483647, and the cast restores it; widening it directly would give a
  // negative key.
  Int32 recordCount = 0, key = 0;
  VxDbDxfUtils::readInt(filer, recordCount);
  // Ends at the count or at the first item that is not a key, so a count that is too high does no
  // harm here.
  for (Int32 i = 0; i < recordCount && !VxDbDxfUtils::readInt(filer, key, 91); ++i)
  {
    VxDbSubDMeshSubentProperties properties;
    if (!properties.dxfIn(filer) && isPart(UInt32(key)))
      m_records[UInt32(key)] = std::move(properties);
  }
  return filer->filerStatus() ? filer->filerStatus() : refuse(filer, takeMesh(arrays));
}

// --- material mappers, kept beside the mesh: for each the key of its face, four settings and a matrix

namespace {

// Takes the section off the mesh and hands its chain to the returned owner, which is empty if
// there was no section. A second call therefore finds nothing.
VxResbufOwner takeMapperSection(VxDbObject* mesh)
{
  resbuf* section = nullptr;
  VxXrecRoundTrip::yankSection(mesh, kMapperSection, section);
  return VxResbufOwner(section);
}

}   // namespace

ErrorStatus VxDbImpSubDMesh::saveMappersToRoundTrip()
{
  VxResbufBuilder section;
  for (const auto& [key, properties] : m_records)
  {
    if (!properties.mapper)
      continue;
    const VxGiMapper& mapper = *properties.mapper;
    // The order is key, four settings, then the matrix row by row. restoreMappersFromRoundTrip
    // expects exactly this order and these codes.
    section.add(160, key);
    for (const Int16 setting : {mapper.projection, mapper.autoTransform, mapper.uTiling, mapper.vTiling})
      section.add(70, setting);
    for (const auto& row : mapper.transform.entry)
      for (const double entry : row)
        section.add(40, entry);
  }
  // The temporary owner lives until the end of the statement, so the chain stays valid during
  // putSection and is freed afterwards.
  if (!section.isEmpty())
    return VxXrecRoundTrip::putSection(self(), kMapperSection, VxResbufOwner(section.take()).get());
  takeMapperSection(self());   // a section from an earlier save would restore mappers that have been removed since
  return Velt::Ok;
}

// Adds the mappers to the records already read. As the section is taken off the mesh, repeated
// calls from the different loading paths leave the records as they are.
ErrorStatus VxDbImpSubDMesh::restoreMappersFromRoundTrip()
{
  const VxResbufOwner section = takeMapperSection(self());
  const resbuf* item = section.get();
  const auto take = [&item](int code, auto& value) {
    // Moves on only if both the group code and the stored type fit the variable: Int64 for keys,
    // Int16 for settings, double for matrix entries. Otherwise the value and the position stay
    // unchanged.
    const auto* stored = item && item->type == code ? item->get<std::decay_t<decltype(value)>>() : nullptr;
    if (stored)
    {
      value = *stored;
      item = item->next;
    }
    return stored != nullptr;
  };
  for (Int64 key = 0; take(160, key) && isPart(key);)
  {
    VxGiMapper mapper;
    VxGeMatrix3d transform;
    bool isWhole = true;
    // After the first item that does not fit, the remaining ones are not tried, so nothing is
    // assigned from a wrong position.
    for (Int16* setting : {&mapper.projection, &mapper.autoTransform, &mapper.uTiling, &mapper.vTiling})
      isWhole = isWhole && take(70, *setting);
    for (auto& row : transform.entry)
      for (double& entry : row)
        isWhole = isWhole && take(40, entry);
    if (isWhole)
      mapper.transform = transform;   // half a matrix would distort the material
    // Creates the record if the face has no other properties. A mapper cut off in its matrix still
    // keeps its settings, with the default transform.
    m_records[key].mapper = mapper;
    if (!isWhole)
      break;
  }
  return Velt::Ok;
}

// Counterpart of preRecomposeFromCurrentVersion: this one puts the mappers into the section, that
// one takes them out again.
ErrorStatus VxDbImpSubDMesh::preDecomposeToCurrentVersion(bool& changed)
{
  const ErrorStatus status = VxDbImpEntity::preDecomposeToCurrentVersion(changed);
  return status ? status : saveMappersToRoundTrip();
}

ErrorStatus VxDbImpSubDMesh::preRecomposeFromCurrentVersion(bool& changed)
{
  const ErrorStatus status = VxDbImpEntity::preRecomposeFromCurrentVersion(changed);
  return status ? status : restoreMappersFromRoundTrip();
}

// Does for tagged files what the end of dwgInFields does for binary ones.
ErrorStatus VxDbImpSubDMesh::postDxfInObjectsFromVersion(VxDbDxfFiler* filer)
{
  return FileRelease(*filer).version == VxDb::kCurrentDwgVersion ? Velt::Ok : restoreMappersFromRoundTrip();
}

// --- earlier releases

ErrorStatus VxDbImpSubDMesh::decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                              VxDbObjectId& replacementId, bool& exchangeXData)
{
  // Cleared first, so that a null replacement tells the caller that the mesh has not been
  // replaced.
  replacement = nullptr;
  replacementId.setNull();
  exchangeXData = false;
  return version <= kLastReleaseWithoutMeshes ? decomposeToEdgeBlock(replacement, exchangeXData)
                                              : saveMappersToRoundTrip();
}

// Builds the polylines before it touches the database. A mesh without usable edges therefore
// leaves no empty block behind and is reported as Ok without a replacement.
ErrorStatus VxDbImpSubDMesh::decomposeToEdgeBlock(VxDbObject*& replacement, bool& exchangeXData)
{
  std::vector<std::unique_ptr<VxDbEntity>> polylines;
  for (int edge = 0; m_mesh && edge < m_mesh->edges().length(); ++edge)
  {
    std::unique_ptr<VxDbEntity> polyline;
    if (!buildEdgePolyline(edge, polyline))
      polylines.push_back(std::move(polyline));
  }
  if (polylines.empty())
    return Velt::Ok;
  if (!database())
    return Velt::InvalidInput;

  VxDbObjectPointer<VxDbBlockTable> blocks(database()->blockTableId(), VxDb::kForWrite);
  if (blocks.status())
    return blocks.status();
  auto fresh = std::make_unique<VxDbBlockTableRecord>();
  fresh->setName(L"*U");
  VxDbObjectId blockId;
  // Until add succeeds, the record belongs to this function and is freed on return. Afterwards the
  // database owns it, so it is released and closed, then opened again by its id. The polylines
  // below follow the same rule.
  if (const ErrorStatus status = blocks->add(fresh.get(), blockId))
    return status;
  fresh.release()->close();
  VxDbObjectPointer<VxDbBlockTableRecord> block(blockId, VxDb::kForWrite);
  for (std::unique_ptr<VxDbEntity>& polyline : polylines)
  {
    if (const ErrorStatus status = block->appendVxDbEntity(polyline.get()))
      return status;
    polyline.release()->close();
  }
  // The polylines keep the coordinates of the mesh, so a reference at the origin shows them in the
  // right place.
  auto reference = std::make_unique<VxDbBlockReference>(VxGePoint3d::kOrigin, blockId);
  reference->setPropertiesFrom(self());
  // Set only together with a replacement, when there is an object that can take over the extended
  // data.
  exchangeXData = true;
  replacement = reference.release();
  return Velt::Ok;
}
