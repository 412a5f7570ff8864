// Values that callers attach to the vertices of a mesh, and their records in the extension dictionary.

#include "dbDictionary.h"
#include "dbImpSubDMesh.h"
#include "dbResbuf.h"

using Velt::ErrorStatus;

namespace {

// How an array of vertex values is stored: the accessors of the plain mesh, the name of its record, and the first of
// the three consecutive group codes of each value.
template<class T>
struct Kind;

// Each value takes the codes from firstCode to firstCode + 2. A normal (0, 0, 1) is stored as 40:
// 0, 41: 0, 42: 1, and the next normal starts at 40 again. Both writeRecord and readRecord take
// the name and the codes from here, so after a change existing records are no longer found or no
// longer accepted.
template<>
struct Kind<VxGeVector3d>
{
  static constexpr auto set = &ZqSdPolygonMesh::setVertexNormals;
  static constexpr auto get = &ZqSdPolygonMesh::vertexNormals;
  static constexpr const wchar_t* name = L"MORV_XREC_SUBDVERTEXNORMALS";
  static constexpr int firstCode = 40;
};

template<>
struct Kind<VxGePoint3d>
{
  static constexpr auto set = &ZqSdPolygonMesh::setVertexTextures;
  static constexpr auto get = &ZqSdPolygonMesh::vertexTextures;
  static constexpr const wchar_t* name = L"MORV_XREC_SUBDVERTEXTEXCOORDS";
  static constexpr int firstCode = 43;
};

template<>
struct Kind<VxCmEntityColor>
{
  static constexpr auto set = &ZqSdPolygonMesh::setVertexColors;
  static constexpr auto get = &ZqSdPolygonMesh::vertexColors;
  static constexpr const wchar_t* name = L"MORV_XREC_SUBDVERTEXCOLORS";
  static constexpr int firstCode = 70;
};

template<class T>
std::array<double, 3> partsOf(const T& value)
{
  return {value.x, value.y, value.z};
}
// Overload resolution prefers this function to the template, which needs members x, y and z. Only
// red, green and blue are stored, as 16-bit integers, and assemble narrows them to bytes again.
std::array<Int16, 3> partsOf(const VxCmEntityColor& value)
{
  return {value.red(), value.green(), value.blue()};
}

void assemble(const std::array<double, 3>& parts, VxGeVector3d& value)
{
  value.set(parts[0], parts[1], parts[2]);
}
void assemble(const std::array<double, 3>& parts, VxGePoint3d& value)
{
  value.set(parts[0], parts[1], parts[2]);
}
void assemble(const std::array<Int16, 3>& parts, VxCmEntityColor& value)
{
  value = VxCmEntityColor(UInt8(parts[0]), UInt8(parts[1]), UInt8(parts[2]));
}

// Opens the record with this name for write. If there is none, creates it, or leaves `record` empty if `create` is
// false.
ErrorStatus openRecord(VxDbObject* entity, const wchar_t* name, bool create, VxDbObjectPointer<VxDbXrecord>& record)
{
  // An entity that has a dictionary already answers AlreadyExists, which is as good as success
  // here.
  const ErrorStatus made = entity->createExtensionDictionary();
  if (made && made != Velt::AlreadyExists)
    return made;
  VxDbObjectPointer<VxDbDictionary> dictionary(entity->extensionDictionary(), VxDb::kForWrite);
  if (dictionary.status())
    return dictionary.status();
  VxDbObjectId id;
  if (!dictionary->getAt(name, id))
    return record.open(id, VxDb::kForWrite);
  if (!create)
    return Velt::Ok;
  auto fresh = std::make_unique<VxDbXrecord>();
  // If setAt fails, the unique_ptr still owns the record and deletes it. After success it has to
  // let go of the record, which is then closed so that it can be opened again through `record`.
  if (const ErrorStatus status = dictionary->setAt(name, fresh.get(), id))
    return status;
  fresh.release()->close();
  return record.open(id, VxDb::kForWrite);
}

template<class T>
ErrorStatus writeRecord(VxDbObject* entity, const VxArray<T>& values)
{
  VxDbObjectPointer<VxDbXrecord> record;
  // An empty array means that the record has to go, so a missing one is not created just to be
  // erased.
  if (const ErrorStatus status = openRecord(entity, Kind<T>::name, !values.isEmpty(), record))
    return status;
  if (!record)
    return Velt::Ok;
  if (values.isEmpty())
    return record->erase();
  VxResbufBuilder chain;
  for (const T& value : values)
  {
    int code = Kind<T>::firstCode;
    for (const auto part : partsOf(value))
      chain.add(code++, part);
  }
  const VxResbufOwner data(chain.take());
  return record->setData(data.get());
}

template<class T>
ErrorStatus readRecord(const VxDbObject* entity, VxArray<T>& values)
{
  // Values are collected here first, so that a damaged record leaves the caller's array as it was.
  // A missing dictionary or record is not an error and gives an empty array.
  VxArray<T> read;
  if (!entity->extensionDictionary().isNull())
  {
    VxDbObjectPointer<VxDbDictionary> dictionary(entity->extensionDictionary());
    if (dictionary.status())
      return dictionary.status();
    VxDbObjectId id;
    if (!dictionary->getAt(Kind<T>::name, id))
    {
      VxDbObjectPointer<VxDbXrecord> record(id);
      if (record.status())
        return record.status();
      const VxResbufOwner data(record->data());
      for (const resbuf* item = data.get(); item;)
      {
        T value;
        // This call only supplies an array of the right element type and size. The loop below
        // overwrites its contents with the stored parts.
        auto parts = partsOf(value);
        int code = Kind<T>::firstCode;
        for (auto& part : parts)
        {
          // The chain has to consist of complete triples in the order of their codes. If it ends
          // after 40 and 41, `item` is null at the third part and the function returns
          // WrongChunkGroup, as it does for a code out of sequence.
          const auto* stored = item && item->type == code++ ? item->get<std::decay_t<decltype(part)>>() : nullptr;
          if (!stored)
            return Velt::WrongChunkGroup;
          part = *stored;
          item = item->next;
        }
        assemble(parts, value);
        read.append(value);
      }
    }
  }
  values = std::move(read);
  return Velt::Ok;
}

}   // namespace

