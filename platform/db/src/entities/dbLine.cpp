// Everything straight: lines, rays and lines without end.

#include "dbDatabase.h"
#include "dbFields.h"
#include "dbImpCurve.h"
#include "fieldAccess.h"
#include "geEntities.h"
#include "geMatrix.h"
#include "giDraw.h"

namespace {
// A segment held by its two end points alone. Length and direction are computed from them when
// needed, and the entity's parameter is the distance from the start.
class ImpLine : public VxDbImpCurve
{
public:
  explicit ImpLine(VxDbEntity* self) : VxDbImpCurve(self) {}

  std::unique_ptr<VxGeCurve3d> geometry() const override { return std::make_unique<VxGeLineSeg3d>(start, end); }
  std::unique_ptr<VxGeCurve3d> extendedGeometry() const override
  {
    // Coincident ends give no direction for an endless line, so the segment itself is returned.
    if (start == end)
      return geometry();
    return std::make_unique<VxGeLine3d>(start, end);
  }
  // The parameter of the geometry runs from 0 to 1, that of the entity from 0 to the length.
  double toGeometry(const VxGeCurve3d&, double param) const override { return length() > 0 ? param / length() : 0.0; }
  // For a line of length 10, parameter 0.25 of the geometry is 2.5 here. The opposite conversion
  // yields 0 for a line of no length, which avoids a division by zero.
  double fromGeometry(const VxGeCurve3d&, double param) const override { return param * length(); }
  bool isClosed() const override { return false; }

  VxDbExtrusion* extrusion() override { return &upright; }

  // Moves the end that lies on the side of the parameter. For a line from (0, 0, 0) to (10, 0, 0),
  // 12 moves the end to (12, 0, 0) and -3 moves the start to (-3, 0, 0). Parameters then count
  // from the new start, so the old one is at 3. Values within the line are rejected.
  Velt::ErrorStatus extend(double param) override
  {
    const VxGeVector3d direction = (end - start).normal();
    if (direction.isZeroLength() || !std::isfinite(param) || (param >= 0 && param <= length()))
      return Velt::InvalidInput;
    return change(param < 0 ? start : end, start + direction * param);
  }
  Velt::ErrorStatus reverseCurve() override
  {
    beginChange();
    std::swap(start, end);
    return Velt::Ok;
  }

  VxGePoint3d start;
  VxGePoint3d end;
  VxDbExtrusion upright;

protected:
  int evaluateInRange(double param, VxGePoint3d& point, VxGeVector3d* derivatives, int count) const override
  {
    // A line of no length has a zero direction, so the point stays at the start and the
    // derivatives are zero.
    const VxGeVector3d direction = length() > 0 ? (end - start) / length() : VxGeVector3d();
    // At the full length the stored end is returned, so that rounding cannot make the last point
    // differ from it.
    point = param == length() ? end : start + direction * param;
    // The parameter is a distance, so the first derivative is a unit vector and the higher ones
    // vanish.
    for (int i = 0; i < count; ++i)
      derivatives[i] = i == 0 ? direction : VxGeVector3d();
    return count;
  }
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(L"VxDbLine");
    fields.value(10, start);
    fields.value(11, end);
    upright.listFields(fields);
  }
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override
  {
    start.transformBy(matrix);
    end.transformBy(matrix);
    upright.applyMatrix(matrix);
    return Velt::Ok;
  }
  void getGrips(VxArray<Grip>& grips) const override
  {
    grips.append({start, GripRole::vertex});
    grips.append({start + (end - start) * 0.5, GripRole::whole});
    grips.append({end, GripRole::vertex});
  }
  // The index follows the order in getGrips: 0 is the start and 2 the end.
  Velt::ErrorStatus moveGrip(int index, const VxGeVector3d& offset) override
  {
    (index == 0 ? start : end) += offset;
    return Velt::Ok;
  }

private:
  double length() const { return start.distanceTo(end); }
};

// The implementation of rays and endless lines. Both pass through the base point; a ray starts there.
class ImpEndless : public VxDbImpCurve
{
public:
  // bothWays tells an endless line from a ray and does not change after construction.
  ImpEndless(VxDbEntity* self, bool bothWays) : VxDbImpCurve(self), m_bothWays(bothWays) {}

  std::unique_ptr<VxGeCurve3d> geometry() const override
  {
    if (m_bothWays)
      return std::make_unique<VxGeLine3d>(base, direction);
    return std::make_unique<VxGeRay3d>(base, direction);
  }
  std::unique_ptr<VxGeCurve3d> extendedGeometry() const override
  {
    return std::make_unique<VxGeLine3d>(base, direction);
  }
  bool isClosed() const override { return false; }

