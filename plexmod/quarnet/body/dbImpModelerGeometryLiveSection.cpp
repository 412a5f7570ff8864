// A body drawn as the drawing's live section cuts it: what lies behind the section as always, what lies in front as the
// section's settings have it or not at all, and the cut faces with their outlines and hatches.

#include "bodyKinds.h"
#include "dbDatabase.h"
#include "dbImpModelerGeometry.h"
#include "dbOpen.h"
#include "dbSymbolTables.h"
#include "giDraw.h"
#include "section/dbImpSection.h"
#include "section/dbSectionSettings.h"
#include "section/liveSection.h"
#include "section/sectionCutting.h"
#include "section/sectionFill.h"
#include "section/sectionStyles.h"

using Velt::ErrorStatus;

namespace {

using Settings = VxDbSectionSettings;
constexpr auto live = Settings::kLiveSection;

// The settings' look of one kind of geometry, in force for this object's life.
class LookOf
{
public:
  // The initialisers read the traits before the body overwrites them, so the destructor can put
  // the former look back. While two of these objects overlap, the later one takes the look of the
  // earlier for the former one.
  LookOf(VxGiWorldDraw& draw, const Settings& settings, Settings::Geometry geometry, VxDbDatabase* drawing)
    : m_traits(draw.subEntityTraits()), m_color(m_traits.trueColor()), m_linetype(m_traits.linetypeId()),
      m_linetypeScale(m_traits.linetypeScale()), m_weight(m_traits.lineWeight())
  {
    m_traits.setTrueColor(settings.color(live, geometry).entityColor());
    m_traits.setLineWeight(settings.lineWeight(live, geometry));
    m_traits.setLinetypeScale(settings.linetypeScale(live, geometry));
    // The settings give the linetype by name. If the table cannot be opened or does not have the
    // name, the linetype in force stays.
    VxDbObjectId linetype;
    if (const VxDbObjectPointer<VxDbSymbolTable> linetypes(drawing->linetypeTableId());
        linetypes && !linetypes->getAt(settings.linetype(live, geometry), linetype))
      m_traits.setLinetype(linetype);
  }
  ~LookOf()
  {
    // The visual style is the one trait that is not put back to a saved value: it is set to the
    // null id, whether or not useStyle was called.
    m_traits.setVisualStyle(VxDbObjectId());
    m_traits.setTrueColor(m_color);
    m_traits.setLinetype(m_linetype);
    m_traits.setLinetypeScale(m_linetypeScale);
    m_traits.setLineWeight(m_weight);
  }
  // A copy would restore the traits a second time, at the end of its own life.
  LookOf(const LookOf&) = delete;
  LookOf& operator=(const LookOf&) = delete;

  // The styles were made when the section went live.
  void useStyle(VxDbDatabase* drawing, const wchar_t* name)
  {
    VxDbObjectId style;
    getOrCreateSectionVisualStyle(style, drawing, name, asBefore, asBefore, false);
    m_traits.setVisualStyle(style);
  }

private:
  // Must be declared before the saved values, because members are initialised in this order and
  // the others are read through it.
  VxGiSubEntityTraits& m_traits;
  const VxCmEntityColor m_color;
  const VxDbObjectId m_linetype;
  const double m_linetypeScale;
  const VxDb::LineWeight m_weight;
};

// Hatches one cut face through a temporary region, because the hatches are made from an entity and
// not from a bare body. If no region can be made or it refuses the body, the face is left without
// a fill.
void drawFill(VxGiWorldDraw& draw, KelOwner<BODY> face, const Settings& settings)
{
  const std::unique_ptr<VxDbEntity> region = newEntity(BodyKind::Region);
  auto* const imp = region ? static_cast<VxDbImpModelerGeometry*>(region->imp()) : nullptr;
  if (!imp || imp->setKELBody(face.get()))
    return;
  // The region has taken the body, so the owner must let go of it, or it would be deleted twice.
  // On the failure path above, the owner still frees it.
  face.release();
  VxArray<VxDbEntity*> hatches;
  createSectionFillHatch(region.get(), &settings, nullptr, true, hatches);
  for (VxDbEntity* const hatch : hatches)
  {
    // The hatches belong to this function: each gets the fill colour, is drawn once and is then
    // deleted.
    hatch->setColor(settings.color(live, Settings::kIntersectionFill));
    draw.geometry().draw(hatch);
    delete hatch;
  }
}

}   // namespace

// False means that nothing was drawn: the settings could not be opened or the cut failed. After
// true, the markers no longer lead to parts, because getSubentPathsAtGsMarker and
// getGsMarkersAtSubentPath then refuse.
bool VxDbImpModelerGeometry::drawCutBy(const VxDbSection& section, VxGiWorldDraw* draw, int gripSize)
{
  VxDbDatabase* const drawing = section.database();
  const VxDbObjectPointer<Settings> settings(section.getSettings());
  if (!settings)
    return false;

  // Within a block the body has the block's coordinates.
  SectionShape shape = *section.imp();
  shape.transformShape(draw->geometry().modelToWorld().inverse());
  const SectionCutting cutting(shape);
  const VxDbKelBodyLockGuard lock(*this);
  // The part in front is asked for only when it is to be shown. Otherwise `front` stays empty and
  // its block below is skipped.
  const bool showsFront = settings->visibility(live, Settings::kForegroundLines);
  KelOwner<BODY> back, front;
  const ErrorStatus status = cutting.cutBodyWithSectionLine(lock.body(), back, showsFront ? &front : nullptr);
  // NoInterference is no failure: the section misses the body. There are no cut faces then, and
  // only the pieces that the cut returned are drawn.
  if (status && status != Velt::NoInterference)
    return false;
  std::vector<KelOwner<BODY>> faces;
  if (!status)
    cutting.cutBodyWithSectionSheets(lock.body(), faces);

  // Goes unchanged to the part behind the section. The colour is replaced only afterwards, for the
  // part in front.
  BodyLook look = drawnLook();
  look.gripSize = gripSize;
  if (back)
    ShownBody(std::move(back)).worldDraw(*draw, look, drawing);
  if (front)
  {
    LookOf inFront(*draw, *settings.object(), Settings::kForegroundLines, drawing);
    inFront.useStyle(drawing, liveForegroundStyle);
    look.color = settings->color(live, Settings::kForegroundLines).entityColor();
    ShownBody(std::move(front)).worldDraw(*draw, look, drawing);
  }
  for (KelOwner<BODY>& face : faces)
  {
    {
      // This scope must end before the fill begins, so that the boundary's colour and weight are
      // put back and do not pass for the former look that `fill` saves.
      const LookOf boundary(*draw, *settings.object(), Settings::kIntersectionBoundary, drawing);
      VxModeler::Draw::worldDrawBodyEdges(face.get(), draw);
    }
    if (!settings->visibility(live, Settings::kIntersectionFill))
      continue;
    LookOf fill(*draw, *settings.object(), Settings::kIntersectionFill, drawing);
    fill.useStyle(drawing, liveFillStyle);
    // Gives the face away, so its outline has to be drawn before this.
    drawFill(*draw, std::move(face), *settings.object());
  }
  m_drawnAsLiveSection = true;
  return true;
}
