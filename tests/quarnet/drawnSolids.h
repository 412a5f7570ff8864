// Base classes and helpers for tests of entities in drawings, and of drawings in files.
#pragma once

#include "dbConvert.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "dbServices.h"
#include "dbUndo.h"
#include "giRecorder.h"
#include "kernelTest.h"
#include "solid/db3dSolid.h"
#include "vxFile.h"
#include "vxText.h"

#include <filesystem>
#include <fstream>
#include <optional>
#include <set>
#include <unistd.h>

// A default-constructed shape, with volume 0 and 0 faces, stands for an entity without a body.
struct SolidShape
{
  double volume = 0;
  int faces = 0;
};

// Fits entity classes that offer getLockedKELBody and unlockKELBody. The result holds numbers
// only, so nothing in it refers to the body once the lock is gone.
template<class Entity>
SolidShape shapeOf(Entity& entity)
{
  SolidShape shape;
  if (const BODY* body = entity.getLockedKELBody())
  {
    VxArray<FACE*> faces;
    VxModeler::Query::getAllFaces(body, faces, false);
    shape = {volumeOf(body), faces.length()};
  }
  entity.unlockKELBody();
  return shape;
}

// Adds the entity to the model space of the drawing, which then owns it.
inline VxDbObjectId post(VxDbDatabase& drawing, VxDbEntity* entity)
{
  // The entity must come from new and is still open after posting. Its id is read before close,
  // because the pointer must not be used afterwards.
  EXPECT_EQ(vxdbPostToDb(entity, &drawing), 0);
  const VxDbObjectId id = entity->objectId();
  EXPECT_EQ(entity->close(), 0);
  return id;
}

// Only addresses are stored: the entities stay with the caller and must outlive the list.
template<class... Entities>
VxArray<VxDbEntity*> listOf(Entities&... entities)
{
  VxArray<VxDbEntity*> list;
  (list.append(&entities), ...);
  return list;
}

// The colours of the faces in a shaded picture.
inline std::set<int> colorsShown(const VxDbEntity& entity)
{
  VxGiRecorder picture;
  picture.regenType(VxGi::kShaded).draw(const_cast<VxDbEntity*>(&entity));
  std::set<int> colors;
  for (const VxGiRecord& record : picture.records())
    if (record.kind == VxGiRecord::Shell)
      colors.insert(record.traits.color.colorIndex());
  return colors;
}

inline VxDbObjectId postBox(VxDbDatabase& drawing, double length, double width = 1, double height = 1)
{
  auto* solid = new VxDb3dSolid;
  EXPECT_EQ(solid->createBox(length, width, height), 0);
  return post(drawing, solid);
}

// Gives -1 if the id does not open as a solid, which differs from the 0 of a solid without a body.
inline double volumeAt(const VxDbObjectId& id)
{
  VxDbObjectPointer<VxDb3dSolid> solid(id);
  return solid ? shapeOf(*solid.object()).volume : -1;
}

inline VxDbExtents extentsOf(const VxDbObjectId& id)
{
  VxDbExtents extents;
  const VxDbObjectPointer<VxDbEntity> entity(id);
  // A status of 0 means success, hence the negation.
  EXPECT_TRUE(entity && !entity->getGeomExtents(extents));
  return extents;
}

// Replaces these bytes everywhere in the file.
inline void renameInFile(const VxString& path, const std::string& from, const std::string& to)
{
  std::ifstream in(vxPath(path), std::ios::binary);
  std::string bytes(std::istreambuf_iterator<char>(in), {});
  const size_t first = bytes.find(from);
  // A failed assertion leaves only this function, before anything is written; the calling test
  // goes on.
  ASSERT_NE(first, std::string::npos) << from;
  // The search resumes behind the inserted text, so a replacement that contains the searched bytes
  // is not replaced again: "a" to "aa" turns "aba" into "aabaa" and ends.
  for (size_t at = first; at != std::string::npos; at = bytes.find(from, at + to.size()))
    bytes.replace(at, from.size(), to);
  std::ofstream(vxPath(path), std::ios::binary) << bytes;
}

// Returns the object of the drawing that has the same handle as the original.
inline VxDbObjectId counterpart(VxDbDatabase& drawing, const VxDbObjectId& original)
{
  VxDbObjectId id;
  drawing.getVxDbObjectId(id, false, original.handle());
  return id;
}

// A drawing that is the host's working drawing as long as this object lives.
class WorkingDrawing
{
public:
  WorkingDrawing() : m_host(*VxDbHostApplicationServices::getRefPtr()), m_before(m_host->workingDatabase())
  {
    m_host->setWorkingDatabase(&drawing);
  }
  // Runs before the member drawing is destroyed, so the host does not keep a pointer to a dead
  // drawing.
  ~WorkingDrawing() { m_host->setWorkingDatabase(m_before); }
  WorkingDrawing(const WorkingDrawing&) = delete;
  WorkingDrawing& operator=(const WorkingDrawing&) = delete;

  VxDbDatabase drawing;

private:
  // Must stay declared before m_before, whose initializer already reads m_host.
  VxDbHostApplicationServices* m_host;
  VxDbDatabase* m_before;
};

class DrawnSolids : public KernelTest
{
protected:
  void SetUp() override
  {
    KernelTest::SetUp();
    // The process id keeps test programs that run at the same time out of each other's folders.
    m_folder = std::filesystem::temp_directory_path() / ("solids." + std::to_string(getpid()));
    std::filesystem::create_directories(m_folder);
  }
  void TearDown() override
  {
    std::filesystem::remove_all(m_folder);
    KernelTest::TearDown();
  }
  // Only forms the path; no file is created.
  VxString file(const char* name) const { return vxFromUtf8((m_folder / name).c_str()); }

private:
  std::filesystem::path m_folder;
};

class InWorkingDrawing : public DrawnSolids
{
protected:
  void TearDown() override
  {
    // The drawing has to go while the kernel is still set up. Left to the destructor, it would
    // outlive KernelTest::TearDown. After this, drawing() must not be called.
    m_working.reset();
    DrawnSolids::TearDown();
  }
  VxDbDatabase& drawing() { return m_working->drawing; }

private:
  std::optional<WorkingDrawing> m_working{std::in_place};
};
