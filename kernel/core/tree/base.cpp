/*
 * Copies, deletes, moves and reverses bodies and entities that stand alone, and finds the matching
 * parts of a body and its copy. A move or reversal computes a new shape and hands it to `commit`,
 * which updates the tree in place, so that the pointer to the body stays valid. Matching goes by
 * position in the lists of the trees, so it holds as long as neither body has been changed since
 * the copy was made.
 */
#include "geOcct.h"
#include "kelBase.h"
#include "topology.h"

#include "../boolean/resultCache.h"
#include "../guarded.h"
#include "../relocation.h"
#include "../shape/shapes.h"

#include <BRep_Builder.hxx>
#include <TopoDS_Wire.hxx>

namespace kel {
namespace {

// Returns the part with the same position in another body with the same tree.
ENTITY* counterpart(const ENTITY* part, const ENTITY* other)
{
  Body* body = bodyOf(other);
  if (!part || !body || !bodyOf(part))
    return nullptr;
  ENTITY* found = KelAccess::kind(*part) == KelAccess::kBody ? body : nullptr;
  forEachKind(
    [&, index = KelAccess::index(*part)](const auto& list) {
      // Each list of the body is visited, and the kind picks the right one: for an edge with index
      // 3, `faces[3]` is passed over and `edges[3]` taken. The index is checked first, as the list
      // may be shorter.
      if (index < list.size() && KelAccess::kind(*list[index]) == KelAccess::kind(*part))
        found = list[index];
    },
    *body);
  return found;
}

// Returns the body of an entity that can be moved or deleted on its own: a body, or a single face, edge or vertex. Null
// for a part of a body.
Body* ownBody(ENTITY* entity)
{
  Body* body = bodyOf(entity);
  return body && (body == entity || body->isPiece) ? body : nullptr;
}

}   // namespace
}   // namespace kel

namespace VxModeler {
namespace Base {

void getModelerVersion(int& major, int& minor, int& point, int& build)
{
  major = 231;
  minor = 0;
  point = 1;
  build = 2;
}

bool isValidSaveVersion(int version)
{
  for (int known : {0, 16, 40, 2080, 2120, 2150, 2180, 2230})
    if (version == known)
      return true;
  return false;
}

// A null source counts as success and gives a null copy. An exception is reported and becomes
// false unless its status is Ok.
bool copyWithOwner(const ENTITY* source, ENTITY*& copy, bool, bool)
try
{
  copy = nullptr;
  if (!source)
    return true;
  if (const kel::Body* body = kel::asBody(source))
  {
    copy = kel::copyBody(*body);
    return true;
  }
  // A part of a body becomes a piece with a body of its own. It takes along its own attributes,
  // but not those of its edges and vertices.
  copy = kel::createPiece(kel::shapeOf(source));
  if (copy)
    KelAccess::attribs(*copy) = KelAccess::attribs(*source);
  return copy != nullptr;
}
catch (...)
{
  return kel::reportException() == Velt::Ok;
}

bool copyWithoutOwner(FACE* source, ENTITY*& copy, bool)
{
  return copyWithOwner(source, copy);
}

bool deleteEntity(ENTITY* entity)
{
  if (!entity)
    return true;
  // Parts of a larger body are refused. For any entity of a piece, the whole piece goes.
  kel::Body* body = kel::ownBody(entity);
  if (body)
    kel::deleteBody(body);
  return body != nullptr;
}

bool transformBody(BODY* body, const VxGeMatrix3d& matrix)
{
  return transformEntity(body, matrix);
}

namespace {

// True for solids with few faces. The steps of a history make such solids and move them to the same places again and
// again, so the results are cached.
bool isSimpleSolid(const kel::Body& body)
{
  constexpr size_t kMostFaces = 10;
  return body.faces.size() <= kMostFaces && kel::kindOf(kel::shapeOf(body)) == kel::BodyKind::solid;
}

// The faces and the matrix entries, row by row, identify a move. A body that is made again from
// the same face shapes thus finds the earlier result.
kel::CacheKey keyOfMove(const kel::Body& body, const VxGeMatrix3d& matrix)
{
  kel::CacheKey key{kel::kTransform, {}};
  for (const kel::Face* face : body.faces)
    key.shapes.push_back(face->shape);
  for (const auto& row : matrix.entry)
    key.numbers.insert(key.numbers.end(), std::begin(row), std::end(row));
  return key;
}

}   // namespace

bool transformEntity(ENTITY* entity, const VxGeMatrix3d& matrix, bool)
{
  kel::Body* body = kel::ownBody(entity);
  gp_Trsf transform;
  // `gp_Trsf` can hold only a uniform scale, so skewed or unevenly scaled matrices are refused
  // before anything changes.
  if (!body || !matrix.isUniScaledOrtho() || !toGp(matrix, transform))
    return false;
  if (matrix == VxGeMatrix3d::kIdentity)
    return true;
  // Wrapped in a function so that the shape is computed only when the cache has no result for it.
  const auto move = [&] {
    return kel::guarded("transformEntity", [&] { return kel::transformed(kel::shapeOf(*body), transform); });
  };
  return kel::reportingExceptions([&] {
           return kel::commit(*body, isSimpleSolid(*body) ? kel::cachedOr(keyOfMove(*body, matrix), move) : move());
         }) == Velt::Ok;
}

bool reverseBody(BODY* entity)
{
  kel::Body* body = kel::asBody(entity);
  // Only for bodies made of wires: in a face, the direction of the edges is tied to the side of
  // the material.
  if (!body || body->wires.empty() || !body->faces.empty())
    return false;
  return kel::commit(*body, kel::guarded("reverseBody", [&] {
           const BRep_Builder builder;
           std::vector<TopoDS_Shape> wires;
           for (const kel::Wire* wire : body->wires)
           {
             std::vector<TopoDS_Shape> edges;
             // Both the direction of each edge and their order are turned. Forward edges a, b, c
             // become c, b, a, each reversed, so that the end of one still meets the start of the
             // next.
             for (const kel::Coedge* use : *wire)
               edges.push_back(use->edge->shape.Oriented(use->reversed ? TopAbs_FORWARD : TopAbs_REVERSED));
             TopoDS_Wire reversed;
             builder.MakeWire(reversed);
             for (auto edge = edges.rbegin(); edge != edges.rend(); ++edge)
               builder.Add(reversed, *edge);
             wires.push_back(reversed);
           }
           return kel::sameEntities(kel::compoundOf(wires));
         })) == Velt::Ok;
}

}   // namespace Base

namespace KelUtils {

VxKelCopy::VxKelCopy(const ENTITY* source, bool, bool) : m_source(source)
{
  Base::copyWithOwner(source, m_copy);
}

VxKelCopy::~VxKelCopy()
{
  // The copy may be null after a failure, which `deleteEntity` accepts.
  if (m_deleteCopy)
    Base::deleteEntity(m_copy);
}

ENTITY* VxKelCopy::getCopy(const ENTITY* original) const
{
  // Comes first because the source may be a single face or edge, whose copy is `m_copy` itself.
  // The lookup by position works only when a whole body was copied.
  if (original == m_source)
    return m_copy;
  return kel::bodyOf(original) == m_source ? kel::counterpart(original, m_copy) : nullptr;
}

ENTITY* VxKelCopy::getOriginal(const ENTITY* copy) const
{
  if (copy == m_copy)
    return const_cast<ENTITY*>(m_source);
  return kel::bodyOf(copy) == m_copy ? kel::counterpart(copy, m_source) : nullptr;
}

}   // namespace KelUtils
}   // namespace VxModeler