  // The direction is stored with unit length, so that parameters and the reach in worldDraw are
  // distances. A zero vector is rejected.
  Velt::ErrorStatus setDirection(const VxGeVector3d& vector)
  {
    const VxGeVector3d unit = vector.normal();
    return unit.isZeroLength() ? Velt::InvalidInput : change(direction, unit);
  }
  Velt::ErrorStatus extend(double param) override
  {
    // Only a ray can grow, and only backwards from its base. The negated comparison also rejects
    // NaN. With the base at the origin and direction x, -5 moves the base to (-5, 0, 0).
    if (m_bothWays || !(param < 0) || !std::isfinite(param))
      return Velt::InvalidInput;
    return change(base, base + direction * param);
  }
  // Draws the line as far as the extents of the drawing reach.
  bool worldDraw(VxGiWorldDraw* draw) override
  {
    VxDbImpEntity::worldDraw(draw);
    const VxDbDatabase* drawing = draw->context() ? draw->context()->database() : database();
    // The sum of the distances to two opposite corners is no less than the distance to any point
    // of the box, wherever the base lies. For extents from (0, 0) to (3, 4) and a base at the
    // origin, the reach is 1 + 0 + 5 = 6. The added 1 leaves something to draw when the drawing
    // has no extents.
    double reach = 1.0;
    if (drawing && !VxDbExtents(drawing->extmin(), drawing->extmax()).isEmpty())
      reach += base.distanceTo(drawing->extmin()) + base.distanceTo(drawing->extmax());
    drawWire(draw, VxGeLineSeg3d(m_bothWays ? base - direction * reach : base, base + direction * reach));
    return true;
  }
  // A ray cannot be reversed, because it has only one end.
  Velt::ErrorStatus reverseCurve() override { return m_bothWays ? change(direction, -direction) : Velt::NotApplicable; }

  VxGePoint3d base;
  VxGeVector3d direction{1, 0, 0};

protected:
  void listFields(VxDbFields& fields) override
  {
    fields.beginClass(m_bothWays ? L"VxDbXline" : L"VxDbRay");
    fields.value(10, base);
    fields.value(11, direction);
  }
  Velt::ErrorStatus applyMatrix(const VxGeMatrix3d& matrix) override
  {
    base.transformBy(matrix);
    // Zero tolerance lets a direction that a very small scale has shortened still be normalized
    // instead of being taken for a zero vector.
    direction = (matrix * direction).normal(VxGeTol(0, 0));
    return Velt::Ok;
  }
  void getGrips(VxArray<Grip>& grips) const override { grips.append({base, GripRole::whole}); }
  Velt::ErrorStatus moveGrip(int, const VxGeVector3d&) override { return Velt::NotApplicable; }

private:
  bool m_bothWays = false;
};

// The cast is unchecked and relies on the constructor of VxDbLine having made an ImpLine.
ImpLine& impOf(const VxDbLine* entity)
{
  return *static_cast<ImpLine*>(entity->imp());
}
// Takes the common base class so as to serve rays and endless lines alike. It must not be called
// for other curves, as nothing checks the type.
ImpEndless& impOf(const VxDbCurve* entity)
{
  return *static_cast<ImpEndless*>(entity->imp());
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbLine, ImpLine)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbRay, ImpEndless)
VXDB_DEFINE_CLASS_WITH_IMP(VxDbXline, ImpEndless)

VxDbLine::VxDbLine()
{
  makeImp<ImpLine>(this);
}

// The delegated constructor creates the implementation first, so its fields exist when they are
// set here.
VxDbLine::VxDbLine(const VxGePoint3d& start, const VxGePoint3d& end) : VxDbLine()
{
  impOf(this).start = start;
  impOf(this).end = end;
}

VxDbRay::VxDbRay()
{
  makeImp<ImpEndless>(this, false);
}

VxDbXline::VxDbXline()
{
  makeImp<ImpEndless>(this, true);
}

VXDB_FIELD(VxDbLine, VxGePoint3d, startPoint, setStartPoint, start)
VXDB_FIELD(VxDbLine, VxGePoint3d, endPoint, setEndPoint, end)
VXDB_EXTRUSION(VxDbLine)
VXDB_FIELD(VxDbRay, VxGePoint3d, basePoint, setBasePoint, base)
VXDB_FIELD(VxDbXline, VxGePoint3d, basePoint, setBasePoint, base)

VxGeVector3d VxDbRay::unitDir() const
{
  return impOf(this).direction;
}

Velt::ErrorStatus VxDbRay::setUnitDir(const VxGeVector3d& direction)
{
  return impOf(this).setDirection(direction);
}

VxGeVector3d VxDbXline::unitDir() const
{
  return impOf(this).direction;
}

Velt::ErrorStatus VxDbXline::setUnitDir(const VxGeVector3d& direction)
{
  return impOf(this).setDirection(direction);
}
