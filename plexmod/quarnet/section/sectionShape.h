// sectionShape.h
//
// The geometry of a section: a line of vertices, a vertical direction with heights above and below the line, and a
// viewing direction. A bounded section (boundary or volume) also has two back vertices, which close its outline. A
// plane section stores those that it had as a bounded one. A slice is a boundary with four vertices and a thickness.
//
// An edit that would break the rules of a section line (sectionShapeEditing.cpp) changes nothing and returns
// Velt::InvalidInput. Without vertices or a vertical direction, all directions are zero.
//
// If F0 .. Fk are the vertices of the section line, and B0 and B1 the back vertices, the outline is F0 .. Fk, B0, B1,
// F0. Segment i begins at vertex i. The viewing direction points to the side on which the back vertices lie.
#pragma once

#include "dbSection.h"
#include "gePlane.h"

#include <vector>

class SectionShape
{
public:
  enum Flag : UInt32 {
    kLive = 1,
    kTransient = 2,   // only in copies and in the undo log, never in files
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
  // Returns false and two origins if there is no such segment.
  bool getSegmentPoints(int i, VxGePoint3d& start, VxGePoint3d& end) const;
  VxGePoint3d getSegmentEndPoint(int i) const;
  VxGePoint3d getSegmentMidpoint(int i) const;
  VxGeVector3d getSegmentDirection(int i) const;
  VxGeVector3d segmentNormal(int i) const;
  VxGeVector3d outwardNormal(int i) const;   // the same, pointing to the viewing side
  double segmentLength(int i) const;         // -1: length of the whole line, measured along its first segment

  VxGeVector3d sectionLineDirection() const;
  VxGeVector3d sectionPlaneNormal() const;
  VxGeVector3d viewingDirection() const;   // the back line lies on this side
  VxGePlane sectionPlane() const;          // its own normal is the opposite of sectionPlaneNormal
  double sectionPlaneOffset() const;
  std::vector<VxGePlane> jogPlanes() const;   // planes of the segments that lead forwards or backwards

  // These functions append to `points`.
  void getSectionLinePoints(VxGePoint3dArray& points) const;
  void getBackLinePoints(VxGePoint3dArray& points, bool withClosure) const;
  // The sub-items must be of one level.
  void getSubItemPoints(int subItems, VxGePoint3dArray& points, bool withClosure) const;

  // --- the whole

  Velt::ErrorStatus transformShape(const VxGeMatrix3d& matrix);
  Velt::ErrorStatus flip();   // reverses the viewing direction, and moves the back line to the other side

  // --- vertices and segments

  Velt::ErrorStatus addVertex(int index, const VxGePoint3d& point);   // an invalid index appends to the line
  Velt::ErrorStatus removeVertex(int index);
  Velt::ErrorStatus setVertex(int index, const VxGePoint3d& point);
  Velt::ErrorStatus setVertices(const VxGePoint3dArray& points);
  Velt::ErrorStatus moveVertex(int index, const VxGeVector3d& offset, bool cleanUp);
  Velt::ErrorStatus moveSegment(int index, const VxGeVector3d& offset);   // along its normal
  Velt::ErrorStatus createJog(const VxGePoint3d& point);
  void removeCollinearVertices();

  // --- hit test. Without a hit, the segment is -1 and the sub-item 0. The sub-item is also 0 for vertical edges.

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
  VxGePoint3dArray m_vertices;   // those of a bounded section end with the two back vertices
  VxGePoint3dArray m_backLine;   // back vertices that a plane section had as a bounded one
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
  void computeDefaultBackVertices(VxGePoint3dArray& back);   // may append a segment to a line that ends in a jog
  bool hasUsableBackLine() const;
  void addBackVertices();
  void keepBackVertices();   // moves them to m_backLine when the section becomes a plane one
  void resetBackVertices();
  void mirrorBackLine();
  bool looksAway() const;   // true if the viewing direction points out of the outline

  bool straightenSegments(int from, int to);
  void turnAboutFirstVertex(const VxGeVector3d& offset);
  bool dropOnto(int index, int other);
  void slideBackLine(const VxGePoint3d& oldEnd, const VxGePoint3d& newEnd);
  bool setBackLinePoints(const VxGePoint3dArray& points);
};
