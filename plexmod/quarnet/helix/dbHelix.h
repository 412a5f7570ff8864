// dbHelix.h
//
// A helix as the rest of the host sees it: an axis, a start point, a top radius and a number of turns, all of which may
// be changed at any time. Everything else about it is a spline, which runs along the exact helix more closely than
// anybody can see and follows every change.
//
// A new helix has no curve yet: createHelix makes it when the parameters have been set, the axis first. Height, turns and
// turn height depend on each other. For a number of turns, begin with setConstrain(kTurns) and setTurns; the height or the
// turn height comes next.
#pragma once

#include "dbSpline.h"
#include "moduleClass.h"

class VxDbImpHelix;

class QUARNET_API VxDbHelix : public VxDbSpline
{
  QUARNET_CLASS_WITH_IMP(VxDbHelix, VxDbSpline, VxDbImpHelix)
  QUARNET_CLASS_ID(0x5c1d8e42, 0x7b36, 0x4f0a, {0x9e, 0x21, 0x3d, 0x84, 0xc7, 0x5a, 0x10, 0xf6})
public:
  // Which of the three stays as it is while another one is set.
  enum ConstrainType : UInt32 { kTurnHeight = 0, kTurns = 1, kHeight = 2 };

  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // --- parameters. Setters answer Velt::InvalidInput for values that no helix has, such as more than 500 turns.

  virtual VxGePoint3d axisPoint() const;   // the centre of the base circle
  virtual Velt::ErrorStatus setAxisPoint(const VxGePoint3d& point, bool moveStartPoint);
  virtual VxGePoint3d startPoint() const;
  virtual Velt::ErrorStatus setStartPoint(const VxGePoint3d& point);   // goes to the nearest point of the base plane
  virtual VxGeVector3d axisVector() const;
  virtual Velt::ErrorStatus setAxisVector(const VxGeVector3d& vector);
  virtual double height() const;
  virtual Velt::ErrorStatus setHeight(double height);   // a negative one turns the axis round
  virtual double baseRadius() const;
  virtual Velt::ErrorStatus setBaseRadius(double radius);   // the top keeps its own
  virtual double topRadius() const;
  virtual Velt::ErrorStatus setTopRadius(double radius);
  virtual double turns() const;
  virtual Velt::ErrorStatus setTurns(double turns);
  virtual double turnHeight() const;
  virtual Velt::ErrorStatus setTurnHeight(double height);
  virtual bool twist() const;   // counter-clockwise, seen against the axis
  virtual Velt::ErrorStatus setTwist(bool twist);
  virtual ConstrainType constrain() const;
  virtual Velt::ErrorStatus setConstrain(ConstrainType constrain);

  virtual double turnSlope() const;     // how far the sides lean outwards
  virtual double totalLength() const;   // of the exact helix; 0 when there is none

  Velt::ErrorStatus createHelix();
};
