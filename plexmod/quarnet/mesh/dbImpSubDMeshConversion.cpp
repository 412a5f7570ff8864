// Converts a mesh to a solid or surface, made either of its smooth faces as flat faces, or of the spline surface that the smoothing
// converges to.

#include "dbImpSubDMesh.h"

#include "body/dbImpModelerGeometry.h"
#include "body/solidCheck.h"
#include "bodyKinds.h"
#include "hostHelpers.h"
#include "kelAttribs.h"
#include "kelSolid.h"
#include "kelSurf.h"
#include "kelTopo.h"
#include "kernel/kernelRuntime.h"
#include "sdPatches.h"
#include "sdTriangulate.h"

using Velt::ErrorStatus;

// Turns the mesh into a surface or solid entity backed by a kernel body. A request is normalised,
// then looked up in m_conversions; on a miss, buildSurface fills a body from flat smooth faces
// (facetedBody) or from spline patches (smoothBody), and buildSolid closes such a surface, which
// it gets by calling convert again. The map owns the results, so callers receive a bare pointer
// that lasts until the mesh changes. Failed conversions are not kept, so the next call tries
// again. A solid needs a closed mesh.
ErrorStatus VxDbImpSubDMesh::convert(Conversion wanted, VxDbEntity*& entity)
{
  entity = nullptr;
  if (!hasShape() || (wanted.toSolid && !m_mesh->closed))
    return Velt::NoMeshData;
  if (!kernelReady())
    return Velt::KernelFailure;
  // This has to come before the lookup: smooth requests with and without optimise then share one
  // key and one kept entity.
  wanted.optimise = wanted.optimise && !wanted.smooth;   // a smooth conversion has no coplanar faces to join
  auto kept = m_conversions.find(wanted);
  if (kept == m_conversions.end())
  {
    std::unique_ptr<VxDbEntity> made;
    if (const ErrorStatus status = wanted.toSolid ? buildSolid(wanted, made) : buildSurface(wanted, made))
      return status;
    // buildSolid may have added the matching surface to the map meanwhile. Inserting into a
    // std::map leaves the other entries where they are, so pointers handed out earlier stay valid.
    kept = m_conversions.emplace(wanted, std::move(made)).first;
  }
  entity = kept->second.get();
  return Velt::Ok;
}

ErrorStatus VxDbImpSubDMesh::getSmoothConversionFailureVertices(VxArray<VxDbFullSubentPath>& paths) const
{
  // Without a mesh the result is Ok with an empty list.
  paths.removeAll();
  VxArray<int> vertices;
  if (m_mesh)
    m_mesh->getVerticesWithValenceCondition(2, 2, vertices);
  for (int vertex : vertices)
    paths.append(VxDbFullSubentPath(self()->objectId(), VxDbSubentId(kSdVertex, vertex)));
  return Velt::Ok;
}

// --- entities

ErrorStatus VxDbImpSubDMesh::buildSurface(const Conversion& wanted, std::unique_ptr<VxDbEntity>& surface) const
{
  KelOwner<BODY> body;
  if (const ErrorStatus status = wanted.smooth ? smoothBody(wanted, body) : facetedBody(wanted, body))
    return status;
  std::unique_ptr<VxDbEntity> made = newEntity(BodyKind::Surface);
  if (!made)
    return Velt::OutOfMemory;
  made->setColor(color());
  // The body functions paint single faces only when the whole mesh is converted. For one face, the
  // entity as a whole takes that face's colour and material instead.
  if (wanted.face >= 0)
    giveLooksOf(MeshKey::of(kSdFace, wanted.face), *made);
  VxModeler::Topo::convertToDoubleSidedSheet(body.get());
  VxDbImpModelerGeometry::getImpModelerGeometry(made.get())->setBody(std::move(body));
  surface = std::move(made);
  return Velt::Ok;
}

