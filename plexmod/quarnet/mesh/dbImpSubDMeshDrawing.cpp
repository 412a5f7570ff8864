// Draws a mesh. Everything drawn is marked with the key of the face, edge or vertex that it belongs to.

#include "body/dbImpModelerGeometry.h"
#include "body/shownBody.h"
#include "dbImpSubDMesh.h"
#include "giDraw.h"
#include "hostHelpers.h"
#include "meshPreferences.h"
#include "section/dbSection.h"
#include "section/liveSection.h"

// Draws the mesh in a form that depends on the kind of view, which is why setAttributes adds
// kRegenTypeDependent. worldDraw first tries a live section, which replaces all other drawing;
// otherwise wireframe views get edges and pickable vertices, and hidden-line or shaded views get
// faces. Faces go to m_drawables during a drag of a large mesh, else to a shell with the user's
// vertex arrays, else to a Shell passed to drawShell. Edges and faces are taken from the smooth
// mesh but marked with the keys of the plain mesh, so that m_records can be searched by marker.
UInt32 VxDbImpSubDMesh::setAttributes(VxGiDrawableTraits* traits)
{
  return VxDbImpEntity::setAttributes(traits) | VxGiDrawable::kRegenTypeDependent;
}

bool VxDbImpSubDMesh::worldDraw(VxGiWorldDraw* draw)
{
  // Set anew at each drawing, because picking depends on what was drawn last.
  m_drawnAsLiveSection = hasShape() && drawLiveSection(*draw);
  if (!hasShape() || m_drawnAsLiveSection)
    return true;
  switch (draw->regenType())
  {
  case VxGi::kWireframe:
    drawEdges(*draw);
    drawVertices(*draw);
    break;
  case VxGi::kHiddenLines:
  case VxGi::kShaded: drawFaces(*draw); break;
  case VxGi::kEdgesOnly:
  case VxGi::kEdgesForAllViews: drawEdges(*draw); break;
  }
  return true;
}

// Draws a mesh that a section cuts. Sections cut bodies, so the mesh is converted first; a mesh that cannot be
// converted is not drawn at all.
bool VxDbImpSubDMesh::drawLiveSection(VxGiWorldDraw& draw)
{
  // During a drag the mesh is drawn without the section, which avoids a conversion at each step.
  // An entity without an object id is drawn plainly too.
  if (draw.isDragging() || objectId().isNull())
    return false;
  const VxDbObjectPointer<VxDbSection> section = liveSectionOf(*this, database());
  if (!section)
    return false;
  const int threshold = MeshPreferences::smoothConversionThreshold();
  Conversion wanted;
  // With a threshold of 2, level 3 is converted smoothly and level 2 with flat faces. At zero or
  // below, every level is converted smoothly.
  wanted.smooth = threshold <= 0 || m_level > threshold;
  wanted.optimise = true;
  wanted.toSolid = m_mesh->closed;
  const bool interruptible = m_mesh->interruptible;
  // Keeps smoothBody from asking for a user break, so that a redraw cannot be cancelled halfway.
  // The old value must be put back after both attempts below.
  m_mesh->interruptible = false;
  VxDbEntity* body = nullptr;
  // A closed mesh that cannot become a solid is tried once more as a surface. convert sets `body`
  // to null first, so after a second failure it is still null.
  if (convert(wanted, body) && wanted.toSolid)
  {
    wanted.toSolid = false;
    convert(wanted, body);
  }
  m_mesh->interruptible = interruptible;
  auto* const imp = VxDbImpModelerGeometry::getImpModelerGeometry(body);
  // If the cut cannot be drawn, the whole body is drawn instead.
  if (imp && !imp->drawCutBy(*section.object(), &draw, currentGripSize()))
    body->worldDraw(&draw);
  return true;
}

