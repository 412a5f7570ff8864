// How a mesh is seen. Everything that is drawn carries the key of the part that it belongs to as its marker.

#include "body/shownBody.h"
#include "dbImpSubDMesh.h"
#include "giDraw.h"
#include "meshPreferences.h"
#include "section/dbSection.h"
#include "section/liveSection.h"

UInt32 VxDbImpSubDMesh::setAttributes(VxGiDrawableTraits* traits)
{
  return VxDbImpEntity::setAttributes(traits) | VxGiDrawable::kRegenTypeDependent;
}

bool VxDbImpSubDMesh::worldDraw(VxGiWorldDraw* draw)
{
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

// A section cuts bodies, so the mesh shows what it converts to. One that cannot be converted is not seen.
bool VxDbImpSubDMesh::drawLiveSection(VxGiWorldDraw& draw)
{
  if (draw.isDragging() || objectId().isNull() || !liveSectionOf(*this))
    return false;
  const int threshold = MeshPreferences::smoothConversionThreshold();
  Conversion wanted;
  wanted.smooth = threshold <= 0 || m_level > threshold;
  wanted.optimise = true;
  wanted.toSolid = m_mesh->closed;
  const bool interruptible = m_mesh->interruptible;
  m_mesh->interruptible = false;
  VxDbEntity* body = nullptr;
  if (convert(wanted, body) && wanted.toSolid)
  {
    wanted.toSolid = false;
    convert(wanted, body);
  }
  m_mesh->interruptible = interruptible;
  if (body)
    body->worldDraw(&draw);
  return true;
}

namespace {

// The values of a kind that some faces have of their own, for all smooth faces; none when no face has any.
template<class Value, class Own>
VxArray<Value> valuesOfFaces(const VxDbSubDMeshSubentRecords& records, const VxArray<Int64>& markers,
                             const Value& ofEntity, Own own)
{
  VxArray<Value> values;
  const bool someHave = std::any_of(records.begin(), records.end(), [&](const auto& record) {
    return MeshKey::typeOf(record.first) == kSdFace && own(record.second);
  });
  if (!someHave)
    return values;
  for (const Int64 marker : markers)
  {
    const auto record = records.find(marker);
    const auto* const value = record == records.end() ? nullptr : own(record->second);
    values.append(value ? Value(*value) : ofEntity);
  }
  return values;
}

template<class T>
const T* inside(const std::optional<T>& value)
{
  return value ? &*value : nullptr;
}

}   // namespace

void VxDbImpSubDMesh::drawFaces(VxGiWorldDraw& draw) const
{
  VxGiSubEntityTraits& traits = draw.subEntityTraits();
  const bool isSolid = !draw.isDragging() && m_mesh->closed && m_mesh->orientation > 0.0;
  traits.setDrawFlags(VxGiSubEntityTraits::kDrawAlways |
                      (isSolid ? VxGiSubEntityTraits::kDrawClosedShell : VxGiSubEntityTraits::kDrawBothSides));
  if (drawWithVertexArrays(draw))
    return;

  VxGiFaceData faces;
  for (int i = 0; i < m_smoothMesh->faceCount(); ++i)
  {
    int face = 0;
    m_smoothMesh->level0FaceOf(i, face);
    faces.markers.append(MeshKey::of(kSdFace, face));
  }
  using Own = VxDbSubDMeshSubentProperties;
  const VxGiMapper mapper = traits.mapper() ? *traits.mapper() : VxGiMapper::kIdentity;
  faces.trueColors = valuesOfFaces(m_records, faces.markers, color().entityColor(),
                                   [&](const Own& own) { return own.color ? &own.color->entityColor() : nullptr; });
  faces.materials =
    valuesOfFaces(m_records, faces.markers, materialId(), [](const Own& own) { return inside(own.material); });
  faces.mappers = valuesOfFaces(m_records, faces.markers, mapper, [](const Own& own) { return inside(own.mapper); });
  if (m_level == 0)
    faces.normals = m_mesh->normals();

  VxGiVertexData vertices;
  const int threshold = MeshPreferences::smoothConversionThreshold();
  if (m_level > 0 && (threshold == 0 || threshold < m_level))
    vertices.normals = m_smoothMesh->normals();
  const VxArray<VxGePoint3d>& points = m_smoothMesh->vertices();
  const VxArray<int>& faceList = m_smoothMesh->faceList();
  draw.geometry().shell(points.length(), points.asArrayPtr(), faceList.length(), faceList.asArrayPtr(), nullptr, &faces,
                        &vertices);
}

// Values that the user gave to the vertices are shown on the plain mesh, as long as they still fit it.
bool VxDbImpSubDMesh::drawWithVertexArrays(VxGiWorldDraw& draw) const
{
  const VxArray<VxGePoint3d>& points = m_mesh->vertices();
  const auto fetch = [&](auto& values) {
    if (getVertexArray(values) || values.length() != points.length())
      values.removeAll();
    return !values.isEmpty();
  };
  VxGiVertexData vertices;
  VxArray<VxCmEntityColor> colors;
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
    if (m_smoothMesh->edgeChain(edge, chain) || m_smoothMesh->positionsOf(chain, points))
      continue;
    const Int64 marker = MeshKey::of(kSdEdge, edge);
    traits.setSelectionMarker(marker);
    const VxDbSubDMeshSubentProperties* const own = findSubentProperties(marker);
    const bool hasColor = own && own->color;
    if (hasColor || isOwnColor)
      traits.setTrueColor(hasColor ? own->color->entityColor() : ofEntity);
    isOwnColor = hasColor;
    draw.geometry().polyline(points.length(), points.asArrayPtr());
  }
  if (isOwnColor)
    traits.setTrueColor(ofEntity);
}

// To be picked, not seen: about as large as a grip.
void VxDbImpSubDMesh::drawVertices(VxGiWorldDraw& draw) const
{
  VxGiSubEntityTraits& traits = draw.subEntityTraits();
  VxArray<Int64> markers;
  for (int vertex = 0; vertex < m_mesh->vertices().length(); ++vertex)
    markers.append(MeshKey::of(kSdVertex, vertex));
  traits.setSelectionGeometry(true);
  if (const int gripSize = currentGripSize())
    if (auto* const drawableTraits = vxrxCast<VxGiDrawableTraits>(&traits))
      drawableTraits->setProperty(VxGiDrawableTraits::kPointSize, int(float(gripSize) * 1.414F + 0.5F));
  draw.geometry().points(markers.length(), m_smoothMesh->vertices().asArrayPtr(), nullptr, nullptr,
                         markers.asArrayPtr());
  traits.setSelectionGeometry(false);
}