// Builds the solid from a copy of the surface with the same options. That surface is made or found
// by convert, so it stays in m_conversions as a second entry, and a later request for it costs
// nothing.
ErrorStatus VxDbImpSubDMesh::buildSolid(const Conversion& wanted, std::unique_ptr<VxDbEntity>& solid)
{
  Conversion skin = wanted;
  skin.toSolid = false;
  VxDbEntity* surface = nullptr;
  if (const ErrorStatus status = convert(skin, surface))
    return status;
  // The kept surface still owns its body, so the steps below, which alter the body, must work on a
  // copy.
  KelOwner<BODY> body = VxDbImpModelerGeometry::getImpModelerGeometry(surface)->copyBody();
  if (!body)
    return Velt::EmptyCopy;
  if (!VxModeler::Topo::convertSheetToSolid(body.get()))
    return Velt::CannotEvaluate;
  // Repair is tried only if the first check fails, and its result has to pass the same check
  // again.
  if (!passesSolidCheck(body.get()) && (VxModeler::Repair::repairBody(body.get()) || !passesSolidCheck(body.get())))
    return Velt::KernelFailure;
  std::unique_ptr<VxDbEntity> made = newEntity(BodyKind::Solid);
  if (!made)
    return Velt::OutOfMemory;
  made->setColor(color());
  if (const ErrorStatus status = VxDbImpModelerGeometry::getImpModelerGeometry(made.get())->setKELBody(body.get()))
    return status;
  // The entity has the body only once setKELBody has succeeded. Until then `body` owns it and
  // deletes it on an early return; without the release it would be deleted twice.
  body.release();
  solid = std::move(made);
  return Velt::Ok;
}

// Gives a face of the body the colour and material of the mesh face that it was made from.
ErrorStatus VxDbImpSubDMesh::paintFace(FACE* face, int ofMesh) const
{
  const VxDbSubDMeshSubentProperties* own = findSubentProperties(MeshKey::of(kSdFace, ofMesh));
  ErrorStatus status = own && own->color ? VxDbKel::setColor(face, *own->color) : Velt::Ok;
  // The material is tried only if the colour was set or there was none to set. It is stored as a
  // handle, not as an object id.
  if (!status && own && own->material)
    status = VxDbKel::setMaterial(face, own->material->handle());
  return status ? Velt::KernelFailure : Velt::Ok;
}

// Colours the edges of the face as well, so that its colour also shows in wireframe views.
ErrorStatus VxDbImpSubDMesh::paintFaceAndEdges(FACE* face, int ofMesh) const
{
  if (const ErrorStatus status = paintFace(face, ofMesh))
    return status;
  const VxDbSubDMeshSubentProperties* own = findSubentProperties(MeshKey::of(kSdFace, ofMesh));
  VxArray<EDGE*> edges;
  if (!own || !own->color)
    return Velt::Ok;
  if (VxModeler::Query::getAllFaceEdges(face, edges, false))
    return Velt::KernelFailure;
  // If two faces share an edge, the colour of the face painted last remains.
  for (EDGE* const edge : edges)
    if (VxDbKel::setColor(edge, *own->color))
      return Velt::KernelFailure;
  return Velt::Ok;
}

// --- faceted

namespace {

// Collects the faces of a mesh in the form that the kernel needs: flat, without repeated vertices.
class FlatFaces
{
public:
  FlatFaces(VxModeler::IndexMesh& mesh, std::vector<int>& origins) : m_mesh(mesh), m_origins(origins) {}

  // False if memory runs out.
  bool add(const VxArray<int>& corners, int origin)
  {
    // Kept in a field because append, which records it, is also called from the triangulation
    // callback. One mesh face may produce several flat faces, all with this origin.
    m_origin = origin;
    std::vector<int> face;
    // Compares positions, not indices, so two different vertices at the same place also count as
    // repeated. Corners at A, A, B, C become A, B, C.
    for (int corner : corners)
      if (face.empty() || !at(corner).isEqualTo(at(face.back())))
        face.push_back(corner);
    // The list is cyclic, so the last corner must differ from the first too. The size test stops
    // the loop at one corner if all of them coincide.
    while (face.size() > 1 && at(face.back()).isEqualTo(at(face.front())))
      face.pop_back();
    // Fewer than three distinct corners enclose no area. Such a face is left out, which is not an
    // error.
    if (face.size() < 3)
      return true;
    if (isFlat(face))
      append(face);
    else if (face.size() == 4)
      addNonPlanarQuad(face);
    else
    {
      // The triangulation reads a face as its corner count followed by the corners: 4, 5, 9, 8, 2
      // becomes 5, 4, 5, 9, 8, 2.
      std::vector<int> polygon{int(face.size())};
      polygon.insert(polygon.end(), face.begin(), face.end());
      const int triangles = forEachTriangle(m_mesh.points.asArrayPtr(), polygon.data(), [this](int a, int b, int c) {
        append({a, b, c});
      });
      // A polygon with n corners divides into n - 2 triangles, so five corners must give three.
      // With any other number the division is incomplete and counts as a failure.
      return triangles == int(face.size()) - 2;
    }
    return true;
  }

private:
  const VxGePoint3d& at(int corner) const { return m_mesh.points[corner]; }

