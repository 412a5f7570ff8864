/*
 * Gives steps without an operand their position, sizes, display and sub-entity ids, and builds
 * their bodies outside a history evaluation. A change of sizes runs through reshape: the measures
 * are copied, changed, checked by setMeasures and built by regenerate, and the captured state is
 * put back if no body results. For shapes, rebuild lets the derived class make the body around its
 * own origin, names the parts and only then moves it by m_transform. Lengths and transform are
 * kept apart, so that the transform holds position and direction while scale goes into the
 * lengths.
 */
#include "dbImpShPrimitive.h"

#include "body/entityFromKernel.h"
#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbHeader.h"
#include "gePlane.h"
#include "giDraw.h"
#include "giMarker.h"
#include "hostHelpers.h"
#include "kelTopo.h"
#include "kernel/gateway.h"
#include "solhist/historyGraph.h"
#include "solhist/primitiveIndex.h"
#include "solhist/shEvaluation.h"
#include "solhist/stepNames.h"

using Velt::ErrorStatus;

void VxDbImpShPrimitive::listFields(VxDbFields& fields)
{
  VxDbImpShHistoryNode::listFields(fields);
  fields.beginClass(L"VxDbShPrimitive");
}

KelOwner<BODY> VxDbImpShPrimitive::bodyForTaking()
{
  KelOwner<BODY> copy = copyOf<BODY>(body());
  // A null copy is an error only if there was a body to copy; a step without a body returns null.
  if (body() && !copy)
    throw std::bad_alloc();
  return copy;
}

// Ok does not prove that there is a body: nothing is built while associative persistence is off,
// and evaluate returns only a lack of memory. Callers that need the result must look at body(), as
// reshape does.
ErrorStatus VxDbImpShPrimitive::regenerate()
{
  if (associativePersistenceIsOff())
    return Velt::Ok;
  // The context holds pointers to these locals, which is sound because evaluate has finished
  // before they go out of scope.
  bool isCancelled = false, checksSweeps = false;
  VxDbEvalContext context;
  context.insertAt(VxDbEvalContextPair(ShContext::cancel, &isCancelled));
  context.insertAt(VxDbEvalContextPair(ShContext::checkSweeps, &checksSweeps));
  return evaluate(&context);
}

// --- position

ErrorStatus VxDbImpShPrimitive::setPosition(const VxGePoint3d& position)
{
  VxGeMatrix3d moved = m_transform;
  // Replaces only the translation in a copy of the transform, so the axes keep their directions.
  setTransform(moved.setTranslation(position.asVector()));
  return Velt::Ok;
}

// Measures the x axis of the step in the xy plane of the current UCS. If that axis is parallel to
// the UCS z axis, it has no direction in the plane, and 0 is returned.
double VxDbImpShPrimitive::rotation() const
{
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  m_transform.getCoordSystem(origin, x, y, z);
  double inUcs[] = {x.x, x.y, x.z};
  cvwtuv(inUcs);
  const VxGeVector3d along(inUcs[0], inUcs[1], inUcs[2]);
  return along.isParallelTo(VxGeVector3d::kZAxis)
           ? 0
           : along.angleOnPlane(VxGePlane(VxGePoint3d::kOrigin, VxGeVector3d::kZAxis));
}

// The origin of the step lies at half its height, so it moves by half the change. From 10 to 16 it
// rises by 3, and the base stays 5 below the former middle, since 3 - 8 = -5. For -16 the move is
// the same, followed by mirroring in that base plane.
ErrorStatus VxDbImpShPrimitive::adjustForNewHeight(double present, double next)
{
  const double height = std::abs(next);
  VxGePoint3d middle;
  VxGeVector3d x, y, up;
  m_transform.getCoordSystem(middle, x, y, up);
  const VxGeVector3d change = up * ((height - present) / 2);
  VxGeMatrix3d moved = m_transform;
  setTransform(moved.preMultBy(VxGeMatrix3d::translation(change)));
  if (!(next < 0))
    return Velt::Ok;
  return transformBy(VxGeMatrix3d::mirroring(VxGePlane(middle + change - up * (height / 2), up)));
}

bool VxDbImpShPrimitive::setMeasures(const ShapeMeasures& measures)
{
  setTransform(measures.place);
  return true;
}

// The change works on a copy of the measures, so an error that it returns leaves the step
// untouched. The status of regenerate is not used, because failures other than a lack of memory
// show only in the missing body.
ErrorStatus VxDbImpShPrimitive::reshape(const MeasuresChange& change)
{
  const Restore before = captureState();
  ShapeMeasures next = measures();
  if (const ErrorStatus status = change(next))
    return status;
  if (!setMeasures(next))
    return Velt::InvalidInput;
  m_isReshaped = true;
  regenerate();
  if (body())
    return Velt::Ok;
  before(*this);
  return Velt::KernelFailure;
}

