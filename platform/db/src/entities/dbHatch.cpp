// The public hatch, and edges from and to entities.

#include "dbHatch.h"

#include "dbAdaptors.h"
#include "dbConvert.h"
#include "dbImpHatch.h"
#include "wires.h"

namespace {
VxDbImpHatch& impOf(const VxDbHatch* hatch)
{
  return *hatch->impHatch();
}
}   // namespace

VXDB_DEFINE_CLASS_WITH_IMP(VxDbHatch, VxDbImpHatch)

VxDbHatch::VxDbHatch()
{
  makeImp<VxDbImpHatch>(this);
}

VxDbImpHatch* VxDbHatch::impHatch() const
{
  // The cast holds because the constructor creates a VxDbImpHatch for this entity.
  return static_cast<VxDbImpHatch*>(imp());
}

VxGeVector3d VxDbHatch::normal() const
{
  return impOf(this).normal();
}

Velt::ErrorStatus VxDbHatch::setNormal(const VxGeVector3d& normal)
{
  return impOf(this).setNormal(normal);
}

double VxDbHatch::elevation() const
{
  return impOf(this).elevation();
}

Velt::ErrorStatus VxDbHatch::setElevation(double elevation)
{
  return impOf(this).setElevation(elevation);
}

Velt::ErrorStatus VxDbHatch::setHatchStyle(HatchStyle style)
{
  return impOf(this).setStyle(style);
}

// --- pattern

namespace {
// Changes one member in a copy of the pattern and hands the whole copy to setPattern, so that each
// change takes the same path. The type of the value is a separate parameter and need not equal
// that of the field.
template<class T, class Value>
Velt::ErrorStatus changePattern(VxDbImpHatch& hatch, T VxDbImpHatch::Pattern::*field, const Value& value)
{
  VxDbImpHatch::Pattern pattern = hatch.pattern();
  pattern.*field = value;
  return hatch.setPattern(pattern);
}
}   // namespace

Velt::ErrorStatus VxDbHatch::setPattern(HatchPatternType type, const wchar_t* name)
{
  // Type and name go into one copy and are set by a single call, so setPattern does not see the
  // new type with the old name. Scale, space and angle are carried over.
  VxDbImpHatch::Pattern pattern = impOf(this).pattern();
  pattern.type = type;
  pattern.name = name;
  return impOf(this).setPattern(pattern);
}

Velt::ErrorStatus VxDbHatch::setPatternScale(double scale)
{
  // The comparison refuses zero, negative values and NaN alike.
  return scale > 0.0 ? changePattern(impOf(this), &VxDbImpHatch::Pattern::scale, scale) : Velt::InvalidInput;
}

double VxDbHatch::patternSpace() const
{
  return impOf(this).pattern().space;
}

Velt::ErrorStatus VxDbHatch::setPatternSpace(double space)
{
  return space > 0.0 ? changePattern(impOf(this), &VxDbImpHatch::Pattern::space, space) : Velt::InvalidInput;
}

Velt::ErrorStatus VxDbHatch::setPatternAngle(double angle)
{
  return changePattern(impOf(this), &VxDbImpHatch::Pattern::angle, angle);
}

// --- loops and lines

int VxDbHatch::numLoops() const
{
  return impOf(this).loops().length();
}

Velt::ErrorStatus VxDbHatch::appendLoop(int loopType, const VxArray<void*>& edges, const VxArray<int>&)
{
  // Each pointer must really be a VxGeCurve3d, as makeEdgesFromDbEntity supplies them, because a
  // cast from void cannot check it. The edge types are not read; the curves carry their own type.
  VxArray<VxGeCurve3d*> curves(edges.length());
  for (void* edge : edges)
    curves.append(static_cast<VxGeCurve3d*>(edge));
  return impOf(this).appendLoop(loopType, curves);
}

Velt::ErrorStatus VxDbHatch::evaluateHatch(bool)
{
  return impOf(this).evaluate();
}

int VxDbHatch::numHatchLines() const
{
  // The points are stored in pairs, start then end, so six points make three lines.
  return impOf(this).lineEnds().length() / 2;
}

Velt::ErrorStatus VxDbHatch::getHatchLineAt(int index, VxGePoint3d& start, VxGePoint3d& end) const
{
  if (index < 0 || index >= numHatchLines())
    return Velt::OutOfRange;
  start = impOf(this).lineEnds()[2 * index];
  end = impOf(this).lineEnds()[2 * index + 1];
  return Velt::Ok;
}

// --- edges from and to entities

