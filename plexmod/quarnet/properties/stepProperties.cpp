// The members of the steps of a history: primitives, fillets and chamfers.

#include "solhist/nodes/dbImpShPrimitive.h"
#include "solhist/nodes/dbShBox.h"
#include "solhist/nodes/dbShChamfer.h"
#include "solhist/nodes/dbShCylinder.h"
#include "solhist/nodes/dbShFillet.h"
#include "solhist/nodes/dbShPyramid.h"
#include "solhist/nodes/dbShSphere.h"
#include "solhist/nodes/dbShTorus.h"
#include "solhist/nodes/dbShWedge.h"
#include "stepProperty.h"
#include "valueTypes.h"

#include <cmath>

using Velt::ErrorStatus;

namespace {

constexpr const wchar_t* kGeometry = L"Geometry";
using namespace MemberUnit;

using Box = VxDbShBox;
using Wedge = VxDbShWedge;
using Cylinder = VxDbShCylinder;
using Cone = VxDbShCone;
using Pyramid = VxDbShPyramid;
using Sphere = VxDbShSphere;
using Torus = VxDbShTorus;
using Chamfer = VxDbShChamfer;
using Fillet = VxDbShFillet;

// Changes the height and keeps the base in place. A negative height moves the step to the other side of its base.
template<class Step, auto read, auto write>
ErrorStatus changeHeight(Step& step, const double& height)
{
  if (!std::isfinite(height))
    return Velt::InvalidInput;   // the step would be moved by an infinite distance
  // Read before the setter replaces it, because adjustForNewHeight needs the old height as well as
  // the new one.
  const double before = std::invoke(read, step);
  // The setter gets the size without its sign: -4 on a step 10 high is stored as 4. If it refuses,
  // nothing has been moved yet.
  if (const ErrorStatus status = std::invoke(write, step, std::abs(height)))
    return status;
  // Takes the height with its sign, 10 and -4 in that example. Passing the stored 4 would lose the
  // side on which the step has to lie.
  return step.template imp<VxDbImpShPrimitive>()->adjustForNewHeight(before, height);
}

// --- boxes and wedges

const MemberRow kBoxMembers[] = {
  {L"Position", stepPosition<Box>, none, 31, 7243, kGeometry, 1},
  {L"Length", stepMember<Box, &Box::length, &Box::setLength>, length, 265, 7246, kGeometry, 42},
  {L"Width", stepMember<Box, &Box::width, &Box::setWidth>, length, 127, 7247, kGeometry, 44},
  {L"Height", stepMember<Box, &Box::height, changeHeight<Box, &Box::height, &Box::setHeight>>, length, 128, 7248,
   kGeometry, 46},
  {L"Rotation", stepMember<Box, &Box::rotation>, rotation, 254, 7249, kGeometry, 48},
};

// The wedge names its sizes by axis: x is shown as Length, y as Width and z as Height. Only the
// height needs changeHeight, as the other two go straight to their setters.
const MemberRow kWedgeMembers[] = {
  {L"Position", stepPosition<Wedge>, none, 31, 7243, kGeometry, 1},
  {L"Length", stepMember<Wedge, &Wedge::xLength, &Wedge::setXLength>, length, 265, 7250, kGeometry, 42},
  {L"Width", stepMember<Wedge, &Wedge::yLength, &Wedge::setYLength>, length, 127, 7251, kGeometry, 44},
  {L"Height", stepMember<Wedge, &Wedge::zLength, changeHeight<Wedge, &Wedge::zLength, &Wedge::setZLength>>, length, 128,
   7252, kGeometry, 46},
  {L"Rotation", stepMember<Wedge, &Wedge::rotation>, rotation, 254, 7253, kGeometry, 48},
};

// --- cylinders and cones: a round one shows one radius, an elliptical one two

bool isElliptical(const VxRxObject* object)
{
  // A cone passes this cast too, which is why the rows of cones can use the same test. For an
  // object of another class both isElliptical and isRound are false, so neither is simply the
  // opposite of the other.
  const auto* const step = vxrxCast<Cylinder>(object);
  return step && step->isShownElliptical();
}
bool isRound(const VxRxObject* object)
{
  const auto* const step = vxrxCast<Cylinder>(object);
  return step && !step->isShownElliptical();
}
bool isEllipticalCylinder(const VxRxObject* object)
{
  // The class is compared exactly, which leaves out cones: their radii have rows of their own in
  // kConeMembers.
  return isElliptical(object) && object->isA() != Cone::desc();
}
bool isRoundCylinder(const VxRxObject* object)
{
  return isRound(object) && object->isA() != Cone::desc();
}

ErrorStatus makeElliptical(Cylinder& step, const bool& elliptical)
{
  // Works in one direction only. Once the step is shown as elliptical, each further call is
  // refused, also one that asks for a round step.
  return step.isShownElliptical() ? Velt::NotApplicable : step.setShownElliptical(elliptical);
}

// Changes both radii of a round cylinder, so that it stays round.
ErrorStatus setRadius(Cylinder& step, const double& radius)
{
  // Has to be read before the first setter. Going from 5 to 8 leaves radii of 8 and 5 for a
  // moment, and a test made then could no longer tell that the cylinder was round. If it was
  // elliptical, only the x radius changes.
  const bool wasRound = !step.isElliptical();
  const ErrorStatus status = step.setXRadius(radius);
  return status || !wasRound ? status : step.setYRadius(radius);
}

// The Elliptical flag decides which radii apply: Radius while it is off, MajorRadius and
// MinorRadius while it is on. Those three rows exclude cones, but the others do not, so a cone can
// share Position, Height and Rotation, which kConeMembers does not repeat.
const MemberRow kCylinderMembers[] = {
  {L"Position", stepPosition<Cylinder>, none, 31, 7243, kGeometry, 1},
  {L"Elliptical", stepMember<Cylinder, &Cylinder::isShownElliptical, makeElliptical>, none, 967, 0, kGeometry, 50},
  {L"Radius", stepMember<Cylinder, &Cylinder::xRadius, setRadius, isRoundCylinder>, length, 252, 7262, kGeometry, 68},
  {L"MajorRadius", stepMember<Cylinder, &Cylinder::majorRadius, &Cylinder::setMajorRadius, isEllipticalCylinder>,
   length, 103, 7263, kGeometry, 70},
  {L"MinorRadius", stepMember<Cylinder, &Cylinder::minorRadius, &Cylinder::setMinorRadius, isEllipticalCylinder>,
   length, 104, 7264, kGeometry, 72},
  {L"Height", stepMember<Cylinder, &Cylinder::height, changeHeight<Cylinder, &Cylinder::height, &Cylinder::setHeight>>,
   length, 128, 7266, kGeometry, 76},
  {L"Rotation", stepMember<Cylinder, &Cylinder::rotation, nullptr, isElliptical>, rotation, 254, 7265, kGeometry, 74},
};

// For any cone exactly one of the two tests is true, so either the two rows for a round cone apply
// or the four for an elliptical one.
const MemberRow kConeMembers[] = {
  {L"BaseRadius", stepMember<Cone, &Cone::baseRadius, &Cone::setBaseRadius, isRound>, length, 959, 7254, kGeometry, 52},
  {L"BaseMajorRadius", stepMember<Cone, &Cone::majorRadius, &Cone::setMajorRadius, isElliptical>, length, 960, 7255,
   kGeometry, 54},
  {L"BaseMinorRadius", stepMember<Cone, &Cone::minorRadius, &Cone::setMinorRadius, isElliptical>, length, 961, 7256,
   kGeometry, 56},
  {L"TopRadius", stepMember<Cone, &Cone::topXRadius, &Cone::setTopXRadius, isRound>, length, 962, 7257, kGeometry, 58},
  {L"TopMajorRadius", stepMember<Cone, &Cone::topMajorRadius, &Cone::setTopMajorRadius, isElliptical>, length, 963,
   7258, kGeometry, 60},
  {L"TopMinorRadius", stepMember<Cone, &Cone::topMinorRadius, &Cone::setTopMinorRadius, isElliptical>, length, 964,
   7259, kGeometry, 62},
};

// --- pyramids. The step stores the radius up to the corners of its base. If the base is circumscribed about a circle,
// the radius of that circle is shown instead.

using RadiusType = VxDbImpShPyramid::PyramidType;

// Gives write access even from a const step, so the functions that only read must not assign
// through it.
VxDbImpShPyramid& impOf(const Pyramid& step)
{
  return *step.imp();
}

RadiusType radiusType(const Pyramid& step)
{
  return impOf(step).m_type;
}

ErrorStatus setRadiusType(Pyramid& step, const RadiusType& type)
{
  return impOf(step).change(impOf(step).m_type, type);
}

// The factor from the stored radius to the shown one. Both directions use it, so a radius that is
// read and set again stays the same apart from rounding.
double shownPart(const Pyramid& step)
{
  constexpr int kFewestSides = 3;   // with fewer sides, there is none to which the radius could be measured
  // The limit also protects the division in setShownRadius: two sides would give the cosine of 90
  // degrees, which is practically zero. From three sides on, the factor is at least 0.5.
  const bool isToSides = radiusType(step) == VxDbImpShPyramid::kCircumscribed && step.sides() >= kFewestSides;
  // The distance to the middle of a side is the corner radius times the cosine of half the angle
  // that the side spans. Four sides give cos(45°), about 0.707, and six give about 0.866.
  return isToSides ? std::cos(M_PI / step.sides()) : 1;
}

// A stored radius of 10 is shown as about 7.07 for a circumscribed pyramid with four sides, and as
// 10 for an inscribed one.
template<auto read>
double shownRadius(const Pyramid& step)
{
  return std::invoke(read, step) * shownPart(step);
}

// The inverse of shownRadius: with four circumscribed sides, an input of 7.07 is stored as about
// 10. NaN fails the comparison and is refused before it reaches the step.
template<auto write>
ErrorStatus setShownRadius(Pyramid& step, const double& radius)
{
  return radius > 0 ? std::invoke(write, step, radius / shownPart(step)) : Velt::InvalidInput;
}

// Both radius rows convert with the type and number of sides that the step has at the time of the
// call. For a circumscribed base, an input of 5 is stored as about 7.07 with four sides but as
// 5.77 with six.
const MemberRow kPyramidMembers[] = {
  {L"Position", stepPosition<Pyramid>, none, 31, 7243, kGeometry, 1},
  {L"Type", stepMember<Pyramid, radiusType, setRadiusType>, none, 264, 7281, kGeometry, 78},
  {L"BaseRadius", stepMember<Pyramid, shownRadius<&Pyramid::radius>, setShownRadius<&Pyramid::setRadius>>, length, 959,
   7269, kGeometry, 80},
  {L"TopRadius", stepMember<Pyramid, shownRadius<&Pyramid::topRadius>, setShownRadius<&Pyramid::setTopRadius>>, length,
   962, 7270, kGeometry, 82},
  {L"Sides", stepMember<Pyramid, &Pyramid::sides, &Pyramid::setSides>, none, 970, 7271, kGeometry, 84},
  {L"Rotation", stepMember<Pyramid, &Pyramid::rotation>, rotation, 254, 7272, kGeometry, 86},
  {L"Height", stepMember<Pyramid, &Pyramid::height, changeHeight<Pyramid, &Pyramid::height, &Pyramid::setHeight>>,
   length, 128, 7273, kGeometry, 88},
};

// --- spheres and tori

double diameter(const Sphere& step)
{
  return 2 * step.radius();
}
ErrorStatus setDiameter(Sphere& step, const double& diameter)
{
  // Only the radius is stored, so a diameter of 7 becomes 3.5. Whether the value is acceptable is
  // left to setRadius.
  return step.setRadius(diameter / 2);
}

const MemberRow kSphereMembers[] = {
  {L"Position", stepPosition<Sphere>, none, 31, 7243, kGeometry, 1},
  {L"Radius", stepMember<Sphere, &Sphere::radius, &Sphere::setRadius>, length, 252, 7244, kGeometry, 90},
  {L"Diameter", stepMember<Sphere, diameter, setDiameter>, length, 262, 7245, kGeometry, 92},
};

// TorusRadius is the major radius of the step and TubeRadius the minor one. Each is set by itself,
// and nothing here compares the two.
const MemberRow kTorusMembers[] = {
  {L"Position", stepPosition<Torus>, none, 31, 7243, kGeometry, 1},
  {L"TorusRadius", stepMember<Torus, &Torus::majorRadius, &Torus::setMajorRadius>, length, 965, 7267, kGeometry, 94},
  {L"TubeRadius", stepMember<Torus, &Torus::minorRadius, &Torus::setMinorRadius>, length, 966, 7268, kGeometry, 96},
};

// --- blends

const MemberRow kChamferMembers[] = {
  {L"FirstDistance", stepMember<Chamfer, &Chamfer::getBaseDistance, &Chamfer::setBaseDistance>, length, 957, 7274,
   kGeometry, 1},
  {L"SecondDistance", stepMember<Chamfer, &Chamfer::getOtherDistance, &Chamfer::setOtherDistance>, length, 958, 7275,
   kGeometry, 2},
};

const MemberRow kFilletMembers[] = {
  {L"Radius", stepMember<Fillet, &Fillet::getRadius, &Fillet::setRadius>, length, 252, 7276, kGeometry, 1},
};

}   // namespace

// A table must be paired with the class that its rows name as their owner, since their getters and
// setters are called on that class.
QUARNET_MEMBERS(VxDbShBox, kBoxMembers)
QUARNET_MEMBERS(VxDbShWedge, kWedgeMembers)
QUARNET_MEMBERS(VxDbShCylinder, kCylinderMembers)
QUARNET_MEMBERS(VxDbShCone, kConeMembers)
QUARNET_MEMBERS(VxDbShPyramid, kPyramidMembers)
QUARNET_MEMBERS(VxDbShSphere, kSphereMembers)
QUARNET_MEMBERS(VxDbShTorus, kTorusMembers)
QUARNET_MEMBERS(VxDbShChamfer, kChamferMembers)
QUARNET_MEMBERS(VxDbShFillet, kFilletMembers)