VxDbImpShPrimitive::Restore VxDbImpShPrimitive::captureState()
{
  // The measures are held by value, so the function stays valid after this step has changed or
  // gone. A class whose state is more than its measures must override this.
  return [before = measures()](VxDbImpShPrimitive& step) {
    step.setMeasures(before);
    step.regenerate();
  };
}

// --- drawing

BodyLook VxDbImpShPrimitive::look(int primitiveIndex) const
{
  BodyLook look;
  look.color = color().entityColor();
  look.gripSize = currentGripSize();
  look.primitive = primitiveIndex;
  if (VxDbDatabase* const drawing = this->drawing())
    look.material = drawing->header()->globalMaterial();
  return look;
}

// Draws the body twice: to be seen, and as selection geometry.
bool VxDbImpShPrimitive::worldDraw(VxGiWorldDraw* draw, int primitiveIndex)
{
  if (!body())
    return true;
  VxDbDatabase* const drawing = this->drawing();
  if (!drawing)
    return false;
  const BodyLook look = this->look(primitiveIndex);
  m_shown.worldDraw(*draw, look, drawing);
  VxGiSubEntityTraits& traits = draw->subEntityTraits();
  // The traits belong to the caller, so the former value is put back instead of assuming that it
  // was false.
  const bool wasSelection = traits.isSelectionGeometry();
  traits.setSelectionGeometry(true);
  m_shown.worldDraw(*draw, look, drawing);
  traits.setSelectionGeometry(wasSelection);
  return true;
}

void VxDbImpShPrimitive::viewportDraw(VxGiViewportDraw* draw, int primitiveIndex)
{
  if (!body() || (hostInternalServices() && hostInternalServices()->silhouettesSuppressed()))
    return;
  // The working database is preferred, then the one of the drawing context, and last the step's
  // own. Its header decides whether silhouettes are shown.
  VxDbDatabase* drawing = workingDatabase();
  if (!drawing)
    drawing = draw->context() && draw->context()->database() ? draw->context()->database() : database();
  if (drawing && drawing->header()->dispSilh())
    m_shown.viewportDraw(*draw, look(primitiveIndex), drawing);
}

// --- parts

ENTITY* VxDbImpShPrimitive::kelSubentPtr(const VxDbSubentId& id) const
{
  // An id without a primitive index belongs to no primitive. The index is taken out before the
  // lookup, because the parts of the body are numbered without it.
  return PrimitiveIndex::of(id) ? m_shown.parts().kelSubentPtr(PrimitiveIndex::without(id)) : nullptr;
}

VxDbSubentId VxDbImpShPrimitive::kelSubentId(const ENTITY* part) const
{
  // Without a part or a body, the id stands for the step as a whole.
  return part && body() ? m_shown.parts().kelSubentId(part) : idOfStep();
}

VxDbEntity* VxDbImpShPrimitive::subentPtr(const VxDbSubentId& id) const
{
  ENTITY* const part = body() ? m_shown.parts().kelSubentPtr(id) : nullptr;
  // Ownership of the new entity passes to the caller.
  return entityOf(part).release();
}

ENTITY* VxDbImpShPrimitive::getEntityAtGsMarker(Int64 marker) const
{
  // Markers and sub-entity ids use the same numbers for faces, edges and vertices.
  const int type = SolidGsMarker::gsMarkerType(marker);
  return type != SolidGsMarker::kNone && body()
           ? m_shown.parts().kelSubentPtr(VxDbSubentId(type, SolidGsMarker::faceMarkerToIndex(marker)))
           : nullptr;
}

ErrorStatus VxDbImpShPrimitive::getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers,
                                                         int primitiveIndex) const
{
  if (!body())
    return Velt::InvalidInput;
  const VxDbSubentId id = path.subentId();
  const int type = id.type();
  // The class type stands for the whole step, so the markers of all its faces, edges and vertices
  // are returned.
  if (type == VxDb::kClassSubentType)
  {
    VxModeler::BodySubentIds parts(body());
    for (const UInt32 kind : {VxDb::kFaceSubentType, VxDb::kEdgeSubentType, VxDb::kVertexSubentType})
    {
      parts.startIter(kind);
      for (VxDbSubentId part = parts.nextSubentId(kind); !part.isNull(); part = parts.nextSubentId(kind))
        markers.append(PrimitiveIndex::markerOf(part, primitiveIndex));
    }
    return Velt::Ok;
  }
  if (type != VxDb::kFaceSubentType && type != VxDb::kEdgeSubentType && type != VxDb::kVertexSubentType)
    return Velt::Ok;
  markers.append(PrimitiveIndex::markerOf(id, primitiveIndex));
  const ENTITY* const part = m_shown.parts().kelSubentPtr(PrimitiveIndex::without(id));
  VxArray<EDGE*> edges;
  if (type == VxDb::kFaceSubentType && part)
    VxModeler::Query::getAllFaceEdges(static_cast<const FACE*>(part), edges, false);
  // A face is marked together with its edges; for an edge or a vertex this list is empty. Their
  // ids lack the primitive index, which markerOf adds.
  for (const EDGE* edge : edges)
    markers.append(PrimitiveIndex::markerOf(kelSubentId(edge), primitiveIndex));
  return Velt::Ok;
}

