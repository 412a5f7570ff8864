// Draws bodies as the live section of the drawing cuts them. The part behind the section is drawn as usual, the part in
// front of it according to the section's settings or not at all. The cut faces are drawn with their outlines and
// hatches.

#include "body/liveCuts.h"

#include "body/dbImpModelerGeometry.h"
#include "bodyKinds.h"
#include "dbDatabase.h"
#include "dbImpSection.h"
#include "dbOpen.h"
#include "dbSectionSettings.h"
#include "dbSymbolTables.h"
#include "giDraw.h"
#include "kelBase.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "liveSection.h"
#include "sectionCutting.h"
#include "sectionFill.h"
#include "sectionStyles.h"

#include <atomic>
#include <mutex>
#include <tuple>
#include <unordered_map>

using Velt::ErrorStatus;

namespace {

using Settings = VxDbSectionSettings;
constexpr auto kLive = Settings::kLiveSection;

// Sets colour and lines for one kind of geometry as the settings say, until this object is destroyed.
class LookOf
{
public:
  LookOf(VxGiWorldDraw& draw, const Settings& settings, Settings::Geometry geometry, VxDbDatabase* drawing)
    : m_traits(draw.subEntityTraits()), m_color(m_traits.trueColor()), m_linetype(m_traits.linetypeId()),
      m_linetypeScale(m_traits.linetypeScale()), m_weight(m_traits.lineWeight())
  {
    m_traits.setTrueColor(settings.color(kLive, geometry).entityColor());
    m_traits.setLineWeight(settings.lineWeight(kLive, geometry));
    m_traits.setLinetypeScale(settings.linetypeScale(kLive, geometry));
    VxDbObjectId linetype;
    if (const VxDbObjectPointer<VxDbSymbolTable> linetypes(drawing->linetypeTableId());
        linetypes && !linetypes->getAt(settings.linetype(kLive, geometry), linetype))
      m_traits.setLinetype(linetype);
  }
  ~LookOf()
  {
    m_traits.setVisualStyle(VxDbObjectId());
    m_traits.setTrueColor(m_color);
    m_traits.setLinetype(m_linetype);
    m_traits.setLinetypeScale(m_linetypeScale);
    m_traits.setLineWeight(m_weight);
  }
  LookOf(const LookOf&) = delete;
  LookOf& operator=(const LookOf&) = delete;

  // The styles were created when the section became the live one.
  void useStyle(VxDbDatabase* drawing, const wchar_t* name)
  {
    m_traits.setVisualStyle(findSectionVisualStyle(drawing, name));
  }

private:
  VxGiSubEntityTraits& m_traits;
  const VxCmEntityColor m_color;
  const VxDbObjectId m_linetype;
  const double m_linetypeScale;
  const VxDb::LineWeight m_weight;
};

// The settings on which a hatch depends.
struct HatchLook
{
  explicit HatchLook(const Settings& settings)
    : isVisible(settings.hatchVisibility(kLive, kFill)), angle(settings.hatchAngle(kLive, kFill)),
      scale(settings.hatchScale(kLive, kFill)), spacing(settings.hatchSpacing(kLive, kFill))
  {
    const wchar_t* name = nullptr;
    settings.getHatchPattern(kLive, kFill, type, name);
    pattern = name;
  }
  bool operator==(const HatchLook& other) const
  {
    const auto values = [](const HatchLook& one) {
      return std::tie(one.isVisible, one.angle, one.scale, one.spacing, one.type, one.pattern);
    };
    return values(*this) == values(other);
  }

  static constexpr auto kFill = Settings::kIntersectionFill;
  bool isVisible;
  double angle, scale, spacing;
  VxDbHatch::HatchPatternType type = {};
  VxString pattern;
};

class CutFace
{
public:
  explicit CutFace(KelOwner<BODY> sheet) : m_sheet(std::move(sheet)) {}

