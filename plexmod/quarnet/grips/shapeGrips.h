// shapeGrips.h
//
// Where the shapes of the history can be picked up, and what becomes of their sizes then. All shapes say it in the same
// way: a grip pulls at the end of a line within the shape, and lengths of the shape grow with that line. Points and
// directions are those of the shape's own system.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"

#include <utility>
#include <vector>

// What a drag changes: the place of a shape, and its lengths in their own order.
struct ShapeMeasures
{
  VxGeMatrix3d place;
  std::vector<double> lengths;
};

class GripPull
{
public:
  enum Rule {
    Side,     // the other side stays; beyond it nothing changes
    Corner,   // as before, but beyond it the drag is refused
    Height,   // the other end stays; beyond it the shape turns over
    Radius,   // from an axis that stays
    Scaled,   // as before, by what is seen on the screen
    Top,      // as before, down to a point
    NewTop    // of a shape that ends in a point: only outwards
  };
  using Lengths = std::vector<std::pair<int, double>>;   // which, and how long it is

  GripPull(Rule rule, const VxGePoint3d& from, const VxGePoint3d& to, const Lengths& lengths);

  double length() const { return m_from.distanceTo(m_to); }
  VxGeVector3d axis(const VxGeMatrix3d& place) const { return (place * m_to - place * m_from).normal(); }
  double present(const ShapeMeasures& measures) const;
  double shownLength() const { return m_rule == NewTop ? 0 : length(); }   // a point has none yet
  bool canBeNothing() const { return m_rule == Top || m_rule == NewTop; }
  // How long the line gets when the grip, at that point of the world, is dragged: negative beyond its start. Flags are
  // those of VxDbEntity::moveGripPointsAt.
  Velt::ErrorStatus drag(const VxGeMatrix3d& place, const VxGePoint3d& grip, const VxGeVector3d& offset, int flags,
                         double& length) const;
  void resize(ShapeMeasures& measures, double length) const;
  // A typed length, or a typed change in the direction of the drag.
  Velt::ErrorStatus type(ShapeMeasures& measures, double value, bool isChange, const VxGeVector3d& offset,
                         int flags) const;

private:
  bool otherEndStays() const { return m_rule == Side || m_rule == Corner || m_rule == Height; }
  bool isMeasuredOnScreen() const { return m_rule == Height || m_rule == Scaled || canBeNothing(); }

  Rule m_rule;
  VxGePoint3d m_from, m_to;
  Lengths m_shares;   // of each length, for a line of length 1
};

struct ShapeGrip
{
  enum Shown {
    Always,
    WithBase,   // unless that is seen from its edge
    WithAxis    // unless that is seen from its end
  };

  int index = 0;
  VxGePoint3d point;
  VxGeVector3d direction;
  VxGeVector3d side;   // none: whichever faces the viewer
  Shown shown = Always;
  bool isArrow = false;
  std::vector<GripPull> pulls;   // none: it moves the shape
  VxGeVector3d size;             // that a grip without pulls shows
};

// The grip length is that of a grip's mark in the drawing.
using ShapeGrips = std::vector<ShapeGrip>;
ShapeGrips gripsOfBox(double length, double width, double height, double topAt, double gripLength);
ShapeGrips gripsOfCylinder(double height, double xRadius, double yRadius, double topXRadius, bool hasTop,
                           double gripLength);
ShapeGrips gripsOfSphere(double radius);
ShapeGrips gripsOfTorus(double majorRadius, double minorRadius);
ShapeGrips gripsOfPyramid(double height, int sides, double radius, double topRadius, double gripLength);
ShapeGrips gripsOfBody(const VxGePoint3d& base);   // which has no sizes