namespace {

// Returns the property of each smooth face: that of its plain face, or the entity's. Empty if no face has such a
// property of its own.
template<class Value, class Own>
VxArray<Value> valuesOfFaces(const VxDbSubDMeshSubentRecords& records, const VxArray<Int64>& markers,
                             const Value& ofEntity, Own own)
{
  VxArray<Value> values;
  // Records of edges and vertices do not count. Without a face that has this property, the array
  // stays empty and the shell uses the entity's own value, which saves building one entry for each
  // smooth face.
  const bool someHave = std::any_of(records.begin(), records.end(), [&](const auto& record) {
    return MeshKey::typeOf(record.first) == kSdFace && own(record.second);
  });
  if (!someHave)
    return values;
  // Gives one value for each marker, in the same order. Smooth faces from the same plain face have
  // the same marker and so the same value.
  for (const Int64 marker : markers)
  {
    const auto record = records.find(marker);
    const auto* const value = record == records.end() ? nullptr : own(record->second);
    values.append(value ? Value(*value) : ofEntity);
  }
  return values;
}

// The pointer leads into the record itself and is valid only while the record exists and is
// unchanged.
template<class T>
const T* inside(const std::optional<T>& value)
{
  return value ? &*value : nullptr;
}

}   // namespace

// Draws a large mesh in ranges of faces while it is dragged, otherwise as one shell.
void VxDbImpSubDMesh::drawFaces(VxGiWorldDraw& draw)
{
  // The manager is made at the first drawing after the drag has begun, as m_dragStart exists only
  // then, and later drawings use it again.
  if (!m_drawables && m_dragStart && VxDbSubentDrawableManager::isWorthwhile(*m_smoothMesh))
    m_drawables = std::make_unique<VxDbSubentDrawableManager>(*static_cast<const VxDbSubDMesh*>(self()), *m_smoothMesh,
                                                              m_mesh->faceCount());
  if (m_drawables)
    return m_drawables->draw(draw);
  setDrawFlags(draw);
  if (drawWithVertexArrays(draw))
    return;
  Shell shell;
  shell.points = m_smoothMesh->vertices();
  shell.faceList = m_smoothMesh->faceList();
  shell.vertexNormals = m_smoothMesh->normals();
  // There is one normal for each face of the plain mesh. They fit the shell's faces only at level
  // 0, and drawShell uses them only there.
  shell.faceNormals = m_mesh->normals();
  for (int i = 0; i < m_smoothMesh->faceCount(); ++i)
  {
    int face = 0;
    m_smoothMesh->level0FaceOf(i, face);
    // Marks each smooth face with the plain face it comes from, so that a pick on any part of it
    // finds the face that users edit.
    shell.markers.append(MeshKey::of(kSdFace, face));
  }
  drawShell(draw, shell);
}

void VxDbImpSubDMesh::drawFaceRange(VxGiWorldDraw& draw, const VxDbSubDMeshFacesDrawable& range) const
{
  Shell shell;
  shell.faceList = range.faceList();
  shell.markers = range.markers();
  // The points come in the order of range.vertices(), and the range's face list refers to
  // positions in that order. The normals below must follow the same order.
  if (m_smoothMesh->positionsOf(range.vertices(), shell.points) || shell.points.isEmpty())
    return;
  for (const int vertex : range.vertices())
    shell.vertexNormals.append(m_smoothMesh->normals()[vertex]);
  // Unlike the vertices, these indices count faces of the plain mesh.
  for (int face = range.firstFace(); face < range.firstFace() + range.faceCount(); ++face)
    shell.faceNormals.append(m_mesh->normals()[face]);
  setDrawFlags(draw);
  // The shell is the fallback for hosts without render buffers and for faces that a buffer cannot
  // take.
  if (!drawAsBuffer(draw, shell))
    drawShell(draw, shell);
}

void VxDbImpSubDMesh::setDrawFlags(VxGiWorldDraw& draw) const
{
  // Only a closed mesh with positive orientation can do without its back faces. During a drag both
  // sides are drawn in any case.
  const bool isSolid = !draw.isDragging() && m_mesh->closed && m_mesh->orientation > 0.0;
  draw.subEntityTraits().setDrawFlags(
    VxGiSubEntityTraits::kDrawAlways |
    (isSolid ? VxGiSubEntityTraits::kDrawClosedShell : VxGiSubEntityTraits::kDrawBothSides));
}

bool VxDbImpSubDMesh::isDrawnSmooth() const
{
  const int threshold = MeshPreferences::smoothConversionThreshold();
  // With a threshold of 2, level 3 is drawn smooth and level 2 is not. Level 0 is never drawn
  // smooth, whatever the threshold is.
  return m_level > 0 && (threshold == 0 || threshold < m_level);
}