namespace {
// Whatever is not a line, a circular arc or an elliptical arc counts as a spline.
int edgeTypeOf(const VxGeCurve3d& curve)
{
  return curve.isKindOf(VxGe::kLinearEnt3d)  ? VxDbHatch::kLine
         : curve.isKindOf(VxGe::kCircArc3d)  ? VxDbHatch::kCircArc
         : curve.isKindOf(VxGe::kEllipArc3d) ? VxDbHatch::kEllArc
                                             : VxDbHatch::kSpline;
}

// Adds the pieces of a curve as edges and returns their number.
int addEdges(const VxDbCurve& curve, VxArray<int>& edgeTypes, VxArray<void*>& edges)
{
  VxGeCurve3d* made = nullptr;
  // A curve without geometry adds nothing and counts as zero edges. Otherwise the geometry is
  // owned here and freed on return.
  if (curve.getGelibCurve(made))
    return 0;
  const std::unique_ptr<VxGeCurve3d> geometry(made);
  const auto pieces = vxdbPiecesOf(*geometry);
  for (const VxGeCurve3d* piece : pieces)
  {
    // The copies outlive the geometry they come from, and whoever receives the array takes them
    // over. An edge and its type are appended together to keep the two arrays parallel.
    edges.append(piece->copy());
    edgeTypes.append(edgeTypeOf(*piece));
  }
  return pieces.length();
}
}   // namespace

Velt::ErrorStatus VxDbHatchUtil::makeEdgesFromDbEntity(VxDbEntity* entity, const VxGeVector3d&,
                                                       VxArray<int>& edgeCounts, VxArray<int>& loopTypes,
                                                       VxArray<int>& edgeTypes, VxArray<void*>& edges, bool)
{
  if (!entity)
    return Velt::InvalidInput;
  if (const VxDbCurve* curve = VxDbCurve::cast(entity))
  {
    // A single curve forms a whole loop by itself, so it has to be closed.
    if (!curve->isClosed())
      return Velt::InvalidInput;
    edgeCounts.append(addEdges(*curve, edgeTypes, edges));
    loopTypes.append(VxDbHatch::kExternal);
    return Velt::Ok;
  }
  IVxDbCore2dKelHost* host = VxDbCore2dKelServices::host();
  // Entities that are not curves can only be taken apart by the host.
  if (!host)
    return Velt::NotApplicable;
  VxArray<int> loopsPerFace, edgesPerLoop, edgesPerFace;
  VxArray<void*> curves;
  const Velt::ErrorStatus status = host->getRegionLoopCurves(entity, loopsPerFace, edgesPerLoop, edgesPerFace, curves);
  int next = 0;
  // A failed status skips the loops but not the deletion further down.
  for (int i = 0; i < edgesPerLoop.length() && !status; ++i)
  {
    int count = 0;
    // The position runs on from loop to loop: with 4 and 1 edges the first loop takes curves 0 to
    // 3 and the second takes curve 4. An entry that is not a curve is passed over but still uses
    // up its place.
    for (int k = 0; k < edgesPerLoop[i] && next < curves.length(); ++k)
      if (const VxDbCurve* curve = VxDbCurve::cast(static_cast<VxDbEntity*>(curves[next++])))
        count += addEdges(*curve, edgeTypes, edges);
    // This counts the pieces added, which can be more than the curves of the loop when one of them
    // has several pieces.
    edgeCounts.append(count);
    loopTypes.append(i == 0 ? VxDbHatch::kExternal | VxDbHatch::kOutermost : VxDbHatch::kDefault);
  }
  // The curves from the host are deleted here on success and on failure; the edges do not depend
  // on them, being copies.
  for (void* curve : curves)
    delete static_cast<VxDbEntity*>(curve);
  return status;
}

Velt::ErrorStatus VxDbHatchUtil::explodeHatchLoop(const VxDbHatch* hatch, int index, VxArray<void*>& curves)
{
  if (!hatch)
    return Velt::InvalidInput;
  if (index < 0 || index >= hatch->numLoops())
    return Velt::OutOfRange;
  const VxGeVector3d normal = hatch->normal();
  for (const VxGeCurve3d* piece : vxdbPiecesOf(impOf(hatch).loops()[index].outline))
  {
    VxDbCurve* curve = nullptr;
    // A failure ends the loop at once. Curves appended before it stay in the array and remain with
    // the caller.
    if (const Velt::ErrorStatus status = vxdbConvertGelibCurveToVxDbCurve(piece, curve, &normal))
      return status;
    curve->setPropertiesFrom(hatch);
    curves.append(curve);
  }
  return Velt::Ok;
}
