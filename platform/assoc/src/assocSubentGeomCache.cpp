/*
 * Keeps a private copy of the geometry of one vertex, edge or face, and files it. Setters empty
 * the cache before they fill it, so that one kind is held at a time, with m_type telling which.
 * Getters report whether their kind is present.
 */
#include "assocPersSubent.h"
#include "geCurve.h"
#include "gePlane.h"

namespace {
enum SubentType : Int16 { kNothing = 0, kFace = 1, kEdge = 2, kVertex = 3 };
}   // namespace

void VxDbAssocSubentGeomCache::setPoint(const VxGePoint3d& point)
{
  invalidate();
  m_type = kVertex;
  m_point = point;
}

void VxDbAssocSubentGeomCache::setCurve(const VxGeCurve3d& curve)
{
  invalidate();
  m_type = kEdge;
  m_curve.reset(curve.copy());
}

void VxDbAssocSubentGeomCache::setSurface(const VxGeSurface& surface)
{
  invalidate();
  m_type = kFace;
  m_surface.reset(surface.copy());
}

bool VxDbAssocSubentGeomCache::getPoint(VxGePoint3d& point) const
{
  if (m_type == kVertex)
    point = m_point;
  return m_type == kVertex;
}

bool VxDbAssocSubentGeomCache::getCurve(VxGeCurve3d*& curve) const
{
  // The caller gets a copy of its own to delete, or null and false if no curve is held.
  curve = m_curve ? m_curve->copy() : nullptr;
  return curve;
}

bool VxDbAssocSubentGeomCache::getSurface(VxGeSurface*& surface) const
{
  surface = m_surface ? m_surface->copy() : nullptr;
  return surface;
}

void VxDbAssocSubentGeomCache::listFields(VxDbFields& fields)
{
  const auto* plane = dynamic_cast<const VxGePlane*>(m_surface.get());
  // Of the surfaces only planes are filed. Another surface is written as type 0, so it stays
  // usable in memory but reads back as an empty cache.
  Int16 type = m_type == kFace && !plane ? Int16(kNothing) : m_type;
  fields.value(70, type);
  if (fields.isReading())
  {
    invalidate();
    m_type = type;
  }
  if (type == kVertex)
    fields.value(10, m_point);
  else if (type == kEdge)
  {
    VxArray<double> numbers;
    if (m_curve)
      VxGeIO::pack(*m_curve, numbers);
    fields.list(90, 40, numbers);
    if (fields.isReading())
      m_curve.reset(VxGeIO::unpack(numbers));
  }
  else if (type == kFace)
  {
    VxGePoint3d origin;
    VxGeVector3d axis1, axis2;
    if (plane)
      plane->getCoordSystem(origin, axis1, axis2);
    fields.value(10, origin);
    fields.value(10, axis1);
    fields.value(10, axis2);
    if (fields.isReading())
      m_surface = std::make_shared<VxGePlane>(origin, axis1, axis2);
  }
  else if (type != kNothing)
    fields.refuse(Velt::WrongSubentType);
  // Prevents a cache that claims an edge but has no curve, as when the numbers could not be
  // unpacked.
  if (type == kEdge && !m_curve)
    invalidate();
}