template<class T>
ErrorStatus VxDbImpSubDMesh::setVertexArray(const VxArray<T>& values)
{
  if (!m_mesh)
    return Velt::NoMeshData;
  if (values.length() != m_mesh->vertices().length())
    return Velt::OutOfRange;
  assertWriteEnabled();
  // The record is written before the mesh is changed, so a failure here leaves the values in the
  // mesh as they were.
  const ErrorStatus status = writeRecord(self(), values);
  return status ? status : (m_mesh.get()->*Kind<T>::set)(values);
}

template<class T>
ErrorStatus VxDbImpSubDMesh::getVertexArray(VxArray<T>& values) const
{
  if (!m_mesh)
    return Velt::NoMeshData;
  const VxArray<T>& kept = (m_mesh.get()->*Kind<T>::get)();
  // Values held by the mesh take precedence, and the record is read only if there are none. What
  // is read is not put into the mesh, and its length is not compared with the number of vertices.
  if (kept.isEmpty())
    return readRecord(self(), values);
  values = kept;
  return Velt::Ok;
}

// The template bodies are visible only in this file, so the callers in other files link to these
// instances. A further type of value needs a Kind, partsOf, assemble and two lines here.
template ErrorStatus VxDbImpSubDMesh::setVertexArray(const VxArray<VxGeVector3d>&);
template ErrorStatus VxDbImpSubDMesh::setVertexArray(const VxArray<VxGePoint3d>&);
template ErrorStatus VxDbImpSubDMesh::setVertexArray(const VxArray<VxCmEntityColor>&);
template ErrorStatus VxDbImpSubDMesh::getVertexArray(VxArray<VxGeVector3d>&) const;
template ErrorStatus VxDbImpSubDMesh::getVertexArray(VxArray<VxGePoint3d>&) const;
template ErrorStatus VxDbImpSubDMesh::getVertexArray(VxArray<VxCmEntityColor>&) const;

// Transforms the normals that a caller has given to the vertices, as long as there is one for each vertex.
void VxDbImpSubDMesh::transformVertexNormals(const VxGeMatrix3d& matrix)
{
  VxArray<VxGeVector3d> normals;
  // Without a mesh getVertexArray fails, so m_mesh is not null when the lengths are compared.
  if (getVertexArray(normals) || normals.isEmpty() || normals.length() != m_mesh->vertices().length())
    return;
  // Normals are multiplied by the transposed inverse, because the matrix itself would tilt them
  // under unequal scaling. If x is doubled, the normal (0.707, 0.707, 0) becomes (0.354, 0.707, 0)
  // and, at unit length, (0.447, 0.894, 0), which is again perpendicular to the stretched face.
  // The translation has no part in this.
  const VxGeMatrix3d inverse = matrix.inverse();
  for (VxGeVector3d& normal : normals)
    normal = VxGeVector3d(normal.dotProduct({inverse(0, 0), inverse(1, 0), inverse(2, 0)}),
                          normal.dotProduct({inverse(0, 1), inverse(1, 1), inverse(2, 1)}),
                          normal.dotProduct({inverse(0, 2), inverse(1, 2), inverse(2, 2)}))
               .normal();
  setVertexArray(normals);
}
