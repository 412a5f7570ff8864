// How a helix is drawn and listed, and how one that has lost its radii is repaired.

#include "dbDatabase.h"
#include "dbFile.h"
#include "dbImpHelix.h"
#include "giDraw.h"
#include "hostHelpers.h"
#include "plainNumbers.h"
#include "vxText.h"

#include <algorithm>

using Velt::ErrorStatus;

namespace {

enum TextId {
  AxisPointText = 15039,
  LengthText = 15040,
  BaseRadiusText = 15041,
  TopRadiusText = 15042,
  TurnsText = 15043,
  TurnHeightText = 15044,
  AxisVectorText = 15045
};

template<class... Numbers>
void printLine(int text, const Numbers&... numbers)
{
  printText(text, L"", numbers...);
}

// Returns the number of points with which a helix is drawn. If there are many turns, each needs fewer points to look
// round. The turns are limited, because a damaged drawing may contain any number.
int sampleCount(double turns)
{
  constexpr double kMostTurns = 500.0, kFinelyDrawnTurns = 30.0;
  const int perTurn = turns <= kFinelyDrawnTurns ? 64 : 32;
  return std::max(static_cast<int>(std::min(std::max(0.0, turns), kMostTurns)), 1) * perTurn;
}

}   // namespace

bool VxDbImpHelix::worldDraw(VxGiWorldDraw* draw)
{
  if (isCurvePtrNull() && !(hostInternalServices() && hostInternalServices()->helixMode()))
    return true;
  VxDbImpEntity::worldDraw(draw);
  VxGePoint3dArray points;
  if (createEntity() || !curve()->getSamplePoints(sampleCount(turns()), points))
    return true;
  draw->geometry().polyline(points.length(), points.asArrayPtr());
  drawControlFrame(draw);
  return true;
}

void VxDbImpHelix::list()
{
  VxDbImpEntity::list();
  const VxGePoint3d center = axisPoint();
  const VxGeVector3d axis = axisVector();
  printLine(AxisPointText, center.x, center.y, center.z);
  printLine(LengthText, totalLength());
  printLine(BaseRadiusText, baseRadius());
  printLine(TopRadiusText, topRadius());
  if (!globalsOf(this))
    return;
  {
    const PlainNumbers plain(*this);
    printLine(TurnsText, turns());
  }
  printLine(TurnHeightText, turnHeight());
  printLine(AxisVectorText, axis.x, axis.y, axis.z);
}

// --- audit

// A helix whose base and top radius are both zero is an error. The radii are restored from the spline if possible.
ErrorStatus VxDbImpHelix::audit(VxDbAuditInfo* info)
{
  constexpr double kNothing = 1e-6;
  const ErrorStatus entityStatus = VxDbImpEntity::audit(info);
  if (axisPoint() != startPoint() || !(std::fabs(topRadius()) <= kNothing))
  {
    info->errorsFound(0);
    return Velt::Ok;
  }
  info->errorsFound(1);
  if (!info->fixErrors())
    return Velt::ErrorsLeft;
  if (isCurvePtrNull())
    return Velt::ErrorsLeft;
  if (entityStatus)
    return entityStatus;

  VxGePoint3d start, end;
  curve()->hasStartPoint(start);
  curve()->hasEndPoint(end);
  const auto riseOf = [&](const VxGePoint3d& point) {
    return std::fabs((point - axisPoint()).dotProduct(axisVector()));
  };
  const double rise = riseOf(end);
  const double radius = (end - axisPoint()).orthoProject(axisVector()).length();
  if (start == axisPoint() || !(riseOf(start) <= kNothing) || !(radius > kNothing))
    return Velt::ErrorsLeft;

  VxDbHelixData repaired = edited();
  if (std::fabs(repaired.height()) <= kNothing)
  {
    const bool hasTurnHeight = std::fabs(repaired.turnHeight) > kNothing,
               hasTurns = std::fabs(repaired.turns) > kNothing;
    if ((!hasTurnHeight && !hasTurns) || !(rise > kNothing))
      return Velt::ErrorsLeft;
    if (!hasTurnHeight)
      repaired.turnHeight = rise / repaired.turns;
    else
      repaired.turns = rise / repaired.turnHeight;
  }
  repaired.startPoint = start;
  repaired.topRadius = radius;
  if (!repaired.hasUsableTurns())
    return Velt::ErrorsLeft;
  if (const ErrorStatus status = apply(repaired))
    return status;
  info->errorsFixed(1);
  return Velt::AllErrorsFixed;
}
