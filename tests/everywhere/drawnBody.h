// drawnBody.h
//
// A solid with a history, or a surface that follows curves, whose lines can be drawn anew.
#pragma once

#include "dbPolyline.h"
#include "stage.h"

struct Lines
{
  VxGePoint3dArray profile, path;
  std::vector<double> bulges;   // of the profile's sides; none: all are straight
};

class DrawnBody
{
public:
  enum Kind { extruded, swept, revolved, lofted, kinds };
  static const char* nameOf(Kind kind);

  DrawnBody(Stage& on, Kind kind, bool isSolid, const Lines& lines);

  const VxDbObjectId& id() const { return m_id; }
  VxArray<VxDbObjectId> movable() const;   // which a user moves when all of it is to go elsewhere
  void move(const VxGeMatrix3d& matrix);   // with all that it is made of; what follows it goes along
  void redraw(const Lines& lines);
  // The same elsewhere, with what follows it: these become the copies.
  DrawnBody copiedInto(VxDbDatabase& other, std::vector<VxDbObjectId>& followers) const;

private:
  std::unique_ptr<VxDbCurve> profile(const Lines& lines, double height = 0) const;
  std::unique_ptr<VxDbCurve> path(const Lines& lines) const;
  void makeSolid(const Lines& lines);
  void makeSurface(const Lines& lines);

  Stage& m_on;
  VxDbDatabase* m_drawing;
  Kind m_kind;
  bool m_isSolid;
  VxDbObjectId m_id, m_profile, m_upper, m_path;
  VxGeMatrix3d m_moves;
};

VxDbPathRef pathOf(const VxDbObjectId& entity, const VxDbSubentId& edge = VxDbSubentId());
void command(Stage& on, const std::function<void()>& change);   // what follows is evaluated
VxArray<VxDbObjectId> stepsOf(const VxDbObjectId& solid);       // in which it was made, in their order
