/*
 * Cuts bodies with a section and collects the resulting entities by kind. The VxDbSection methods
 * at the end check their input, add the bodies to one SectionGeometry, and then let it hand out
 * the results. Cut faces and tangency edges become entities as soon as a body is added. The pieces
 * behind and in front do so only in a 3D section; in a 2D section they wait until all bodies are
 * there, because they are projected together. The appearance is applied last, and each entity
 * carries the index of the body it came from.
 */
#include "sectionGeometry.h"

#include "body/dbImpModelerGeometry.h"
#include "body/entityFromKernel.h"
#include "bodyKinds.h"
#include "dbBlockReference.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbImpSection.h"
#include "dbSymbolTables.h"
#include "hostHelpers.h"
#include "kelBase.h"
#include "kelDraw.h"
#include "kelMeasure.h"
#include "kelTopo.h"
#include "sectionFill.h"
#include "sectionableKinds.h"

using Velt::ErrorStatus;
using Settings = VxDbSectionSettings;

namespace {

// Indexed by SectionGeometry::Kind, so both must keep the same order.
constexpr Settings::Geometry kGeometries[] = {Settings::kIntersectionBoundary, Settings::kIntersectionFill,
                                              Settings::kBackgroundLines, Settings::kForegroundLines,
                                              Settings::kCurveTangencyLines};

VxGePlane planeOf(const VxDbSection& section)
{
  VxGePoint3d origin;
  section.getVertex(0, origin);
  return VxGePlane(origin, section.normal());
}

VxDbSectionSettings* settingsOf(const VxDbSection& section)
{
  VxDbSectionSettings* settings = nullptr;
  section.getSettings(settings, VxDb::kForRead);
  return settings;
}

// The entity takes over the body only if setKELBody succeeds. Otherwise `body` still owns it and
// deletes it on return, and the result is null.
std::unique_ptr<VxDbEntity> entityWith(const VxRxClass* kind, KelOwner<BODY> body)
{
  std::unique_ptr<VxDbEntity> entity(VxDbEntity::cast(kind->create()));
  if (!entity || static_cast<VxDbImpModelerGeometry*>(entity->imp())->setKELBody(body.get()))
    return nullptr;
  body.release();
  return entity;
}

}   // namespace

SectionGeometry::SectionGeometry(const VxDbSection& section)
  : m_section(section), m_settings(settingsOf(section)), m_cutting(*section.imp()), m_plane(planeOf(section)),
    m_jogs(section.imp()->jogPlanes())
{
  // Without settings the type stays 3D. Then isWanted grants background lines only, and the code
  // for 2D sections, which uses the settings without a check, is not reached.
  if (m_settings)
    m_type = m_settings->currentSectionType();
}

// A 3D section always includes the part behind it.
bool SectionGeometry::isWanted(Settings::Geometry geometry) const
{
  if (geometry == Settings::kBackgroundLines && m_type != Settings::k2dSection)
    return true;
  return m_settings && m_settings->visibility(m_type, geometry);
}

bool SectionGeometry::wantsHidden(Settings::Geometry geometry) const
{
  return m_type == Settings::k2dSection && m_settings->hiddenLine(m_type, geometry);
}

// Takes ownership of the entity. Null is ignored, so callers can pass on the result of a failed
// creation.
void SectionGeometry::keep(Kind kind, VxDbEntity* entity, unsigned int source)
{
  if (entity)
    m_made[kind].push_back({std::unique_ptr<VxDbEntity>(entity), source});
}

// --- one body

void SectionGeometry::add(const BODY* body, const VxRxClass* kind, const VxGeMatrix3d& placement)
{
  // The index starts at the largest unsigned value, so the first body gets 0. It is counted before
  // the checks, so that a body that is skipped still uses up its index and the later ones match
  // the order of the caller.
  ++m_source;
  if (bodyKindOfClass(kind) == BodyKind::None)
    return;
  const bool isOfSolid = bodyKindOfClass(kind) == BodyKind::Solid;
  const bool isFlat = m_type == Settings::k2dSection;
  const KelOwner<BODY> placed = copyOf<BODY>(body);
  if (!placed || !VxModeler::Base::transformBody(placed.get(), placement))
    return;

  std::vector<KelOwner<BODY>> faces;
  // Missing the section or lying wholly behind it is a normal outcome. Any other error clears
  // m_isWhole for good, which handOut reports as Degenerate, while the remaining bodies are still
  // processed.
  const auto isCut = [](ErrorStatus status) {
    return !status || status == Velt::NoInterference || status == Velt::WhollyBehind;
  };
  m_isWhole &= isCut(m_cutting.cutBodyWithSectionSheets(placed.get(), faces, isOfSolid, isFlat));
  for (KelOwner<BODY>& face : faces)
    addCutFace(std::move(face), isOfSolid);

  const bool wantsFront = isWanted(Settings::kForegroundLines) || wantsHidden(Settings::kForegroundLines);
  KelOwner<BODY> back, front;
  const ErrorStatus status = m_cutting.cutBodyWithSectionLine(placed.get(), back, wantsFront ? &front : nullptr);
  m_isWhole &= isCut(status);
  // Nothing is cut off from a body that lies wholly behind, so a copy of all of it serves as the
  // back piece.
  if (status == Velt::WhollyBehind)
    back = copyOf<BODY>(placed.get());
  // Must come before addPiece, which takes the back piece away.
  if (back && isFlat && isWanted(Settings::kCurveTangencyLines))
    addTangentialEdges(back.get());
  // A body that is entirely in front of the section generates nothing.
  if (back && (isWanted(Settings::kBackgroundLines) || wantsHidden(Settings::kBackgroundLines)))
    addPiece(Background, std::move(back), kind);
  if (front && status != Velt::NoInterference)
    addPiece(Foreground, std::move(front), kind);
}

