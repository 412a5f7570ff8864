// helixProperties.h
//
// The members of a helix.
#pragma once

#include "helix/dbHelix.h"
#include "moduleProperty.h"
#include "valueTypes.h"

inline Velt::ErrorStatus moveHelixTo(VxDbHelix& helix, const VxGePoint3d& axisPoint)
{
  return helix.setAxisPoint(axisPoint, true);
}

template<class T, auto read, auto write = nullptr>
using HelixProperty = ModuleProperty<VxDbHelix, T, read, write>;

using VxDbHelixTurnSlopeProperty = HelixProperty<double, &VxDbHelix::turnSlope>;
using VxDbHelixTotalLengthProperty = HelixProperty<double, &VxDbHelix::totalLength>;
using VxDbHelixHeightProperty = HelixProperty<double, &VxDbHelix::height, &VxDbHelix::setHeight>;
using VxDbHelixBaseRadiusProperty = HelixProperty<double, &VxDbHelix::baseRadius, &VxDbHelix::setBaseRadius>;
using VxDbHelixAxisVectorProperty = HelixProperty<VxGeVector3d, &VxDbHelix::axisVector, &VxDbHelix::setAxisVector>;
using VxDbHelixTopRadiusProperty = HelixProperty<double, &VxDbHelix::topRadius, &VxDbHelix::setTopRadius>;
using VxDbHelixTwistProperty = HelixProperty<bool, &VxDbHelix::twist, &VxDbHelix::setTwist>;
using VxDbHelixPositionProperty = HelixProperty<VxGePoint3d, &VxDbHelix::axisPoint, moveHelixTo>;
using VxDbHelixConstrainProperty =
  HelixProperty<VxDbHelix::ConstrainType, &VxDbHelix::constrain, &VxDbHelix::setConstrain>;
using VxDbHelixTurnsProperty = HelixProperty<double, &VxDbHelix::turns, &VxDbHelix::setTurns>;
using VxDbHelixTurnHeightProperty = HelixProperty<double, &VxDbHelix::turnHeight, &VxDbHelix::setTurnHeight>;
