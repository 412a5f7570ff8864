/*
 * Links the tables of boxes in a thread into a stack, which is searched from the newest to the
 * oldest.
 */
#include "knownBoxes.h"

#include "shapes.h"

namespace kel {

namespace {

thread_local KnownBoxes* latest = nullptr;

}   // namespace

KnownBoxes::KnownBoxes(std::initializer_list<TopoDS_Shape> shapes, bool andOfFaces) : m_outer(latest)
{
  for (const TopoDS_Shape& shape : shapes)
  {
    // A new empty entry would hide a box that an outer object already holds.
    if (!find(shape))
      m_boxes.Bind(shape, {});
    for (const TopoDS_Shape& face : andOfFaces ? entitiesOf(shape, TopAbs_FACE) : std::vector<TopoDS_Shape>())
      m_boxes.Bind(face, {});
  }
  // Comes last, so an exception above leaves no pointer to a half-built object.
  latest = this;
}

KnownBoxes::~KnownBoxes()
{
  latest = m_outer;
}

KnownBoxes* KnownBoxes::innermost()
{
  return latest;
}

void KnownBoxes::unwindTo(KnownBoxes* innermost)
{
  // Reads none of the dropped objects, whose stack frames may be gone.
  latest = innermost;
}

std::optional<Bnd_Box>* KnownBoxes::find(const TopoDS_Shape& shape)
{
  for (KnownBoxes* known = latest; known; known = known->m_outer)
    if (std::optional<Bnd_Box>* const box = known->m_boxes.ChangeSeek(shape))
      return box;
  return nullptr;
}

}   // namespace kel
