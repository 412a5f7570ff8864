// The members of NURBS surfaces. Degrees, knots and control points are those of the surface's only face; KernelFailure
// if it has none.

#include "moduleProperty.h"
#include "surfaces/nurbs/dbImpNurbSurface.h"

namespace {

using Nurbs = VxDbNurbSurface;
using namespace MemberUnit;

bool isHullShown(const Nurbs& surface)
{
  return surface.imp()->isCvHullShown();
}
void showHull(Nurbs& surface, const bool& show)
{
  surface.imp()->setCvHullDisplay(show);
}

const MemberRow kMembers[] = {
  {L"NumberOfKnotsInV", member<Nurbs, &Nurbs::getNumberOfKnotsInV>},
  {L"NumberOfKnotsInU", member<Nurbs, &Nurbs::getNumberOfKnotsInU>},
  {L"DegreeInV", member<Nurbs, &Nurbs::getDegreeInV>},
  {L"DegreeInU", member<Nurbs, &Nurbs::getDegreeInU>},
  {L"NumberOfControlPointsInU", member<Nurbs, &Nurbs::getNumberOfControlPointsInU>},
  {L"NumberOfControlPointsInV", member<Nurbs, &Nurbs::getNumberOfControlPointsInV>},
  {L"IsRational", member<Nurbs, &Nurbs::isRational>},
  {L"PeriodInV", member<Nurbs, &Nurbs::getPeriodInV>},
  {L"NumberOfSpansInV", member<Nurbs, &Nurbs::getNumberOfSpansInV>},
  {L"NumberOfSpansInU", member<Nurbs, &Nurbs::getNumberOfSpansInU>},
  {L"PeriodInU", member<Nurbs, &Nurbs::getPeriodInU>},
  {L"IsClosedInV", member<Nurbs, &Nurbs::isClosedInV>},
  {L"IsClosedInU", member<Nurbs, &Nurbs::isClosedInU>},
  {L"IsPeriodicInV", member<Nurbs, &Nurbs::isPeriodicInV>},
  {L"IsPeriodicInU", member<Nurbs, &Nurbs::isPeriodicInU>},
  {L"CvHullDisplay", member<Nurbs, isHullShown, showHull>, none, 908, 6367, L"Geometry", 17, nullptr, L"CvHullDisplay"},
};

}   // namespace

QUARNET_MEMBERS(VxDbNurbSurface, kMembers)