void SectionGeometry::addCutFace(KelOwner<BODY> face, bool isOfSolid)
{
  // The outline is read first, because the face is moved into a region further down. Faces cut
  // from anything but a solid get an outline and no fill.
  addOutline(face.get());
  if (!isOfSolid || !isWanted(Settings::kIntersectionFill))
    return;
  VxGePoint3d origin;
  VxGeVector3d normal;
  if (!VxModeler::Geom::getRegionOriginAndNormal(face.get(), origin, normal))
    return;
  const bool isFlat = m_type == Settings::k2dSection;
  if (isFlat && normal.isPerpendicularTo(m_plane.normal()))
    return;   // the face would appear as a line
  // All faces get a normal on the side of the section's normal, so that their hatches have the same angle. Faces perpendicular to
  // the section are reversed, too.
  constexpr double kSquare = 1e-6;
  // The limit is slightly above zero, so that rounding does not decide about perpendicular faces:
  // products of -1, 0 and 1e-9 all lead to a reversal, while 0.5 does not.
  if (normal.dotProduct(m_plane.normal()) < kSquare)
    VxModeler::Geom::reverseBodyFaceNormal(face.get());
  const std::unique_ptr<VxDbEntity> region = entityWith(classOf(BodyKind::Region), std::move(face));
  Entities hatches;
  // In a 2D section the hatch lies on the section plane, in a 3D section on the plane of the face
  // itself. The status is not needed: if the region is null or cannot be hatched, the array stays
  // empty and the face keeps just its outline.
  createSectionFillHatch(region.get(), m_settings.get(), isFlat ? &m_plane : nullptr, false, hatches);
  for (VxDbEntity* const hatch : hatches)
    keep(Fill, hatch, m_source);
}

// A 3D section keeps the edges where they are. A 2D section keeps their projections, which are new
// entities, so the original is deleted with `line`. Edges that are no curves or cannot be
// projected are dropped.
void SectionGeometry::addOutline(const BODY* face)
{
  const bool isFlat = m_type == Settings::k2dSection;
  const bool showsDivisions = !isFlat || m_settings->divisionLines(m_type, Settings::kIntersectionBoundary);
  for (const auto& edge : VxModeler::Topo::VxKelBody(const_cast<BODY*>(face)).getEdges())
  {
    std::unique_ptr<VxDbEntity> line = entityOf(edge.entity());
    if (!line || (!showsDivisions && liesOnJog(*line)))
      continue;
    VxDbCurve* const curve = VxDbCurve::cast(line.get());
    VxDbCurve* projected = nullptr;
    if (!isFlat)
      keep(Boundary, line.release(), m_source);
    else if (curve && !curve->getOrthoProjectedCurve(m_plane, projected))
      keep(Boundary, projected, m_source);
  }
}

// In a 3D section the piece becomes an entity of the same class as the body it was cut from. In a
// 2D section it is queued with its source index, and flatten turns it into curves later.
void SectionGeometry::addPiece(Kind kind, KelOwner<BODY> piece, const VxRxClass* bodyKind)
{
  if (m_type == Settings::k2dSection)
    m_pieces[kind].push_back({std::move(piece), m_source});
  else
    keep(kind, entityWith(bodyKind, std::move(piece)).release(), m_source);
}

// Passes a single body per call, so that every edge found can be credited to the body that is
// being added.
void SectionGeometry::addTangentialEdges(BODY* behind)
{
  VxArray<BODY*> bodies;
  bodies.append(behind);
  Entities edges;
  VxModeler::VxApp::tangentialEdgesAHL(ownOrWorkingDatabase(m_section.imp()), bodies, m_section.normal(), false, true,
                                       m_plane, edges);
  for (VxDbEntity* const edge : edges)
    keep(Tangency, edge, m_source);
}

