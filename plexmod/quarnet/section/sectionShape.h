// sectionShape.h
//
// Where a section cuts: a line of vertices with a vertical direction, along which it reaches up and down, and a side to
// which it looks. A bounded section (boundary, volume) ends at two back vertices; a plane one remembers those it had. A
// slice is a boundary of four vertices with a thickness.
//
// All of it is plain geometry. Every edit either keeps the rules of a section line or changes nothing and answers
// Velt::InvalidInput. A shape without vertices or without vertical direction has no directions: they read as zero.
//
// F0 .. Fk are the vertices of the section line, B0 and B1 the back vertices: the outline runs F0 .. Fk, B0, B1 and
// back to F0. Segment i begins at vertex i. The section looks to the side on which the back vertices lie.
#pragma once

#include "dbSection.h"
#include "gePlane.h"

#include <vector>

class SectionShape
{
public:
  enum Flag : UInt32 {
    kLive = 1,
    kTransient = 2,   // of copies and the undo log, never of files
    kLooksAlongNormal = 4
  };
  // A line at one level. In this order: section line, its top and bottom; back line, its top and bottom.
  enum SubItem : int {
    kLine = 1,
    kLineTop = 2,
    kLineBottom = 4,
    kBackLine = 8,
    kBackLineTop = 16,
    kBackLineBottom = 32
  };
  static constexpr double kSmallest = 1e-6;   // lengths up to this count as 0

  // --- what it is

  Int32 state() const { return m_state; }
  void setState(Int32 state);
  bool isBounded() const { return m_state == VxDbSection::kBoundary || m_state == VxDbSection::kVolume; }
  bool isSlice() const { return m_state == VxDbSection::kBoundary && m_isSlice; }
  void setIsSlice(bool value);
  bool hasJogs() const { return m_vertices.length() > (isBounded() ? 4 : 2); }
  bool isViewDirectionNormal() const { return m_sectionFlags & kLooksAlongNormal; }

  double thicknessDepth() const { return isSlice() ? m_thickness : 0.0; }
  Velt::ErrorStatus setThicknessDepth(double depth);

  VxGeVector3d verticalDirection() const { return m_vertical; }
  double topHeight() const { return m_topHeight; }
  double bottomHeight() const { return m_bottomHeight; }

  // --- its parts

  int numSectionLineVertices() const;
  int numSegments() const;
  bool getSegmentPoints(int i, VxGePoint3d& start, VxGePoint3d& end) const;   // false, and origins, for no such segment
  VxGePoint3d getSegmentEndPoint(int i) const;
  VxGePoint3d getSegmentMidpoint(int i) const;
  VxGeVector3d getSegmentDirection(int i) const;
  VxGeVector3d segmentNormal(int i) const;
  VxGeVector3d outwardNormal(int i) const;   // the same, towards where the section looks
  double segmentLength(int i) const;         // -1: of the whole line, along its first segment

  VxGeVector3d sectionLineDirection() const;
  VxGeVector3d sectionPlaneNormal() const;
  VxGeVector3d viewingDirection() const;   // the back line lies on this side
  VxGePlane sectionPlane() const;          // its own normal is the opposite of sectionPlaneNormal
  double sectionPlaneOffset() const;
  std::vector<VxGePlane> jogPlanes() const;   // where the line jumps forward or back

  // All append.
  void getSectionLinePoints(VxGePoint3dArray& points) const;
  void getBackLinePoints(VxGePoint3dArray& points, bool withClosure) const;
  void getSubItemPoints(int subItems, VxGePoint3dArray& points, bool withClosure) const;   // of one level

  // --- the whole

  Velt::ErrorStatus transformShape(const VxGeMatrix3d& matrix);
  Velt::ErrorStatus flip();   // to look the other way, back line and all

  // --- vertices and segments

  Velt::ErrorStatus addVertex(int index, const VxGePoint3d& point);   // an index that is none: at the end of the line
  Velt::ErrorStatus removeVertex(int index);
  Velt::ErrorStatus setVertex(int index, const VxGePoint3d& point);
  Velt::ErrorStatus setVertices(const VxGePoint3dArray& points);
  Velt::ErrorStatus moveVertex(int index, const VxGeVector3d& offset, bool cleanUp);
  Velt::ErrorStatus moveSegment(int index, const VxGeVector3d& offset);   // along its normal
  Velt::ErrorStatus createJog(const VxGePoint3d& point);
  void removeCollinearVertices();

  // --- what lies at a point. The segment is -1 and the sub-item 0 without a hit; 0 also for upright edges.

  struct Hit
  {
    int segment = -1;
    VxGePoint3d point;
    int subItem = 0;
  };
  bool hitTest(const VxGePoint3d& point, Hit& hit) const;

protected:
  int leastVertices() const { return isBounded() ? 4 : 2; }
  void setDefaultThicknessDepth();
  void lookAtBackLine();

  Int32 m_state = VxDbSection::kPlane;
  UInt32 m_sectionFlags = kLooksAlongNormal;
  VxGeVector3d m_vertical;
  double m_topHeight = 5.0;
  double m_bottomHeight = 5.0;
  VxGePoint3dArray m_vertices;   // of a bounded section with the two back vertices at the end
  VxGePoint3dArray m_backLine;   // of a plane section, from when it was a bounded one
  double m_thickness = -1.0;     // below 0: never set
  bool m_isSlice = false;

private:
  bool isFinite() const;
  bool isValidShape(bool withClosingSide = true) const;   // the closing side may cross others during an edit
  Velt::ErrorStatus restore(const SectionShape& before);
  void translateBy(const VxGeVector3d& offset);
  Velt::ErrorStatus applyThicknessDepth(double depth);
  void reduceToSingleSegment();   // from the first vertex of the line to its last

  double maxJogDepth() const;
  void computeDefaultBackVertices(VxGePoint3dArray& back);   // may lengthen a line that ends in a jog
  bool hasUsableBackLine() const;
  void addBackVertices();
  void keepBackVertices();   // for a plane section, which has none: they can come back
  void resetBackVertices();
  void mirrorBackLine();
  bool looksAway() const;   // from what its outline encloses

  bool straightenSegments(int from, int to);
  void turnAboutFirstVertex(const VxGeVector3d& offset);
  bool dropOnto(int index, int other);
  void slideBackLine(const VxGePoint3d& oldEnd, const VxGePoint3d& newEnd);
  bool setBackLinePoints(const VxGePoint3dArray& points);
};
