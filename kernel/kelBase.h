// Starting the kernel, and what can be done with any entity: copy, delete, transform, undo.
//
// Ownership. A body that is handed out belongs to the caller until deleteEntity, or until an operation consumes it.
// Faces, edges and vertices belong to their body; a loose piece (an edge made from a curve, a face copied without its
// owner) is deleted like a body.
//
// Parameters without a name are ignored. They are there because callers of the host pass them.
#pragma once

#include "kelTypes.h"

#include <string>

class VxString;

namespace VxModeler {

// --- runtime ---

// Register the host's services. Each returns 0.
KEL_API int registerAprintfFunc(int (*print)(const wchar_t*));
// The kernel never calls the other three: every failure is a status, it makes no files of its own, and it reports the engine's
// messages. They are there because the host registers them when it starts.
KEL_API int registerErabtFunc(void (*abort)(const wchar_t*));
KEL_API int registerInventKelTmpFileNameFunc(int (*makeFile)());
KEL_API int registerGetResStringFunc(VxString (*text)(int id));

KEL_API Velt::ErrorStatus modelerInit();   // may be called again after modelerTerm
KEL_API Velt::ErrorStatus modelerTerm();   // bodies stay valid

KEL_API void setErrFunc(void (*report)(int number, const wchar_t* text, bool isError));   // isError is always true
// Sets whether failures are printed if setErrFunc has set no function. Returns the old value.
KEL_API bool outputErrorString(bool on);

KEL_API size_t liveEntities();   // bodies and loose pieces handed out and not deleted yet

namespace Debug {
KEL_API bool setThreadHotMode();                    // always true: any thread may call the kernel at any time
KEL_API Velt::ErrorStatus setJournaling(bool on);   // a text log of the operations called
KEL_API const char* getJournalPath();               // the folder; empty: the current one
KEL_API void setJournalPath(const char* folder);
}   // namespace Debug

namespace HistoryStreamManager {
KEL_API bool isHistoryStreamManagementEnabled();
KEL_API bool isKelEntityInSessionHistoryStream(const ENTITY*);
}   // namespace HistoryStreamManager

namespace Query {
KEL_API double resabs();   // lengths below this count as zero
}   // namespace Query

// --- any entity ---

namespace Base {

KEL_API void getModelerVersion(int& major, int& minor, int& point, int& build);
KEL_API bool isValidSaveVersion(int version);

// A copy with all attributes: of a body, or of one face, edge or vertex as a loose piece. Null gives null.
KEL_API bool copyWithOwner(const ENTITY* source, ENTITY*& copy, bool = true, bool = true);
KEL_API bool copyWithoutOwner(FACE* source, ENTITY*& copy, bool = false);

KEL_API bool deleteEntity(ENTITY* entity);   // false for a piece of a body; true for null

// Transform in place; all entities keep their addresses. False unless the matrix scales uniformly; it may mirror.
KEL_API bool transformBody(BODY* body, const VxGeMatrix3d& matrix);
KEL_API bool transformEntity(ENTITY* entity, const VxGeMatrix3d& matrix, bool = false);

KEL_API bool reverseBody(BODY* wire);   // reverses the wire, but not the direction of each edge

}   // namespace Base

// Undoes at the end of its scope every change that this thread has made to bodies within the scope, and deletes the bodies that it
// has made there. After keep(), all this stays, unless an enclosing rollback undoes it. A body that was deleted meanwhile stays
// deleted.
class KEL_API AutoKelRollback
{
public:
  explicit AutoKelRollback(bool active);
  ~AutoKelRollback();
  AutoKelRollback(const AutoKelRollback&) = delete;
  AutoKelRollback& operator=(const AutoKelRollback&) = delete;
  void keep() { m_keeps = true; }

private:
  bool m_active;
  bool m_keeps = false;
};

namespace KelUtils {

KEL_API void showError(int number, const wchar_t* text = nullptr);

// A copy of an entity, which can tell the copy of each part, and the original of each copy.
class KEL_API VxKelCopy
{
public:
  explicit VxKelCopy(const ENTITY* source, bool = true, bool = true);
  ~VxKelCopy();
  VxKelCopy(const VxKelCopy&) = delete;
  VxKelCopy& operator=(const VxKelCopy&) = delete;

  ENTITY* copiedEntity() const { return m_copy; }
  ENTITY* getCopy(const ENTITY* original) const;
  ENTITY* getOriginal(const ENTITY* copy) const;
  void setDeleteCopiedEntity(bool on) { m_deleteCopy = on; }

private:
  const ENTITY* m_source;
  ENTITY* m_copy = nullptr;
  bool m_deleteCopy = false;
};

}   // namespace KelUtils
}   // namespace VxModeler
