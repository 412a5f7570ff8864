#include "subDMeshDrawables.h"

#include "dbImpSubDMesh.h"
#include "dbOpen.h"
#include "giDraw.h"
#include "hostHelpers.h"

#include <algorithm>
#include <unordered_map>

namespace {

constexpr int kSmoothFacesInRange = 1000;
constexpr int kFewestSmoothFaces = 10000;

VxGiGraphicsUpdate* graphicsUpdate()
{
  VeltInternalServices* const host = hostInternalServices();
  return host ? host->graphicsUpdate() : nullptr;
}

}   // namespace

// --- a range

VxDbSubDMeshFacesDrawable::VxDbSubDMeshFacesDrawable(const VxDbSubDMesh& parent, const ZqSdSubDMesh& smoothMesh,
                                                     int firstFace, int faceCount)
  : VxDbSubentDrawable(parent), m_firstFace(firstFace), m_faceCount(faceCount)
{
  std::unordered_map<int, int> places;
  VxArray<int> smoothFaces, corners;
  for (int face = firstFace; face < firstFace + faceCount; ++face)
  {
    if (smoothMesh.facesOf(face, smoothFaces))
      continue;
    for (const int smoothFace : smoothFaces)
    {
      if (smoothMesh.verticesOfFace(smoothFace, corners))
        continue;
      m_faceList.append(corners.length());
      for (const int corner : corners)
      {
        const auto [place, isNew] = places.emplace(corner, m_vertices.length());
        if (isNew)
          m_vertices.append(corner);
        m_faceList.append(place->second);
      }
      m_markers.append(MeshKey::of(kSdFace, face));
    }
  }
}

int VxDbSubDMeshFacesDrawable::countOf(const VxArray<int>& faces) const
{
  return int(std::count_if(faces.begin(), faces.end(),
                           [&](int face) { return face >= m_firstFace && face < m_firstFace + m_faceCount; }));
}

// Opens the mesh for notification, because it may be open for write while it is dragged.
bool VxDbSubDMeshFacesDrawable::subWorldDraw(VxGiWorldDraw* draw)
{
  const bool isResident = !m_parent.objectId().isNull();
  VxDbObject* opened = nullptr;
  if (isResident)
    vxdbOpenObject(opened, m_parent.objectId(), VxDb::kForNotify, true);
  m_parent.imp()->drawFaceRange(*draw, *this);
  if (opened)
    opened->close();
  return true;
}

// --- all ranges

bool VxDbSubentDrawableManager::isWorthwhile(const ZqSdSubDMesh& smoothMesh)
{
  return smoothMesh.faceCount() >= kFewestSmoothFaces;
}

VxDbSubentDrawableManager::VxDbSubentDrawableManager(const VxDbSubDMesh& parent, const ZqSdSubDMesh& smoothMesh,
                                                     int faceCount)
  : m_parent(parent)
{
  const int inRange = int(std::max<Int64>(Int64(faceCount) * kSmoothFacesInRange / smoothMesh.faceCount(), 1));
  for (int first = 0; first < faceCount; first += inRange)
    m_drawables.push_back(
      std::make_unique<VxDbSubDMeshFacesDrawable>(parent, smoothMesh, first, std::min(inRange, faceCount - first)));
}

VxDbSubentDrawableManager::~VxDbSubentDrawableManager()
{
  if (VxGiGraphicsUpdate* const update = graphicsUpdate())
    for (const auto& drawable : m_drawables)
      update->erased(drawable.get(), &m_parent);
}

void VxDbSubentDrawableManager::draw(VxGiWorldDraw& draw) const
{
  for (const auto& drawable : m_drawables)
    draw.geometry().draw(drawable.get());
}

bool VxDbSubentDrawableManager::reportModified(const VxArray<int>& faces) const
{
  VxGiGraphicsUpdate* const update = graphicsUpdate();
  int found = 0;
  for (const auto& drawable : m_drawables)
    if (const int count = drawable->countOf(faces))
    {
      found += count;
      if (update)
        update->modified(drawable.get(), &m_parent);
    }
  return found == faces.length();
}
