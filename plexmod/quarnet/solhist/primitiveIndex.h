// primitiveIndex.h
//
// Where a sub-entity id of a solid says which step of the history it means: the step's place among the nodes, from 1, in
// bits 24 to 31 of the index. Without it an id means the solid's own body. A signed byte, hence no more than 127 nodes.
#pragma once

#include "dbTypes.h"
#include "giMarker.h"

namespace PrimitiveIndex {
constexpr int firstBit = 24;
constexpr Int64 partMask = (Int64(1) << firstBit) - 1;

constexpr int of(const VxDbSubentId& id)
{
  return Int8(id.index() >> firstBit & 0xFF);
}
constexpr VxDbSubentId without(const VxDbSubentId& id)
{
  return of(id) ? VxDbSubentId(id.type(), id.index() & partMask, id.typeClass()) : id;
}
// Bits that are set already stay set.
constexpr VxDbSubentId with(const VxDbSubentId& id, int primitive)
{
  return primitive ? VxDbSubentId(id.type(), Int32(id.index()) | Int64(primitive) << firstBit, id.typeClass()) : id;
}
// By which a part is drawn: of a step, or of the solid's own body without one.
constexpr Int64 markerOf(const VxDbSubentId& id, int primitive)
{
  const auto part = static_cast<UInt32>(id.index());
  switch (id.type())
  {
  case VxDb::kFaceSubentType: return SolidGsMarker::indexToFaceMarker(part, primitive);
  case VxDb::kEdgeSubentType: return SolidGsMarker::indexToEdgeMarker(part, primitive);
  default: return SolidGsMarker::indexToVertexMarker(part, primitive);
  }
}
}   // namespace PrimitiveIndex
