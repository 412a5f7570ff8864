// curvePieces.h
//
// Divides a curve into smooth pieces, for the search for intersections: a chain into its elementary curves, and each of
// these into parts. A line or a circular arc is a single part, any other curve has one for each of its Bezier spans.
#pragma once

#include <vector>

#include "bezier.h"
#include "geCurve.h"
#include "geEntities.h"

namespace vxge {
// An elementary curve of the whole curve. The parameter of the whole curve is offset + rate times that of the piece.
struct CurvePiece
{
  const VxGeCurve3d* curve = nullptr;   // lives as long as the whole curve
  double lower = 0.0;
  double upper = 1.0;
  double offset = 0.0;
  double rate = 1.0;

  double toWhole(double t) const { return offset + rate * t; }
  VxGePoint3d pointAt(double t) const { return curve->evalPoint(t); }
};

// The unit of intersection: a whole piece if it is a line or circular arc, which formulas intersect, else one Bezier
// span.
struct Part
{
  const CurvePiece* piece = nullptr;
  double from = 0.0;
  double to = 1.0;
  Box box;
  Bezier span;          // without points if formulas intersect the part
  double slack = 0.0;   // how far the span may lie from the curve

  bool hasFormula() const { return span.points().empty(); }
  // Returns the parameter of the point of this part that is nearest to the given one.
  double nearestTo(const VxGePoint3d& point) const;
  // Returns the part as Bezier spans. An infinite line is cut to the box.
  std::vector<Bezier> spans(const Box& around) const;
};

class CurvePieces
{
public:
  explicit CurvePieces(const VxGeCurve3d& curve);
  CurvePieces(const CurvePieces&) = delete;
  CurvePieces& operator=(const CurvePieces&) = delete;

  const VxGeCurve3d& curve() const { return m_curve; }
  double lower() const { return m_lower; }
  double upper() const { return m_upper; }
  // The length of the interval if the curve is closed, else 0. It counts as open until closeWithin has been called.
  double period() const { return m_period; }
  void closeWithin(double reach);
  // The diagonal of the bounding box; 0 for lines and rays without end.
  double size() const;
  const std::vector<Part>& parts() const { return m_parts; }
  // Returns the parts, divided into spans so short that none intersects itself.
  std::vector<Part> partsRunningForward(double reach) const;

private:
  void addPieces(const VxGeCurve3d& curve, double offset, double rate);
  void addParts(const CurvePiece& piece);

  const VxGeCurve3d& m_curve;
  double m_lower = 0.0;
  double m_upper = 0.0;
  double m_period = 0.0;
  std::vector<CurvePiece> m_pieces;
  std::vector<Part> m_parts;
};
}   // namespace vxge
