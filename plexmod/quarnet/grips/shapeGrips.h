// shapeGrips.h
//
// The grips of the shapes in a history, and how a drag changes the shapes. It works in the same way for all of them: a
// grip pulls the end of a line within the shape, and some lengths of the shape change in proportion to that line.
// Points and directions are in the shape's own coordinate system.
#pragma once

#include "geMatrix.h"
#include "veltStatus.h"

#include <utility>
#include <vector>

// What a drag changes: the position of a shape, and its lengths in the order in which the shape lists them.
struct ShapeMeasures
{
  VxGeMatrix3d place;
  std::vector<double> lengths;
};

class GripPull
{
public:
  enum Rule {
    Side,     // the opposite side stays; a drag beyond it changes nothing
    Corner,   // the opposite side stays; a drag beyond it is refused
    Height,   // the other end stays; a drag beyond it mirrors the shape
    Radius,   // measured from an axis that stays
    Scaled,   // a radius that changes in proportion to distances on the screen
    Top,      // a top radius, which may become 0
    NewTop    // the top radius of a shape that still ends in a point
  };
  using Lengths = std::vector<std::pair<int, double>>;   // index of a length, and its value

  GripPull(Rule rule, const VxGePoint3d& from, const VxGePoint3d& to, const Lengths& lengths);

  double length() const { return m_from.distanceTo(m_to); }
  VxGeVector3d axis(const VxGeMatrix3d& place) const { return (place * m_to - place * m_from).normal(); }
  double present(const ShapeMeasures& measures) const;
  double shownLength() const { return m_rule == NewTop ? 0 : length(); }   // a pointed shape has no top radius yet
  bool canBeZero() const { return m_rule == Top || m_rule == NewTop; }
  // Returns the new length of the line when the grip, which is at that point of the world, is dragged. It is negative
  // beyond the start of the line. Flags are those of VxDbEntity::moveGripPointsAt.
  Velt::ErrorStatus drag(const VxGeMatrix3d& place, const VxGePoint3d& grip, const VxGeVector3d& offset, int flags,
                         double& length) const;
  void resize(ShapeMeasures& measures, double length) const;
  // Sets the line to a typed length, or changes it by a typed value in the direction of the drag.
  Velt::ErrorStatus type(ShapeMeasures& measures, double value, bool isChange, const VxGeVector3d& offset,
                         int flags) const;

private:
  bool otherEndStays() const { return m_rule == Side || m_rule == Corner || m_rule == Height; }
  bool isMeasuredOnScreen() const { return m_rule == Height || m_rule == Scaled || canBeZero(); }

  Rule m_rule;
  VxGePoint3d m_from, m_to;
  Lengths m_shares;   // index of each length, and its ratio to the length of the line
};

struct ShapeGrip
{
  enum Shown {
    Always,
    WithBase,   // hidden if the base is seen from its edge
    WithAxis    // hidden if the axis is seen from its end
  };

  int index = 0;
  VxGePoint3d point;
  VxGeVector3d direction;
  VxGeVector3d side;   // zero: the side that faces the viewer
  Shown shown = Always;
  bool isArrow = false;
  std::vector<GripPull> pulls;   // if empty, the grip moves the shape
  VxGeVector3d size;             // displayed by a grip without pulls
};

// gripLength is the size of a grip's mark in the drawing.
using ShapeGrips = std::vector<ShapeGrip>;
ShapeGrips gripsOfBox(double length, double width, double height, double topAt, double gripLength);
ShapeGrips gripsOfCylinder(double height, double xRadius, double yRadius, double topXRadius, bool hasTop,
                           double gripLength);
ShapeGrips gripsOfSphere(double radius);
ShapeGrips gripsOfTorus(double majorRadius, double minorRadius);
ShapeGrips gripsOfPyramid(double height, int sides, double radius, double topRadius, double gripLength);
ShapeGrips gripsOfBody(const VxGePoint3d& base);   // only a grip that moves the body