// --- projection of all bodies together onto the section plane

// True if a curve lies in the plane of a jog: it comes from the section line, and is no edge of the model.
bool SectionGeometry::liesOnJog(const VxDbEntity& entity) const
{
  constexpr int kSamples = 7;
  constexpr double kTolerance = 1e-6;
  VxGeCurve3d* made = nullptr;
  if (entity.impEntity()->getGelibCurve(made))
    return false;
  const std::unique_ptr<VxGeCurve3d> curve(made);
  VxGePoint3dArray points;
  // All seven samples must be near the same jog plane. A curve that merely crosses a jog has
  // samples away from it, and is no division line. Neither is an entity without a geometric curve.
  curve->getSamplePoints(kSamples, points);
  for (const VxGePlane& jog : m_jogs)
    if (std::all_of(points.begin(), points.end(),
                    [&](const VxGePoint3d& point) { return std::fabs(jog.signedDistanceTo(point)) <= kTolerance; }))
      return true;
  return false;
}

// Projects the queued pieces of one kind in a single call, so that they can hide each other. Only
// 2D sections queue pieces, so past the first check the settings are known to exist.
void SectionGeometry::flatten(Kind kind)
{
  if (m_pieces[kind].empty())
    return;
  VxArray<const BODY*> bodies;
  VxArray<int> counts;
  VxArray<VxGeMatrix3d> transforms;
  for (const Piece& piece : m_pieces[kind])
  {
    // Every piece is passed once and without a transform, because add() has already placed it. The
    // indices that come back in `sources` are therefore positions in m_pieces.
    bodies.append(piece.body.get());
    counts.append(1);
    transforms.append(VxGeMatrix3d::kIdentity);
  }
  Entities visible, hidden;
  std::map<VxDbEntity*, int> sources;
  m_isWhole &= VxModeler::VxApp::flattenAHL(ownOrWorkingDatabase(m_section.imp()), bodies, counts, transforms,
                                            -m_section.viewingDirection(), false, true, m_plane, true, true, visible,
                                            true, hidden, &sources) == Velt::Ok;
  const bool showsDivisions = m_settings->divisionLines(m_type, Settings::kIntersectionBoundary);
  const auto take = [&](const Entities& curves, bool isWantedAtAll, bool mayBeDivision) {
    for (VxDbEntity* const curve : curves)
    {
      // Owns each curve from here on, so that those not passed to keep are deleted.
      std::unique_ptr<VxDbEntity> owner(curve);
      const auto source = sources.find(curve);
      // The position in the queue is translated to the index of the added body. If body 1 of three
      // left no piece behind the section, position 1 of the background queue belongs to body 2.
      if (isWantedAtAll && (showsDivisions || !mayBeDivision || !liesOnJog(*curve)))
        keep(kind, owner.release(), source == sources.end() ? 0 : m_pieces[kind][size_t(source->second)].source);
    }
  };
  // With division lines switched off, the jog test applies to visible background curves and hidden
  // foreground curves; the other two groups are kept without it.
  take(visible, isWanted(kGeometries[kind]), kind == Background);
  take(hidden, wantsHidden(kGeometries[kind]), kind == Foreground);
  m_pieces[kind].clear();
}

// --- results

void SectionGeometry::applySettings(Kind kind)
{
  // Without settings, or for a live section, the entities keep the properties they were made with.
  if (!m_settings || m_type == Settings::kLiveSection)
    return;
  const Settings::Geometry geometry = kGeometries[kind];
  const bool isForFile = m_settings->generationOptions(m_type) & Settings::kDestinationFile;
  const VxDbDatabase* const drawing = ownOrWorkingDatabase(m_section.imp());
  // The id stays null if the table cannot be opened. The loop below then leaves the layer or
  // linetype of the entity alone. The same holds if the results go to a file, as the ids would
  // belong to the tables of this drawing.
  const auto find = [&](const VxDbObjectId& tableId, const wchar_t* name) {
    VxDbObjectId id;
    if (const VxDbObjectPointer<VxDbSymbolTable> table(tableId); table)
      table->getAt(name, id);
    return id;
  };
  VxDbObjectId layer, linetype;
  if (drawing && !isForFile)
  {
    layer = find(drawing->layerTableId(), m_settings->layer(m_type, geometry));
    linetype = find(drawing->linetypeTableId(), m_settings->linetype(m_type, geometry));
  }
  for (const Made& made : m_made[kind])
  {
    made.entity->setColor(m_settings->color(m_type, geometry));
    made.entity->setLineWeight(m_settings->lineWeight(m_type, geometry));
    if (!layer.isNull())
      made.entity->setLayer(layer);
    if (!linetype.isNull())
      made.entity->setLinetype(linetype);
    made.entity->setLinetypeScale(m_settings->linetypeScale(m_type, geometry));
    made.entity->setPlotStyleName(m_settings->plotStyleName(m_type, geometry));
  }
}