// --- shapes built from sizes

VxGePoint3d VxDbImpShShape::basePoint() const
{
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  m_transform.getCoordSystem(origin, x, y, z);
  // With the origin at (0, 0, 8), an upright z axis and toBase 5, the base point is (0, 0, 3).
  return origin - z * listing().toBase;
}

void VxDbImpShShape::list() const
{
  const Listing listing = this->listing();
  VxGePoint3d origin;
  VxGeVector3d x, y, z;
  m_transform.getCoordSystem(origin, x, y, z);
  const VxGePoint3d place = basePoint();
  double point[] = {place.x, place.y, place.z}, axis[] = {z.x, z.y, z.z};
  // Points and directions need different conversions to the UCS, because a direction must not pick
  // up the offset of the UCS origin.
  cvwtu(point);
  cvwtuv(axis);
  printLabelled(StepText::TextLine, StepText::Shape, loadResourceString(listing.kind));
  printLabelled(StepText::PointLine, StepText::Position, point[0], point[1], point[2]);
  if (listing.hasAxis && !VxGeVector3d(axis[0], axis[1], axis[2]).isCodirectionalTo(VxGeVector3d::kZAxis))
    printLabelled(StepText::AxisLine, StepText::Axis, axis[0], axis[1], axis[2]);
  for (const auto& [label, size] : listing.sizes)
    printLabelled(StepText::SizeLine, label, size);
  if (!listing.isRound)
    printLabelled(StepText::AngleLine, StepText::Rotation, rotation());
  if (listing.sides)
    printLabelled(StepText::CountLine, StepText::Sides, listing.sides);
}

bool VxDbImpShShape::areSizesValid(double tolerance)
{
  for (const double* length : lengths())
    if (!(*length > tolerance))
      return false;
  return true;
}

ShapeMeasures VxDbImpShShape::measures()
{
  ShapeMeasures measures{m_transform, {}};
  // The order is that of lengths(), and setMeasures relies on it to write the values back by
  // index.
  for (const double* length : lengths())
    measures.lengths.push_back(*length);
  return measures;
}

bool VxDbImpShShape::setMeasures(const ShapeMeasures& measures)
{
  assertWriteEnabled();
  const ShapeMeasures before = this->measures();
  const auto setLengths = [this](const ShapeMeasures& from) {
    const Lengths own = lengths();
    for (size_t i = 0; i < own.size(); ++i)
      *own[i] = from.lengths[i];
  };
  // The new lengths are stored before the check, because areSizesValid looks at the fields of the
  // step. If they are refused, the former ones are put back, and the transform has not been
  // touched. The measures must hold a length for each entry of lengths().
  setLengths(measures);
  if (areSizesValid(VxModeler::Query::resabs()))
    return VxDbImpShPrimitive::setMeasures(measures);
  setLengths(before);
  return false;
}

ErrorStatus VxDbImpShShape::rebuild(const VxDbEvalContext*)
{
  if (!areSizesValid(VxModeler::Query::resabs()))
    return Velt::SizeOutOfRange;
  BODY* made = nullptr;
  const ErrorStatus status = build(made);
  // Owned before the status is looked at, so that a body left by a failed build is freed too.
  KelOwner<BODY> shape(made);
  if (status || !shape)
    return status ? status : Velt::KernelFailure;
  // Names depend on where the parts lie in the node's own coordinate system, so they are given before the body is
  // moved.
  if (const ErrorStatus named = StepNames::nameBody(drawing(), stepId(), shape.get()))
    return named;
  if (const ErrorStatus placed = VxDbKel::transformBody(shape.get(), m_transform))
    return placed;
  // Set only after naming and placing have succeeded, so a failure never leaves a half-finished
  // body in the step.
  setBody(std::move(shape));
  return Velt::Ok;
}

// Scales the lengths of the shape, so that the transform never contains a scale.
ErrorStatus VxDbImpShShape::transformBy(const VxGeMatrix3d& matrix)
{
  if (const ErrorStatus status = VxDbImpShPrimitive::transformBy(matrix))
    return status;
  m_transform.preMultBy(matrix);
  // Takes the scale out again around the step's own origin, which therefore stays where the matrix
  // has put it. With a matrix that doubles, the transform is scaled by 2 and then by 1/2, and a
  // length of 5 becomes 10.
  m_transform.postMultBy(VxGeMatrix3d::scaling(1 / growth(matrix)));
  for (double* length : lengths())
    *length *= growth(matrix);
  return Velt::Ok;
}
