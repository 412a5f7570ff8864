// drawnBody.h
//
// A solid with a history, or a surface that follows its curves. Its profile and path can be replaced after it was made.
#pragma once

#include "dbPolyline.h"
#include "stage.h"

struct Lines
{
  VxGePoint3dArray profile, path;
  std::vector<double> bulges;   // of the profile's sides; empty if all are straight
};

class DrawnBody
{
public:
  enum Kind { extruded, swept, revolved, lofted, kinds };
  static const char* nameOf(Kind kind);

  DrawnBody(Stage& on, Kind kind, bool isSolid, const Lines& lines);

  const VxDbObjectId& id() const { return m_id; }
  VxArray<VxDbObjectId> movable() const;   // what a user selects to move the whole body
  void move(const VxGeMatrix3d& matrix);   // together with its curves; objects that depend on it follow
  void redraw(const Lines& lines);
  // Copies the body into another drawing, together with the objects that follow it, whose ids are replaced by those of
  // the copies.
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
void command(Stage& on, const std::function<void()>& change);   // dependent objects are updated at its end
VxArray<VxDbObjectId> stepsOf(const VxDbObjectId& solid);       // the steps of its history, in their order
