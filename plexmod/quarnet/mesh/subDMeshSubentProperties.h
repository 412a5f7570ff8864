// subDMeshSubentProperties.h
//
// The properties that a face, edge or vertex of a mesh can have in place of the entity's: colour, material, transparency, and the
// mapper that places the material on it. The mesh keeps one record for each such part, under the key of the part.
//
// Files contain all of them but the mapper, which is saved separately, in a round-trip section (dbImpSubDMeshFiling.cpp).
#pragma once

#include "dbColor.h"
#include "dbTypes.h"
#include "giMapper.h"

#include <map>
#include <optional>

class VxDbDwgFiler;
class VxDbDxfFiler;

struct VxDbSubDMeshSubentProperties
{
  enum Kind : Int32 { kColor = 0, kMaterial = 1, kTransparency = 2, kMapper = 3 };

  std::optional<VxCmColor> color;
  std::optional<VxDbObjectId> material;
  std::optional<VxCmTransparency> transparency;
  std::optional<VxGiMapper> mapper;

  int count() const { return color.has_value() + material.has_value() + transparency.has_value() + mapper.has_value(); }
  void remove(Kind kind);

  Velt::ErrorStatus dwgOut(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgIn(VxDbDwgFiler* filer);
  Velt::ErrorStatus dxfOut(VxDbDxfFiler* filer) const;
  Velt::ErrorStatus dxfIn(VxDbDxfFiler* filer);
};

// The key identifies a part of the mesh and is also its graphics marker: the index, and the type in the lowest three bits.
using VxDbSubDMeshSubentRecords = std::map<Int64, VxDbSubDMeshSubentProperties>;

namespace MeshKey {
constexpr Int64 of(int type, Int64 index)
{
  return Int64(UInt64(index) * 8 + UInt64(type));
}
inline Int64 of(const VxDbSubentId& id)
{
  return of(id.type(), id.index());
}
constexpr int typeOf(Int64 key)
{
  return int(key & 7);
}
constexpr Int64 indexOf(Int64 key)
{
  return key >> 3;
}
inline VxDbSubentId subentOf(Int64 key)
{
  return VxDbSubentId(typeOf(key), indexOf(key));
}
}   // namespace MeshKey
