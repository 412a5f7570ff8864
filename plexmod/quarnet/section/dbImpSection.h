// dbImpSection.h
//
// The implementation of section entities: shape, name, settings and drawing of a section, and its entry in the section
// manager of the drawing.
//
// Section and manager call each other: the manager opens sections, and a section that is closed after a change updates
// its entry in the manager. This ends because neither writes anything that is up to date already.
#pragma once

#include "dbImpFieldsEntity.h"
#include "dbOpen.h"
#include "dbSectionGripData.h"
#include "sectionShape.h"

#include <atomic>
#include <memory>
#include <vector>

class VxDbSectionManager;

class VxDbImpSection : public VxDbFiledByList<VxDbImpEntity>, public SectionShape
{
public:
  explicit VxDbImpSection(VxDbSection* self);
  ~VxDbImpSection() override;

  VxDbSection* self() const { return static_cast<VxDbSection*>(VxDbImpObject::self()); }
  const wchar_t* descriptionText() override;

  // Gets write access, then changes the shape. The functions of SectionShape refuse invalid changes.
  template<class Edit>
  Velt::ErrorStatus edit(const Edit& change)
  {
    beginChange();
    return change(static_cast<SectionShape&>(*this));
  }
  const VxGePoint3dArray& vertices() const { return m_vertices; }
  void setVerticesUnchecked(const VxGePoint3dArray& points, const VxGeVector3d& verticalDirection);

  const VxString& name() const { return m_name; }
  Velt::ErrorStatus setName(const wchar_t* name);
  void keepName(const VxString& name) { change(m_name, name); }   // only for the manager
  // Counts how often this process has read the name of a section from a file or from the undo log. No manager knows
  // such a name yet, so managers list the names anew when the count has changed.
  static inline std::atomic<UInt32> nameReadCount = 1;
  Velt::ErrorStatus setViewingDirection(const VxGeVector3d& direction);
  Velt::ErrorStatus setVerticalDirection(const VxGeVector3d& direction);
  Velt::ErrorStatus plane(VxGeVector3d& lineDirection, VxGeVector3d& verticalDirection) const;
  double height(VxDbSection::Height which) const;
  Velt::ErrorStatus setHeight(VxDbSection::Height which, double height);
  double elevation() const { return m_vertices.length() < 2 ? 0.0 : m_vertices[0].z; }
  Velt::ErrorStatus setElevation(double elevation);
  Velt::ErrorStatus setSectionPlaneOffset(double offset);
  Velt::ErrorStatus noteThicknessDepth(double depth);

  int indicatorTransparency() const { return m_transparency; }
  Velt::ErrorStatus setIndicatorTransparency(int percent);
  const VxCmColor& indicatorFillColor() const { return m_fillColor; }
  Velt::ErrorStatus setIndicatorFillColor(const VxCmColor& color);

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus geomExtents(VxDbExtents& extents) override;

  // --- settings, manager and live section (dbImpSectionDatabase.cpp)

  const VxDbObjectId& settingsId() const { return m_settings.id(); }
  Velt::ErrorStatus getSettings(VxDbSectionSettings*& settings, VxDb::OpenMode mode) const;

  bool isLive() const { return m_sectionFlags & kLive; }
  void setLive(bool live);   // only sets the flag
  // Sets the flag and the visual styles in which the drawing shows its live section.
  Velt::ErrorStatus enableLiveSection(bool enable);
  // Redraws everything that sections can cut.
  Velt::ErrorStatus queueSectionablesForRegen() const;
  // Opens the section manager of the drawing, and creates it if there is none. Null after a failure. The caller closes
  // it.
  Velt::ErrorStatus openSectionManager(VxDbSectionManager*& manager, VxDb::OpenMode mode) const;

  void connectToStub(VxDbStub* stub, bool flag) override;
  Velt::ErrorStatus subClose() override;
  VxDbObject* clone() override;

  // --- filing (dbImpSectionFiling.cpp)

  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                     VxDbObjectId& replacementId, bool& exchangeXData) override;
  Velt::ErrorStatus preDecomposeToCurrentVersion(bool& changed) override;
  Velt::ErrorStatus preRecomposeFromCurrentVersion(bool& changed) override;
  Velt::ErrorStatus postDxfInObjectsFromVersion(VxDbDxfFiler* filer) override;

  // --- shown and picked (dbImpSectionDrawing.cpp)

  bool worldDraw(VxGiWorldDraw* draw) override;
  void list() override;
  Velt::ErrorStatus getGsMarkersAtSubentPath(const VxDbFullSubentPath& path, VxArray<Int64>& markers) override;
  Velt::ErrorStatus highlight(const VxDbFullSubentPath& path, bool all) override;
  Velt::ErrorStatus unhighlight(const VxDbFullSubentPath& path, bool all) override;
  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override;
  // Marker k is the segment from vertex k - 1 to k of the section line.
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                  Int64 thisMarker, Int64 otherMarker) override;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, const VxGePlane& projectionPlane,
                                  VxGePoint3dArray& points, Int64 thisMarker, Int64 otherMarker) override;

  // --- grips (dbImpSectionGrips.cpp)

  using VxDbImpEntity::getGripPoints;
  using VxDbImpEntity::moveGripPoints;
  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  void gripStatus(VxDb::GripStat status) override;

  // Returns the visual style of the indicator, whose opacity follows from indicatorTransparency. Creates the style if
  // it does not exist.
  VxDbObjectId indicatorVisualStyle() const;
  void updateIndicatorVisualStyle() const;   // does nothing if it does not exist

protected:
  void listFields(VxDbFields& fields) override;

private:
  void listValues(VxDbFields& fields);
  void takeSettings(const VxDbObjectId& id);
  void readSliceXData();
  Velt::ErrorStatus writeSliceXData();

  VxString visualStyleName() const;
  void drawIndicator(VxGiWorldDraw& draw) const;

  VxString m_name;
  int m_transparency = 70;
  VxCmColor m_fillColor = VxCmColor::fromIndex(9);
  VxDbOwnedObjectHolder m_settings;
  Int64 m_lastLineMarker = 0;   // highest marker in the last drawing
  std::vector<std::unique_ptr<VxDbSectionGripData>> m_gripData;
};