void VxDbImpSubDMesh::drawShell(VxGiWorldDraw& draw, const Shell& shell) const
{
  VxGiFaceData faces;
  faces.markers = shell.markers;
  using Own = VxDbSubDMeshSubentProperties;
  const VxGiMapper* const mapper = draw.subEntityTraits().mapper();
  // Each of these three arrays is either empty or has one entry for each face. Faces without a
  // value of their own get the entity's, and for the mapper that is the one currently set in the
  // traits, or else the identity.
  faces.trueColors = valuesOfFaces(m_records, faces.markers, color().entityColor(),
                                   [&](const Own& own) { return own.color ? &own.color->entityColor() : nullptr; });
  faces.materials =
    valuesOfFaces(m_records, faces.markers, materialId(), [](const Own& own) { return inside(own.material); });
  faces.mappers = valuesOfFaces(m_records, faces.markers, mapper ? *mapper : VxGiMapper::kIdentity,
                                [](const Own& own) { return inside(own.mapper); });
  // Normals of faces are given at level 0, normals of vertices if the mesh is drawn smooth.
  // isDrawnSmooth is false at level 0, so the two never occur together. In the remaining case, a
  // low level below the threshold, neither is given.
  if (m_level == 0)
    faces.normals = shell.faceNormals;
  VxGiVertexData vertices;
  if (isDrawnSmooth())
    vertices.normals = shell.vertexNormals;
  draw.geometry().shell(shell.points.length(), shell.points.asArrayPtr(), shell.faceList.length(),
                        shell.faceList.asArrayPtr(), nullptr, &faces, &vertices);
}

// Passes the faces to the display hardware directly, as triangles and without colours of faces. False if the host does
// not support it or a face has more than four corners.
bool VxDbImpSubDMesh::drawAsBuffer(VxGiWorldDraw& draw, const Shell& shell) const
{
  auto* const geometry = vxrxCast<VxGiWorldGeometry2>(&draw.geometry());
  if (!geometry || !draw.context() || !draw.context()->supportsRenderBuffers())
    return false;
  std::vector<UInt32> triangles;
  // Each face is its corner count followed by its corners, so a face with four corners moves `at`
  // on by five.
  for (int at = 0; at < shell.faceList.length(); at += shell.faceList[at] + 1)
  {
    const int count = shell.faceList[at];
    const int* const corner = shell.faceList.asArrayPtr() + at + 1;
    if (count != 3 && count != 4)
      return false;
    triangles.insert(triangles.end(), {UInt32(corner[0]), UInt32(corner[1]), UInt32(corner[2])});
    // Corners 0, 1, 2, 3 give the triangles 0, 1, 2 and 2, 3, 0, which run in the same direction.
    if (count == 4)
      triangles.insert(triangles.end(), {UInt32(corner[2]), UInt32(corner[3]), UInt32(corner[0])});
  }
  std::vector<float> values;
  const bool hasNormals = isDrawnSmooth();
  for (int i = 0; i < shell.points.length(); ++i)
  {
    const VxGePoint3d& point = shell.points[i];
    // Each vertex takes six numbers in the buffer, so there must be a normal even if none is
    // wanted. The Z axis fills the place.
    const VxGeVector3d normal = hasNormals ? shell.vertexNormals[i] : VxGeVector3d::kZAxis;
    for (const double value : {point.x, point.y, point.z, normal.x, normal.y, normal.z})
      values.push_back(float(value));
  }
  constexpr int kPrimitive = 3, kWithNormals = 2;
  VxGiRenderBuffer buffer(kPrimitive, kWithNormals, 0);
  buffer.setVertices(values.data(), int(values.size()));
  buffer.setIndices(triangles.data(), int(triangles.size()));
  geometry->draw(buffer);   // returns nothing: a failure to draw is not reported
  return true;
}

// Draws the plain mesh with the normals, texture coordinates and colours that the user has given to its vertices. False
// if there are none that match the number of vertices.
bool VxDbImpSubDMesh::drawWithVertexArrays(VxGiWorldDraw& draw) const
{
  const VxArray<VxGePoint3d>& points = m_mesh->vertices();
  // Stored arrays keep their length when the number of vertices changes. Twelve normals for a mesh
  // that now has sixteen vertices are therefore dropped, while colours of the right length are
  // still used. A dropped array is emptied, so the shell never gets one that is too short.
  const auto fetch = [&](auto& values) {
    if (getVertexArray(values) || values.length() != points.length())
      values.removeAll();
    return !values.isEmpty();
  };
  VxGiVertexData vertices;
  const bool hasNormals = fetch(vertices.normals), hasTextures = fetch(vertices.mappingCoords),
             hasColors = fetch(vertices.trueColors);
  if (!hasNormals && !hasTextures && !hasColors)
    return false;
  const VxArray<int>& faceList = m_mesh->faceList();
  draw.geometry().shell(points.length(), points.asArrayPtr(), faceList.length(), faceList.asArrayPtr(), nullptr,
                        nullptr, &vertices, nullptr, !hasNormals);
  return true;
}

