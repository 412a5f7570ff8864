// giViewport.h
//
// One view of a drawing, as a value: where the viewer stands, how the screen lies in space, and how large a pixel is
// there. Everything that depends on the view (grips, snaps, silhouettes, glyph sizes) reads it from here.
//
// The screen's x and y axes and the view direction, which points from the target to the viewer, make a right-handed
// orthonormal system with its origin at the target.
#pragma once

#include "dbTypes.h"
#include "geMatrix.h"

#include <cmath>

// World to display: rows are the screen's x axis, its y axis and the view direction; depth grows towards the viewer.
struct VxGiViewMatrix
{
  double m[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
  UInt32 typeFlags = 0;   // bit 4*row + column: the element differs from the identity's; & 0x777 is 0 for the top view

  void setTypeFlags()
  {
    typeFlags = 0;
    for (int row = 0; row < 3; ++row)
      for (int column = 0; column < 4; ++column)
        if (m[row][column] != (row == column ? 1.0 : 0.0))
          typeFlags |= 1u << (4 * row + column);
  }
};

class VxGiViewport
{
public:
  VxGiViewport() = default;   // the top view

  static VxGiViewport top() { return VxGiViewport(); }

  // `up` points roughly to the top of the screen. If it is zero or parallel to the view direction, another direction is
  // chosen.
  static VxGiViewport along(const VxGeVector3d& viewDir, const VxGeVector3d& up, double unitsPerPixel = 1.0,
                            const VxGePoint3d& target = VxGePoint3d())
  {
    VxGiViewport view;
    view.m_target = target;
    view.m_unitsPerPixel = unitsPerPixel;
    if (viewDir.isZeroLength())
      return view;
    view.m_viewDir = viewDir.normal();
    VxGeVector3d x = up.crossProduct(view.m_viewDir);
    if (x.isZeroLength())
      x = view.m_viewDir.perpVector();
    view.m_xAxis = x.normal();
    view.m_yAxis = view.m_viewDir.crossProduct(view.m_xAxis);
    return view;
  }
  static VxGiViewport perspective(const VxGePoint3d& eye, const VxGePoint3d& target, const VxGeVector3d& up,
                                  double unitsPerPixel = 1.0)
  {
    VxGiViewport view = along(eye - target, up, unitsPerPixel, target);
    view.m_eyeDistance = eye.distanceTo(target);
    view.m_perspective = view.m_eyeDistance > 0.0;
    return view;
  }

  const VxGeVector3d& viewDir() const { return m_viewDir; }
  const VxGeVector3d& xAxis() const { return m_xAxis; }
  const VxGeVector3d& yAxis() const { return m_yAxis; }
  const VxGePoint3d& target() const { return m_target; }

  VxGiViewMatrix viewMatrix() const
  {
    VxGiViewMatrix matrix;
    const VxGeVector3d* rows[] = {&m_xAxis, &m_yAxis, &m_viewDir};
    const VxGeVector3d toTarget = m_target - VxGePoint3d();
    for (int row = 0; row < 3; ++row)
    {
      matrix.m[row][0] = rows[row]->x;
      matrix.m[row][1] = rows[row]->y;
      matrix.m[row][2] = rows[row]->z;
      matrix.m[row][3] = 0.0 - rows[row]->dotProduct(toTarget);
    }
    matrix.setTypeFlags();
    return matrix;
  }
  VxGiViewMatrix inverseViewMatrix() const
  {
    VxGiViewMatrix matrix;
    const VxGeVector3d* columns[] = {&m_xAxis, &m_yAxis, &m_viewDir};
    for (int column = 0; column < 3; ++column)
    {
      matrix.m[0][column] = columns[column]->x;
      matrix.m[1][column] = columns[column]->y;
      matrix.m[2][column] = columns[column]->z;
    }
    matrix.m[0][3] = m_target.x;
    matrix.m[1][3] = m_target.y;
    matrix.m[2][3] = m_target.z;
    matrix.setTypeFlags();
    return matrix;
  }
  VxGeMatrix3d viewTransform() const
  {
    const VxGiViewMatrix view = viewMatrix();
    VxGeMatrix3d transform;
    for (int row = 0; row < 3; ++row)
      for (int column = 0; column < 4; ++column)
        transform(row, column) = view.m[row][column];
    return transform;
  }

  // With perspective a point at depth z is drawn (eye distance) / (eye distance - z) times as large as at the target.
  bool isPerspective() const { return m_perspective; }
  double eyeDistance() const { return m_eyeDistance; }
  double targetDepth() const { return 0.0; }
  double lensFactor() const { return m_eyeDistance - targetDepth(); }

  double unitsPerPixel(const VxGePoint3d* at = nullptr) const
  {
    if (!m_perspective || !at)
      return m_unitsPerPixel;
    const double toEye = m_eyeDistance - (*at - m_target).dotProduct(m_viewDir);
    return m_unitsPerPixel * std::fabs(toEye) / m_eyeDistance;
  }

  const VxDbObjectId& visualStyle() const { return m_visualStyle; }
  void setVisualStyle(const VxDbObjectId& id) { m_visualStyle = id; }

private:
  VxGePoint3d m_target;
  VxGeVector3d m_viewDir{0, 0, 1};
  VxGeVector3d m_xAxis{1, 0, 0};
  VxGeVector3d m_yAxis{0, 1, 0};
  double m_unitsPerPixel = 1.0;
  double m_eyeDistance = 1.0;
  bool m_perspective = false;
  VxDbObjectId m_visualStyle;
};