ErrorStatus SectionGeometry::handOut(Entities* const (&arrays)[5], Sources* sources)
{
  for (int kind = 0; kind < KindCount; ++kind)
  {
    // The order matters: flatten adds the projected curves to m_made, and they need their
    // appearance before they are released to the caller.
    flatten(Kind(kind));
    applySettings(Kind(kind));
    for (Made& made : m_made[kind])
    {
      // Recorded before the release, after which made.entity is null.
      if (sources)
        (*sources)[made.entity.get()] = made.source;
      arrays[kind]->append(made.entity.release());
    }
    m_made[kind].clear();
  }
  return m_isWhole ? Velt::Ok : Velt::Degenerate;
}

// --- what the section offers

ErrorStatus VxDbSection::generateSectionGeometry(VxDbEntity* entity, Entities& intersectionBoundary,
                                                 Entities& intersectionFill, Entities& backgroundLines,
                                                 Entities& foregroundLines, Entities& curveTangencyLines) const
{
  if (!entity || entity->isA() == VxDbBlockReference::desc() || !SectionableKinds().has(entity->isA()))
    return Velt::InvalidInput;
  Entities one;
  one.append(entity);
  return generateSectionGeometry(one, intersectionBoundary, intersectionFill, backgroundLines, foregroundLines,
                                 curveTangencyLines);
}

// Ignores meshes, because they have no body.
ErrorStatus VxDbSection::generateSectionGeometry(const Entities& entities, Entities& intersectionBoundary,
                                                 Entities& intersectionFill, Entities& backgroundLines,
                                                 Entities& foregroundLines, Entities& curveTangencyLines) const
{
  if (entities.isEmpty())
    return Velt::InvalidInput;
  SectionGeometry geometry(*this);
  // The check of the kind justifies the cast to the modeler implementation. The lock lasts until
  // add returns, which covers the copying of the body. Entities without a body are passed over
  // silently.
  for (const VxDbEntity* const entity : entities)
    if (bodyKindOf(entity) != BodyKind::None)
      if (const VxDbKelBodyLockGuard lock(*static_cast<VxDbImpModelerGeometry*>(entity->imp())); lock.body())
        geometry.add(lock.body(), entity->isA());
  return geometry.handOut(
    {&intersectionBoundary, &intersectionFill, &backgroundLines, &foregroundLines, &curveTangencyLines}, nullptr);
}

// placements[i] says how many consecutive transforms belong to body i. Placements of 2 and 1 put
// body 0 at transforms 0 and 1, and body 1 at transform 2. Every placement counts as an added
// body, so the sources run from 0 to 2.
ErrorStatus VxDbSection::generateSectionGeometry(const VxArray<void*>& bodies, const VxArray<int>& placements,
                                                 const VxArray<VxGeMatrix3d>& transforms,
                                                 const VxArray<VxRxClass*>& classes, Entities& intersectionBoundary,
                                                 Entities& intersectionFill, Entities& backgroundLines,
                                                 Entities& foregroundLines, Entities& curveTangencyLines,
                                                 std::map<VxDbEntity*, unsigned int>* sources) const
{
  const int count = bodies.length();
  // Summed in 64 bits, because the sum of many counts may exceed an int and then pass the
  // comparison with the number of transforms.
  Int64 total = 0;
  bool isWhole = count > 0 && placements.length() == count && classes.length() >= count;
  for (const int number : placements)
  {
    total += number;
    isWhole = isWhole && number >= 0;
  }
  if (!isWhole || transforms.length() < total)
    return Velt::InvalidInput;
  // Classes come one per placement or one per body, which only the lengths tell apart. With 2
  // bodies and 3 transforms, 3 classes are read per placement, and 2 per body.
  const bool isClassPerPlacement = classes.length() == transforms.length();
  SectionGeometry geometry(*this);
  int placement = 0;
  for (int i = 0; i < count; ++i)
    for (const int end = placement + placements[i]; placement < end; ++placement)
      geometry.add(static_cast<const BODY*>(bodies[i]), classes[isClassPerPlacement ? placement : i],
                   transforms[placement]);
  return geometry.handOut(
    {&intersectionBoundary, &intersectionFill, &backgroundLines, &foregroundLines, &curveTangencyLines}, sources);
}
