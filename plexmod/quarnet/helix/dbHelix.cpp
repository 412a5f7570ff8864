/*
 * Passes calls on a helix entity to its implementation object, which holds the parameters and does
 * the work. A forwarding line pairs a public signature with the call to make on that object.
 * Setters report the status of the implementation, including a failed update of an existing curve.
 * createHelix leads to rebuildCurve, the same function that updates the curve after a change.
 */
#include "dbHelix.h"

#include "dbImpHelix.h"

using Velt::ErrorStatus;

// Names the entity class and the implementation class to which the lines below refer. A new
// parameter needs a method in VxDbImpHelix as well as a line here. The two names may differ, as
// with createHelix.
QUARNET_DEFINE_CLASS_WITH_IMP(VxDbHelix, VxDbImpHelix)

QUARNET_FORWARD(VxGePoint3d VxDbHelix::axisPoint() const, axisPoint())
QUARNET_FORWARD(VxGePoint3d VxDbHelix::startPoint() const, startPoint())
QUARNET_FORWARD(VxGeVector3d VxDbHelix::axisVector() const, axisVector())
QUARNET_FORWARD(double VxDbHelix::height() const, height())
QUARNET_FORWARD(double VxDbHelix::baseRadius() const, baseRadius())
QUARNET_FORWARD(double VxDbHelix::topRadius() const, topRadius())
QUARNET_FORWARD(double VxDbHelix::turns() const, turns())
QUARNET_FORWARD(double VxDbHelix::turnHeight() const, turnHeight())
QUARNET_FORWARD(bool VxDbHelix::twist() const, twist())
QUARNET_FORWARD(VxDbHelix::ConstrainType VxDbHelix::constrain() const, constrain())
QUARNET_FORWARD(double VxDbHelix::turnSlope() const, turnSlope())
QUARNET_FORWARD(double VxDbHelix::totalLength() const, totalLength())
QUARNET_FORWARD(ErrorStatus VxDbHelix::setAxisPoint(const VxGePoint3d& point, bool moveStartPoint),
                setAxisPoint(point, moveStartPoint))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setStartPoint(const VxGePoint3d& point), setStartPoint(point))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setAxisVector(const VxGeVector3d& vector), setAxisVector(vector))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setHeight(double height), setHeight(height))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setBaseRadius(double radius), setBaseRadius(radius))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setTopRadius(double radius), setTopRadius(radius))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setTurns(double turns), setTurns(turns))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setTurnHeight(double height), setTurnHeight(height))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setTwist(bool twist), setTwist(twist))
QUARNET_FORWARD(ErrorStatus VxDbHelix::setConstrain(ConstrainType constrain), setConstrain(constrain))
QUARNET_FORWARD(ErrorStatus VxDbHelix::createHelix(), rebuildCurve())