  // Adds a count and its corners to the face list and notes where the count stands. After a first
  // face with four corners, the second starts at 5. Each call also adds one origin, so origins and
  // faces keep the same numbering.
  void append(const std::vector<int>& face)
  {
    m_mesh.faceStarts.append(m_mesh.faceList.length());
    m_mesh.faceList.append(int(face.size()));
    for (int corner : face)
      m_mesh.faceList.append(corner);
    m_origins.push_back(m_origin);
  }

  // Rounding errors grow with the size of the face and with its distance from the origin. So the test compares how far each edge
  // leaves the plane with the length of the edge, and allows for the precision of the coordinates.
  bool isFlat(const std::vector<int>& face) const
  {
    if (face.size() == 3)
      return true;
    VxGeVector3d normal;   // the longest cross product of two adjacent edges
    const size_t count = face.size();
    const auto edge = [&](size_t i) { return at(face[(i + 1) % count]) - at(face[i]); };
    // Corners in a straight line give a cross product of zero, so a fixed pair of edges could
    // yield no normal. The longest product is also the least affected by rounding.
    for (size_t i = 0; i < count; ++i)
      if (const VxGeVector3d across = edge(i).crossProduct(edge((i + 1) % count)); across.length() > normal.length())
        normal = across;
    constexpr double kRounding = 1e-10, kOfCoordinates = 1e-15;
    const double unknown = kOfCoordinates * at(face[0]).asVector().length();
    // The normal is not of unit length, so both sides carry its length and nothing is divided by
    // it. An edge of length 10 may leave the plane by 1e-9, plus another 1e-9 if the face lies 1e6
    // from the origin. If all corners are in line, both sides are zero and the face counts as
    // flat.
    for (size_t i = 0; i < count; ++i)
      if (std::abs(edge(i).dotProduct(normal)) > (kRounding * edge(i).length() + unknown) * normal.length())
        return false;
    return true;
  }

  // Divides a quadrilateral that is not flat along the diagonal that gives the smaller area.
  void addNonPlanarQuad(const std::vector<int>& face)
  {
    // Returns twice the area of the triangle, which is enough for a comparison. For corners
    // (0,0,0), (1,0,0), (1,1,1), (0,1,0) the diagonal from the second corner gives 2.73 and the
    // other 2.83, so the first is used. It also wins a tie.
    const auto area = [&](int a, int b, int c) {
      return (at(face[b]) - at(face[a])).crossProduct(at(face[c]) - at(face[b])).length();
    };
    const bool fromSecond = area(1, 2, 3) + area(3, 0, 1) <= area(0, 1, 2) + area(2, 3, 0);
    // Both divisions list the corners in the order of the quadrilateral, so the triangles face the
    // same way as it does.
    append(fromSecond ? std::vector<int>{face[0], face[1], face[3]} : std::vector<int>{face[0], face[1], face[2]});
    append(fromSecond ? std::vector<int>{face[1], face[2], face[3]} : std::vector<int>{face[2], face[3], face[0]});
  }

  VxModeler::IndexMesh& m_mesh;
  std::vector<int>& m_origins;
  int m_origin = 0;
};

}   // namespace

ErrorStatus VxDbImpSubDMesh::facetedBody(const Conversion& wanted, KelOwner<BODY>& body) const
{
  VxModeler::IndexMesh mesh;
  // All smooth vertices are taken, even for a single face, so that the corner indices of the
  // smooth mesh can be used unchanged.
  mesh.points = m_smoothMesh->vertices();
  std::vector<int> origins;   // for each flat face, the face of the plain mesh that it comes from
  FlatFaces flatFaces(mesh, origins);
  VxArray<int> parts, corners;
  const int first = wanted.face < 0 ? 0 : int(wanted.face), end = wanted.face < 0 ? m_mesh->faceCount() : first + 1;
  for (int face = first; face < end; ++face)
  {
    if (const ErrorStatus status = m_smoothMesh->facesOf(face, parts))
      return status;
    for (int part : parts)
      if (!m_smoothMesh->verticesOfFace(part, corners) && !flatFaces.add(corners, face))
        return Velt::OutOfMemory;
  }

  VxArray<FACE*> faces;
  if (const ErrorStatus status = VxModeler::VxApp::bodyFromMesh(mesh, inOut(body), faces))
    return status;
  // Painting relies on faces[i] belonging to origins[i], so it must precede the optimising below,
  // which can join faces. An entry of `faces` may be null and is then passed over.
  if (wanted.face < 0 && !m_records.empty())
    for (int i = 0; i < faces.length(); ++i)
      if (const ErrorStatus status = faces[i] ? paintFaceAndEdges(faces[i], origins[i]) : Velt::Ok)
        return status;
  return wanted.optimise ? VxModeler::VxApp::cleanEntity(body.get()) : Velt::Ok;
}

