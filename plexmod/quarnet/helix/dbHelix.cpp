#include "dbHelix.h"

#include "dbImpHelix.h"

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbHelix, VxDbImpHelix)

VxDbHelix::VxDbHelix() : VxDbSpline(nullptr)
{
  makeImp<VxDbImpHelix>(this);
}

VxDbImpHelix* VxDbHelix::impHelix() const
{
  return static_cast<VxDbImpHelix*>(imp());
}

Velt::ErrorStatus VxDbHelix::subGetClassID(GUID* id) const
{
  if (!id)
    return Velt::NullOutput;
  *id = GUID{0x5c1d8e42, 0x7b36, 0x4f0a, {0x9e, 0x21, 0x3d, 0x84, 0xc7, 0x5a, 0x10, 0xf6}};
  return Velt::Ok;
}

VxGePoint3d VxDbHelix::axisPoint() const
{
  return impHelix()->axisPoint();
}
VxGePoint3d VxDbHelix::startPoint() const
{
  return impHelix()->startPoint();
}
VxGeVector3d VxDbHelix::axisVector() const
{
  return impHelix()->axisVector();
}
double VxDbHelix::height() const
{
  return impHelix()->height();
}
double VxDbHelix::baseRadius() const
{
  return impHelix()->baseRadius();
}
double VxDbHelix::topRadius() const
{
  return impHelix()->topRadius();
}
double VxDbHelix::turns() const
{
  return impHelix()->turns();
}
double VxDbHelix::turnHeight() const
{
  return impHelix()->turnHeight();
}
bool VxDbHelix::twist() const
{
  return impHelix()->twist();
}
VxDbHelix::ConstrainType VxDbHelix::constrain() const
{
  return impHelix()->constrain();
}
double VxDbHelix::turnSlope() const
{
  return impHelix()->turnSlope();
}
double VxDbHelix::totalLength() const
{
  return impHelix()->totalLength();
}

Velt::ErrorStatus VxDbHelix::setAxisPoint(const VxGePoint3d& point, bool moveStartPoint)
{
  return impHelix()->setAxisPoint(point, moveStartPoint);
}
Velt::ErrorStatus VxDbHelix::setStartPoint(const VxGePoint3d& point)
{
  return impHelix()->setStartPoint(point);
}
Velt::ErrorStatus VxDbHelix::setAxisVector(const VxGeVector3d& vector)
{
  return impHelix()->setAxisVector(vector);
}
Velt::ErrorStatus VxDbHelix::setHeight(double height)
{
  return impHelix()->setHeight(height);
}
Velt::ErrorStatus VxDbHelix::setBaseRadius(double radius)
{
  return impHelix()->setBaseRadius(radius);
}
Velt::ErrorStatus VxDbHelix::setTopRadius(double radius)
{
  return impHelix()->setTopRadius(radius);
}
Velt::ErrorStatus VxDbHelix::setTurns(double turns)
{
  return impHelix()->setTurns(turns);
}
Velt::ErrorStatus VxDbHelix::setTurnHeight(double height)
{
  return impHelix()->setTurnHeight(height);
}
Velt::ErrorStatus VxDbHelix::setTwist(bool twist)
{
  return impHelix()->setTwist(twist);
}
Velt::ErrorStatus VxDbHelix::setConstrain(ConstrainType constrain)
{
  return impHelix()->setConstrain(constrain);
}
Velt::ErrorStatus VxDbHelix::createHelix()
{
  return impHelix()->rebuildCurve();
}