  const BODY* sheet() const { return m_sheet.get(); }
  // isSeenFromBehind: the section's viewing direction is opposite to its normal. The face is then reversed, so that the
  // hatch has the angle that was set.
  void drawFill(VxGiWorldDraw& draw, const Settings& settings, bool isSeenFromBehind)
  {
    const HatchLook look(settings);
    if (!m_look || !(*m_look == look))
    {
      m_hatches.clear();
      m_look.reset();
      if (hatch(settings, draw.geometry().modelToWorld(), isSeenFromBehind))
        m_look = look;
    }
    for (const std::unique_ptr<VxDbEntity>& hatch : m_hatches)
      hatch->worldDraw(&draw);   // with the colour and lines set by the caller, not its own
  }

private:
  // Makes the hatch in the coordinates of the drawing, so that spacing and angle are right within a block, too. Faces
  // cannot be transformed into a stretched block; there the hatch is made in the block's coordinates.
  bool hatch(const Settings& settings, const VxGeMatrix3d& modelToWorld, bool isSeenFromBehind)
  {
    const VxGeMatrix3d place = modelToWorld.isUniScaledOrtho() ? modelToWorld : VxGeMatrix3d::kIdentity;
    const bool isTurned = isSeenFromBehind != (place.det() < 0);
    const std::unique_ptr<VxDbEntity> region = newEntity(BodyKind::Region);
    auto* const imp = region ? static_cast<VxDbImpModelerGeometry*>(region->imp()) : nullptr;
    KelOwner<BODY> face = copyOf<BODY>(m_sheet.get());
    if (!imp || !face || !VxModeler::Base::transformBody(face.get(), place) ||
        (isTurned && !VxModeler::Geom::reverseBodyFaceNormal(face.get())) || imp->setKELBody(face.get()))
      return false;
    face.release();
    VxArray<VxDbEntity*> hatches;
    const ErrorStatus status = createSectionFillHatch(region.get(), &settings, nullptr, true, hatches);
    for (VxDbEntity* const hatch : hatches)
      m_hatches.emplace_back(hatch)->transformBy(place.inverse());
    return !status;
  }

  KelOwner<BODY> m_sheet;
  std::optional<HatchLook> m_look;   // settings with which m_hatches were made
  std::vector<std::unique_ptr<VxDbEntity>> m_hatches;
};

struct LiveCut
{
  SectionCutting cutting;
  const BODY* body;
  bool isSolid;   // the cut of any other body consists of lines
  bool hasFront;
  ErrorStatus status = Velt::Ok;
  ShownBody back, front;
  std::vector<CutFace> faces;

  LiveCut(const SectionCutting& cutting, const BODY* body, bool withFront)
    : cutting(cutting), body(body), isSolid(VxModeler::Topo::VxKelBody(body).isClosedSolid()), hasFront(withFront)
  {
    KelOwner<BODY> behind, before;
    status = cutting.cutBodyWithSectionLine(body, behind, withFront ? &before : nullptr);
    back.set(std::move(behind));
    front.set(std::move(before));
    std::vector<KelOwner<BODY>> sheets;
    if (!status && !cutting.takeSectionSheets(back.body(), sheets))
      cutting.cutBodyWithSectionSheets(body, sheets, isSolid);
    for (KelOwner<BODY>& sheet : sheets)
      faces.emplace_back(std::move(sheet));
  }
  bool isUsable() const { return !status || status == Velt::NoInterference; }
};

using Cut = std::shared_ptr<LiveCut>;

struct LiveCuts
{
  std::mutex mutex;
  std::unordered_map<const VxDbImpModelerGeometry*, Cut> all;
  std::atomic<size_t> count = 0;   // size of `all`, to be read without the lock
};

LiveCuts& liveCuts()
{
  static LiveCuts& cuts = *new LiveCuts;   // never deleted, because entities may be deleted after all static objects
  return cuts;
}

void keepLiveCut(const VxDbImpModelerGeometry& entity, Cut cut)
{
  LiveCuts& cuts = liveCuts();
  const std::lock_guard lock(cuts.mutex);
  cuts.all[&entity].swap(cut);
  cuts.count = cuts.all.size();
}

Cut liveCutOf(const VxDbImpModelerGeometry& entity)
{
  LiveCuts& cuts = liveCuts();
  const std::lock_guard lock(cuts.mutex);
  const auto found = cuts.all.find(&entity);
  return found == cuts.all.end() ? nullptr : found->second;
}

// Returns the stored cut if it is still valid, otherwise a new one. A failed cut is not stored, so it is tried again.
Cut cutNow(const VxDbImpModelerGeometry& entity, const BODY* body, const SectionCutting& cutting, bool withFront)
{
  Cut cut = liveCutOf(entity);
  if (cut && cut->body == body && cut->hasFront == withFront && cut->cutting.cutsLike(cutting))
    return cut;
  cut = std::make_shared<LiveCut>(cutting, body, withFront);
  cut->isUsable() ? keepLiveCut(entity, cut) : forgetLiveCut(entity);
  return cut;
}

}   // namespace