// --- smooth

namespace {

KelOwner<BODY> bodyOf(const ZqSdPatch& patch)
{
  const int last = patch.count - 1;
  if (patch.isFlat)
  {
    VxArray<VxGePoint3d> corners;
    // The points form a square grid of count by count. With count 4 the corners are 0, 12, 15, 3,
    // and 0 again to close the outline.
    for (int corner : {0, last * patch.count, last * patch.count + last, last, 0})
      corners.append(patch.points[corner]);
    // If no planar sheet can be made, the patch is built as a spline surface like the others.
    if (KelOwner<BODY> sheet{VxModeler::Create::planarSheet(corners)})
      return sheet;
  }
  constexpr int kDegree = 3;
  const VxGeKnotVector knots(patch.knots.length(), patch.knots.asArrayPtr());
  return KelOwner<BODY>(VxModeler::VxApp::makeNurbsSurface(patch.points, VxArray<double>(), knots, knots, 0.0, 0.0,
                                                           kDegree, kDegree, patch.count, patch.count, 0, 0));
}

// Shows the progress of a conversion, but only for meshes in the drawing that the user works in.
class Progress
{
public:
  Progress(const VxDbImpObject& mesh, int steps)
    : m_isShown(hostInternalServices() && ownOrWorkingDatabase(&mesh) &&
                ownOrWorkingDatabase(&mesh) == workingDatabase())
  {
    constexpr int kText = 15723;
    if (!m_isShown)
      return;
    vxdbiXrefProgressMeter(kProgressStart);
    vxdbiXrefProgressMeter(kProgressRange, steps);
    vxdbiXrefProgressMeter(kProgressText, loadResourceString(kText).c_str());
  }
  // Ends the display on every way out of the conversion, also after an error or a cancellation. A
  // copy would end it twice, so copying is ruled out.
  ~Progress()
  {
    if (m_isShown)
      vxdbiXrefProgressMeter(kProgressEnd);
  }
  Progress(const Progress&) = delete;
  Progress& operator=(const Progress&) = delete;

  void step() const
  {
    if (m_isShown)
      vxdbiXrefProgressMeter(kProgressStep);
  }

private:
  const bool m_isShown;
};

}   // namespace

ErrorStatus VxDbImpSubDMesh::smoothBody(const Conversion& wanted, KelOwner<BODY>& body) const
{
  std::vector<ZqSdPatch> patches;
  // The patches come from the plain mesh, so the smoothness level has no influence on the shape.
  if (const ErrorStatus status = ZqSdConvertToPatches(*m_mesh, patches))
    return status;
  std::vector<KelOwner<BODY>> sheets;
  VxDbHostApplicationServices* const host = hostAppServices();
  const Progress progress(*this, int(patches.size()));
  for (const ZqSdPatch& patch : patches)
  {
    // Patches of other faces count as steps too, since the range was set to the number of all
    // patches.
    progress.step();
    if (wanted.face >= 0 && patch.face != wanted.face)
      continue;
    // Only an interruptible mesh asks whether the user wants to stop. Drawing a live section
    // clears that flag for the time of its conversion.
    if (m_mesh->interruptible && host && host->userBreak(true))
      return Velt::Cancelled;
    KelOwner<BODY> sheet = bodyOf(patch);
    VxArray<FACE*> faces;
    if (!sheet || VxModeler::Query::getAllFaces(sheet.get(), faces, false))
      return Velt::KernelFailure;
    if (wanted.face < 0 && !m_records.empty())
      for (FACE* face : faces)
        if (const ErrorStatus status = paintFace(face, patch.face))
          return status;
    sheets.push_back(std::move(sheet));
  }
  // A single sheet needs no stitching and is handed over as it is.
  if (sheets.size() == 1)
  {
    body = std::move(sheets.front());
    return Velt::Ok;
  }
  std::vector<BODY*> all;
  for (const KelOwner<BODY>& sheet : sheets)
    all.push_back(sheet.get());
  return VxModeler::VxApp::stitchSurfaces(inOut(body), all.data(), all.size());
}
