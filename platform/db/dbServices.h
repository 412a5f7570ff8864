// dbServices.h
//
// The application around the database: the working database, its globals, options of the session, and texts of the
// host. A default object exists as soon as the library is loaded. A host program, or a test, replaces it or changes its
// options. Every member has a neutral default, so a host overrides only what it needs.
#pragma once

#include "dbTypes.h"
#include "giViewport.h"
#include "rxObject.h"
#include "vxResbuf.h"
#include "vxString.h"

#include <cstring>

class VxDbDatabase;
class VxGiDrawable;

// Tells a renderer that something it holds has changed.
class VxGiGraphicsUpdate
{
public:
  virtual ~VxGiGraphicsUpdate() = default;
  virtual void modified(const VxGiDrawable* drawable, const VxGiDrawable* parent) = 0;
  virtual void erased(const VxGiDrawable* drawable, const VxGiDrawable* parent) = 0;
};

// State of one open drawing that is not saved with it.
struct VxDbGlobals
{
  VxDbDatabase* database = nullptr;
  const VxGiViewport* viewport = nullptr;   // the current one; null without a view
  int16_t linearUnits = 2, linearPrecision = 4, angularUnits = 0, angularPrecision = 0;
  double kernelResolution = 1e-6;
  VxDbObjectId currentEntity;
  bool recovering = false;       // a damaged drawing is being repaired
  bool coarseEndMatch = false;   // ends of curves match within a coarse tolerance
  bool cloneForDragging = false;
};

// The progress of a long operation.
struct VxDbProgress
{
  bool isRunning = false;
  int range = 0;   // steps altogether
  int position = 0;
  VxString text;
};

// What the database asks of the editor around the drawing. The defaults are neutral.
class VeltInternalServices
{
public:
  virtual ~VeltInternalServices();

  // The module also passes kernelOption and tweakOption on to the kernel, which ignores them.
  virtual bool kernelOption() { return false; }
  virtual bool transformOption() { return false; }
  virtual bool tweakOption() { return false; }
  virtual bool helixMode() { return false; }
  virtual bool dragTransform() { return false; }
  virtual bool dragTransformOfSubents() { return false; }

  // Returns 5100 if the variable exists.
  virtual int getVar(const wchar_t* name, resbuf& value);
  virtual VxString formatAngle(double angle, int units, int precision);
  virtual void surfaceBecamePlain(const VxDbObjectId&) { ++plainSurfaceNotices; }

  virtual const VxGiViewport* vxGetCurVP();                         // of the working database, or null
  virtual const VxGiViewport* vxGetDocsCurVP(const VxDbGlobals*);   // the top view when there is none
  virtual VxGiGraphicsUpdate* graphicsUpdate() { return nullptr; }
  virtual bool highlightSuppressed() { return false; }
  virtual bool silhouettesSuppressed() { return false; }
  virtual bool faceMarkersIncludeEdges(const VxDbFullSubentPath&) { return false; }
  virtual bool historyDrawReady() { return true; }
  virtual void prepareHistoryDraw() {}
  virtual bool askSliceJogged(bool, bool) { return true; }
  virtual void nurbsEditNotice() { ++nurbsEditNotices; }
  // Whether palettes tell the kinds of solids apart: "On" or "Off".
  virtual VxString solidSubTypes() { return L"On"; }
  virtual void showProgress(const VxDbProgress&) {}   // after every change

  int plainSurfaceNotices = 0;
  int nurbsEditNotices = 0;
};

class VxDbHostApplicationServices
{
public:
  virtual ~VxDbHostApplicationServices();

  // Returns the address of the pointer to the current services. The pointer may change and may be null.
  static VxDbHostApplicationServices** getRefPtr();

  virtual VxDbDatabase* workingDatabase() const { return m_workingDatabase; }
  virtual void setWorkingDatabase(VxDbDatabase* db) { m_workingDatabase = db; }
  virtual VeltInternalServices* internalServices() { return m_internalServices; }
  virtual VxDbGlobals* globals();   // of the working database, else the host's own
  virtual bool associativePersistenceOff() const { return m_associativePersistenceOff; }
  virtual bool messagesShown() const { return m_messagesShown; }   // whether modules may show messages to the user
  virtual int16_t eraseSource() const { return 0; }
  virtual bool userBreak(bool) { return false; }
  virtual void fatalError(const wchar_t* text);                  // may return
  virtual const void* veltInternalGetvar(const wchar_t* name);   // L"prefs": the preference block

  void setInternalServices(VeltInternalServices* services) { m_internalServices = services; }
  void setMessagesShown(bool shown) { m_messagesShown = shown; }
  void setAssociativePersistenceOff(bool off) { m_associativePersistenceOff = off; }

protected:
  VxDbDatabase* m_workingDatabase = nullptr;
  VeltInternalServices* m_internalServices = nullptr;
  bool m_associativePersistenceOff = false;
  bool m_messagesShown = true;
};

VxDbGlobals* getDefaultGlobals();
VxDbGlobals* hostServicesGlobals();

// The preference block is read at byte offsets and without alignment; this is the one place that knows them.
namespace VxDbPrefs {
constexpr int gripColor = 2 * 856;                    // Int16
constexpr int meshMaxSmoothLevel = 2010;              // Int16
constexpr int meshMaxFaces = 2012;                    // Int32
constexpr int meshSmoothConversionThreshold = 2016;   // Int16
constexpr int size = 4096;

void* block();

template<class T>
T get(int offset)
{
  T value;
  std::memcpy(&value, static_cast<const char*>(block()) + offset, sizeof value);
  return value;
}
template<class T>
void set(int offset, T value)
{
  std::memcpy(static_cast<char*>(block()) + offset, &value, sizeof value);
}
}   // namespace VxDbPrefs

// The progress of a long operation, of which only one can run at a time: start, then range and text, a step for each
// piece of work, end.
enum VxDbProgressCommand {
  kProgressStart = 0,
  kProgressRange = 1,
  kProgressText = 2,
  kProgressStep = 3,
  kProgressEnd = 4
};
void vxdbiXrefProgressMeter(int command, int value = 0);
void vxdbiXrefProgressMeter(int command, const wchar_t* text);
const VxDbProgress& vxdbProgress();

// A full turn is written as 0 degrees unless this is set. Code that lists angles sets it for a while.
struct C360Allower
{
  static bool m_bAllow360;
};

// Texts of the host by number.
class VxDbResourceInstance
{
public:
  bool isLoaded() const;
  bool tryLoadString(int id, VxString& text) const;   // false, and an empty text, when there is none
};
VxDbResourceInstance& vxdbResourceInstance();