void VxDbImpSubDMesh::drawEdges(VxGiWorldDraw& draw) const
{
  VxGiSubEntityTraits& traits = draw.subEntityTraits();
  const VxCmEntityColor ofEntity = color().entityColor();
  bool isOwnColor = false;
  VxArray<int> chain;
  VxArray<VxGePoint3d> points;
  for (int edge = 0; edge < m_mesh->edges().length(); ++edge)
  {
    // The chain holds the smooth vertices along one edge of the plain mesh, so the edge is drawn
    // as a single polyline. An edge whose chain or positions are not available is passed over.
    if (m_smoothMesh->edgeChain(edge, chain) || m_smoothMesh->positionsOf(chain, points))
      continue;
    const Int64 marker = MeshKey::of(kSdEdge, edge);
    traits.setSelectionMarker(marker);
    const VxDbSubDMeshSubentProperties* const own = findSubentProperties(marker);
    const bool hasColor = own && own->color;
    // The colour is set only when it may differ from the last one. For edges with no colour, red
    // and no colour, it is set to red at the second and back to the entity's at the third.
    if (hasColor || isOwnColor)
      traits.setTrueColor(hasColor ? own->color->entityColor() : ofEntity);
    isOwnColor = hasColor;
    draw.geometry().polyline(points.length(), points.asArrayPtr());
  }
  // If the last edge drawn had its own colour, the traits still hold it, and whatever is drawn
  // next would take it over.
  if (isOwnColor)
    traits.setTrueColor(ofEntity);
}

// Draws the vertices for picking only, not visibly, about as large as a grip.
void VxDbImpSubDMesh::drawVertices(VxGiWorldDraw& draw) const
{
  VxGiSubEntityTraits& traits = draw.subEntityTraits();
  VxArray<Int64> markers;
  for (int vertex = 0; vertex < m_mesh->vertices().length(); ++vertex)
    markers.append(MeshKey::of(kSdVertex, vertex));
  // Must be switched off again below, or later drawing with these traits would also serve for
  // picking only.
  traits.setSelectionGeometry(true);
  if (const int gripSize = currentGripSize())
    if (auto* const drawableTraits = vxrxCast<VxGiDrawableTraits>(&traits))
      drawableTraits->setProperty(VxGiDrawableTraits::kPointSize, int(float(gripSize) * 1.414F + 0.5F));
  // Draws only as many points as the plain mesh has vertices. This relies on the smooth mesh
  // listing the vertices of the plain mesh first and in the same order, so that point i belongs to
  // marker i.
  draw.geometry().points(markers.length(), m_smoothMesh->vertices().asArrayPtr(), nullptr, nullptr,
                         markers.asArrayPtr());
  traits.setSelectionGeometry(false);
}

void VxDbImpSubDMesh::list()
{
  // The numbers run on from 15700 to 15708, so the order here must match that of the text
  // resources.
  enum TextId {
    StateText = 15700,
    ClosedText,
    OpenText,
    FacesText,
    VerticesText,
    LevelText,
    SmoothFacesText,
    SmoothVerticesText,
    ExtentsText
  };
  VxDbImpEntity::list();
  if (!hasMeshData())
    return;
  const auto print = [](int text, const auto&... values) { printText(text, L"", values...); };
  print(StateText, loadResourceString(m_mesh->closed ? ClosedText : OpenText));
  print(FacesText, m_mesh->faceCount());
  print(VerticesText, m_mesh->vertices().length());
  print(LevelText, m_level);
  print(SmoothFacesText, m_level, m_smoothMesh->faceCount());
  print(SmoothVerticesText, m_level, m_smoothMesh->vertexCount());
  VxDbExtents extents;
  // If the extents cannot be determined, only their line is missing from the list.
  if (geomExtents(extents))
    return;
  const VxGePoint3d low = extents.minPoint(), high = extents.maxPoint();
  print(ExtentsText, low.x, low.y, low.z, L"", high.x, high.y, high.z);
}
