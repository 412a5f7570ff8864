// dbHelix.h
//
// The public class of helix entities. A helix is defined by its axis, start point, top radius, turns and turn height, which can be
// changed at any time. In all other respects it is a spline, which follows the exact helix so closely that no difference is
// visible, and is updated after each change.
//
// A new helix has no curve yet. Set the parameters, the axis first, then call createHelix to make the curve. Height, turns and turn
// height depend on each other. For a given number of turns, first call setConstrain(kTurns) and setTurns, then set the height or
// the turn height.
#pragma once

#include "dbSpline.h"
#include "moduleClass.h"

class VxDbImpHelix;

class QUARNET_API VxDbHelix : public VxDbSpline
{
  QUARNET_CLASS_WITH_IMP(VxDbHelix, VxDbSpline, VxDbImpHelix)
  QUARNET_CLASS_ID(0x5c1d8e42, 0x7b36, 0x4f0a, {0x9e, 0x21, 0x3d, 0x84, 0xc7, 0x5a, 0x10, 0xf6})
public:
  // The one of the three values that stays the same while another one is set.
  enum ConstrainType : UInt32 { kTurnHeight = 0, kTurns = 1, kHeight = 2 };

  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  // --- parameters. Setters return Velt::InvalidInput for values that no helix can have, such as more than 500 turns.

  virtual VxGePoint3d axisPoint() const;   // the centre of the base circle
  virtual Velt::ErrorStatus setAxisPoint(const VxGePoint3d& point, bool moveStartPoint);
  virtual VxGePoint3d startPoint() const;
  virtual Velt::ErrorStatus setStartPoint(const VxGePoint3d& point);   // projected onto the base plane
  virtual VxGeVector3d axisVector() const;
  virtual Velt::ErrorStatus setAxisVector(const VxGeVector3d& vector);
  virtual double height() const;
  // Also changes the number of turns, unless constrain() is kTurns or kHeight. A negative height reverses the axis.
  virtual Velt::ErrorStatus setHeight(double height);
  virtual double baseRadius() const;
  virtual Velt::ErrorStatus setBaseRadius(double radius);   // does not change the top radius
  virtual double topRadius() const;
  virtual Velt::ErrorStatus setTopRadius(double radius);
  virtual double turns() const;
  virtual Velt::ErrorStatus setTurns(double turns);
  virtual double turnHeight() const;
  virtual Velt::ErrorStatus setTurnHeight(double height);
  virtual bool twist() const;   // true: counter-clockwise if the axis points towards the viewer
  virtual Velt::ErrorStatus setTwist(bool twist);
  virtual ConstrainType constrain() const;
  virtual Velt::ErrorStatus setConstrain(ConstrainType constrain);

  virtual double turnSlope() const;     // angle between the sides and the axis, positive if the top is wider
  virtual double totalLength() const;   // length of the exact helix; 0 if the parameters define none

  Velt::ErrorStatus createHelix();
};
