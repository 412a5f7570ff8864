// dbSection.h
//
// The public class of sections. A section is a line in the drawing with a viewing direction, and with heights above and below the
// line. It cuts the model at a plane, within a boundary or within a volume; a slice is a thin boundary. One section of a drawing
// can be live: the model is then displayed as this section cuts it.
//
// Each section has a name, which the section manager keeps unique in the drawing, and its own settings for the geometry that it
// generates.
//
// The vertices of a bounded section are those of its line, followed by two back vertices that close the outline. Edits that would
// make the line cross itself or run back over itself return Velt::InvalidInput and change nothing.
#pragma once

#include "dbEntity.h"
#include "moduleClass.h"

#include <map>

class VxDbGripData;
class VxDbImpSection;
class VxDbSectionSettings;

class QUARNET_API VxDbSection : public VxDbEntity
{
  QUARNET_CLASS_WITH_IMP(VxDbSection, VxDbEntity, VxDbImpSection)
  QUARNET_CLASS_ID(0xef7319c8, 0xc1de, 0x9b6b, {0xf9, 0xde, 0xfb, 0x38, 0xd0, 0x71, 0x11, 0xbf})
public:
  enum State : Int32 { kPlane = 1, kBoundary = 2, kVolume = 4 };
  enum Height : Int32 { kHeightAboveSectionLine = 1, kHeightBelowSectionLine = 2 };

  VxDbSection(const VxGePoint3dArray& points, const VxGeVector3d& verticalDirection);
  VxDbSection(const VxGePoint3dArray& points, const VxGeVector3d& verticalDirection,
              const VxGeVector3d& viewingDirection);

  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  State state() const;
  Velt::ErrorStatus setState(State state);
  bool isSlice() const;
  Velt::ErrorStatus setIsSlice(bool value);
  double thicknessDepth() const;   // 0 for everything but a slice
  Velt::ErrorStatus setThicknessDepth(double depth);

  const wchar_t* getName() const;
  Velt::ErrorStatus getName(VxString& name) const;
  Velt::ErrorStatus setName(const wchar_t* name);   // appends a number if another section has the name

  // --- where it cuts. Without vertices or vertical direction all directions are zero.

  VxGeVector3d normal() const;
  VxGeVector3d viewingDirection() const;   // the normal or its opposite
  // Also moves the back line to the viewing side.
  Velt::ErrorStatus setViewingDirection(const VxGeVector3d& direction);
  VxGeVector3d verticalDirection() const;
  Velt::ErrorStatus setVerticalDirection(const VxGeVector3d& direction);   // perpendicular to the line
  Velt::ErrorStatus plane(VxGeVector3d& lineDirection, VxGeVector3d& verticalDirection) const;
  double height(Height which) const;
  Velt::ErrorStatus setHeight(Height which, double height);
  double topPlane() const;
  Velt::ErrorStatus setTopPlane(double height);
  double bottomPlane() const;
  Velt::ErrorStatus setBottomPlane(double height);
  double elevation() const;
  Velt::ErrorStatus setElevation(double elevation);
  double sectionPlaneOffset() const;   // distance of the plane from the origin
  Velt::ErrorStatus setSectionPlaneOffset(double offset);

  // --- vertices

  int numVertices() const;
  Velt::ErrorStatus getVertex(int index, VxGePoint3d& point) const;
  Velt::ErrorStatus setVertex(int index, const VxGePoint3d& point);
  Velt::ErrorStatus addVertex(int index, const VxGePoint3d& point);
  Velt::ErrorStatus removeVertex(int index);
  Velt::ErrorStatus getVertices(VxGePoint3dArray& points) const;   // appends
  Velt::ErrorStatus setVertices(const VxGePoint3dArray& points);
  bool hasJogs() const;
  Velt::ErrorStatus createJog(const VxGePoint3d& pointOnLine);
  bool hitTest(const VxGePoint3d& point, int* segment = nullptr, VxGePoint3d* pointOnSegment = nullptr,
               int* subItem = nullptr) const;

  // --- how it is drawn

  int indicatorTransparency() const;   // in percent
  Velt::ErrorStatus setIndicatorTransparency(int percent);
  VxCmColor indicatorFillColor() const;
  Velt::ErrorStatus setIndicatorFillColor(const VxCmColor& color);

  // --- settings and generated geometry

  VxDbObjectId getSettings() const;   // null outside a database
  Velt::ErrorStatus getSettings(VxDbSectionSettings*& settings, VxDb::OpenMode mode) const;
  bool isLiveSectionEnabled() const;
  Velt::ErrorStatus enableLiveSection(bool enable);

  // Cut one entity, several entities, or bodies, and return new entities, which belong to the caller. For bodies, pass the number
  // of placements of each body, the transformations of all placements, and the classes. If the section is in a drawing, the current
  // section type of its settings decides whether the result is projected onto the section plane. Sources and destinations in the
  // settings are ignored, and so are meshes. Degenerate if a body could not be cut, so that some of its lines are missing.
  //
  // Projected background and foreground lines are views of the halves behind and in front of the section, and contain the outline of
  // the cut, too. So draw the boundary last. Cut several parts in one call, because each hides only what is in the same call.
  using Entities = VxArray<VxDbEntity*>;
  Velt::ErrorStatus generateSectionGeometry(VxDbEntity* entity, Entities& intersectionBoundary,
                                            Entities& intersectionFill, Entities& backgroundLines,
                                            Entities& foregroundLines, Entities& curveTangencyLines) const;
  Velt::ErrorStatus generateSectionGeometry(const Entities& entities, Entities& intersectionBoundary,
                                            Entities& intersectionFill, Entities& backgroundLines,
                                            Entities& foregroundLines, Entities& curveTangencyLines) const;
  // `sources` maps each new entity to the index of the body from which it was generated.
  Velt::ErrorStatus generateSectionGeometry(const VxArray<void*>& bodies, const VxArray<int>& placements,
                                            const VxArray<VxGeMatrix3d>& transforms, const VxArray<VxRxClass*>& classes,
                                            Entities& intersectionBoundary, Entities& intersectionFill,
                                            Entities& backgroundLines, Entities& foregroundLines,
                                            Entities& curveTangencyLines,
                                            std::map<VxDbEntity*, unsigned int>* sources) const;
};

// Returns the unit normal of a segment of the section line: of the given one, or of the one that the grip drags.
QUARNET_API Velt::ErrorStatus vxdbiGetSectionSegmentNormal(const VxDbSection* section, const VxDbGripData* grip,
                                                           VxGeVector3d& normal);
QUARNET_API Velt::ErrorStatus vxdbiGetSectionSegmentNormal(const VxDbSection* section, int segment,
                                                           VxGeVector3d& normal);
QUARNET_API Velt::ErrorStatus vxdbiSectionIsViewDirectionNormal(const VxDbSection* section, bool& isNormal);
// Only stores the thickness, and moves no vertex.
QUARNET_API Velt::ErrorStatus vxdbiSetSliceSectionThicknessDepth(VxDbSection* section, double depth);