void forgetLiveCut(const VxDbImpModelerGeometry& entity)
{
  LiveCuts& cuts = liveCuts();
  if (cuts.count == 0)
    return;
  Cut forgotten;   // freed without the lock
  const std::lock_guard lock(cuts.mutex);
  const auto found = cuts.all.find(&entity);
  if (found == cuts.all.end())
    return;
  forgotten.swap(found->second);
  cuts.all.erase(found);
  cuts.count = cuts.all.size();
}

bool isInLiveSection(const VxDbImpModelerGeometry& entity)
{
  return bool(liveSectionOf(entity, entity.originalObjectDatabase()));
}

bool VxDbImpModelerGeometry::drawLiveCut(VxGiWorldDraw* draw, int gripSize)
{
  const VxDbObjectPointer<VxDbSection> section = liveSectionOf(*this, originalObjectDatabase());
  return section && drawCutBy(*section.object(), draw, gripSize);
}

bool VxDbImpModelerGeometry::drawCutBy(const VxDbSection& section, VxGiWorldDraw* draw, int gripSize)
{
  VxDbDatabase* const drawing = section.database();
  const VxDbObjectPointer<Settings> settings(section.getSettings());
  if (!settings)
  {
    forgetLiveCut(*this);
    return false;
  }

  // Within a block the body has the block's coordinates.
  SectionShape shape = *section.imp();
  shape.transformShape(draw->geometry().modelToWorld().inverse());
  const VxDbKelBodyLockGuard lock(*this);
  const Cut cut =
    cutNow(*this, lock.body(), SectionCutting(shape), settings->visibility(kLive, Settings::kForegroundLines));
  if (!cut->isUsable())
    return false;

  BodyLook look = drawnLook();
  look.gripSize = gripSize;
  if (cut->back)
    cut->back.worldDraw(*draw, look, drawing);
  if (cut->front)
  {
    LookOf inFront(*draw, *settings.object(), Settings::kForegroundLines, drawing);
    inFront.useStyle(drawing, kLiveForegroundStyle);
    look.color = settings->color(kLive, Settings::kForegroundLines).entityColor();
    cut->front.worldDraw(*draw, look, drawing);
  }
  for (CutFace& face : cut->faces)
  {
    {
      const LookOf boundary(*draw, *settings.object(), Settings::kIntersectionBoundary, drawing);
      VxModeler::Draw::worldDrawBodyEdges(face.sheet(), draw);
    }
    if (!cut->isSolid || !settings->visibility(kLive, Settings::kIntersectionFill))
      continue;
    LookOf fill(*draw, *settings.object(), Settings::kIntersectionFill, drawing);
    fill.useStyle(drawing, kLiveFillStyle);
    face.drawFill(*draw, *settings.object(), !section.imp()->isViewDirectionNormal());
  }
  m_drawnAsLiveSection = true;
  return true;
}
