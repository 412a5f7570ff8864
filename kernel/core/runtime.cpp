#include "runtime.h"

#include "kelBase.h"

#include "boolean/resultCache.h"
#include "budget.h"
#include "measure/splineFoot.h"
#include "rebuild/removal.h"
#include "tolerances.h"
#include "vxString.h"
#include "vxText.h"

#include <Standard.hxx>

#include <atomic>
#include <cctype>
#include <cmath>
#include <ctime>
#include <fstream>
#include <iomanip>
#include <mutex>

namespace kel {
namespace {

struct Journal
{
  std::atomic<bool> on{false};
  std::mutex mutex;   // for the members below
  std::string folder;
  std::ofstream file;
};

Journal& theJournal()
{
  static Journal& state = *new Journal;
  return state;
}

// Makes the C library keep memory that was freed. Faceting allocates and frees blocks of half a megabyte all the time. If each goes
// back to the system, that takes longer than the faceting itself, and threads wait for each other. Unless the host has set a limit,
// the library keeps up to twice the largest block that it has seen freed. So a large one is freed here.
void keepFreedMemory()
{
  constexpr size_t kLarge = 8 << 20;
  Standard::Free(Standard::Allocate(kLarge));
}

}   // namespace

Callbacks& callbacks()
{
  static Callbacks& state = *new Callbacks;   // the host may still call while the process ends
  return state;
}

// Passes a message to the host. If the host has no memory to handle it, callers still get the status.
static void tell(int number, const wchar_t* text) noexcept
try
{
  const Callbacks& host = callbacks();
  if (host.error)
    host.error(number, text, true);
  else if (host.print && host.printErrors)
    host.print((std::wstring(text) + L"\n").c_str());
}
catch (...)
{}

void reportFailure(const Outcome& failure)
try
{
  std::string sentence = failure.isForUser && !failure.why.empty() ? failure.why : "the shape cannot be worked out";
  sentence[0] = char(std::toupper(sentence[0]));
  if (Budget::ofOperation().testAndClearWayLeftOut())
    sentence += ", and there was no time to try it another way";
  tell(failure.status == Velt::OutOfMemory ? kErrorNoMemory : kErrorFailed, vxFromUtf8((sentence + ".").c_str()));
}
catch (const std::bad_alloc&)
{
  tell(kErrorNoMemory, L"Out of memory.");
}

double processorTime()
{
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + 1e-9 * double(time.tv_nsec);
}

bool isJournaling()
{
  return theJournal().on;
}

void writeToJournal(const std::vector<const char*>& calls, const std::string& why, double seconds)
{
  Journal& journal = theJournal();
  std::lock_guard lock(journal.mutex);
  if (!journal.file.is_open())
    journal.file.open((journal.folder.empty() ? "." : journal.folder) + "/kernelJournal.txt", std::ios::app);
  journal.file << std::setw(6) << std::lround(1e3 * seconds) << " ms  ";
  for (size_t i = 0; i < calls.size(); ++i)
    journal.file << (i == 0 ? "" : " > ") << calls[i];
  journal.file << (why.empty() ? "" : " failed: ") << why << std::endl;
}

}   // namespace kel

namespace VxModeler {

using kel::callbacks;

int registerAprintfFunc(int (*print)(const wchar_t*))
{
  callbacks().print = print;
  return 0;
}

int registerErabtFunc(void (*)(const wchar_t*))
{
  return 0;
}

int registerInventKelTmpFileNameFunc(int (*)())
{
  return 0;
}

int registerGetResStringFunc(VxString (*)(int))
{
  return 0;
}

Velt::ErrorStatus modelerInit()
{
  kel::keepFreedMemory();
  return Velt::Ok;
}

Velt::ErrorStatus modelerTerm()
{
  kel::clearResultCache();
  kel::clearSplineFeet();
  kel::forgetFailedRemovals();
  return Velt::Ok;
}

void setErrFunc(void (*report)(int, const wchar_t*, bool))
{
  callbacks().error = report;
}

bool outputErrorString(bool on)
{
  return std::exchange(callbacks().printErrors, on);
}

namespace Debug {

bool setThreadHotMode()
{
  return true;
}

Velt::ErrorStatus setJournaling(bool on)
{
  kel::Journal& journal = kel::theJournal();
  std::lock_guard lock(journal.mutex);
  journal.on = on;
  if (!on)
    journal.file.close();
  return Velt::Ok;
}

const char* getJournalPath()
{
  return kel::theJournal().folder.c_str();
}

void setJournalPath(const char* folder)
{
  kel::Journal& journal = kel::theJournal();
  std::lock_guard lock(journal.mutex);
  journal.folder = folder ? folder : "";
  journal.file.close();   // the next line of the journal opens it in the new folder
}

}   // namespace Debug

namespace HistoryStreamManager {

bool isHistoryStreamManagementEnabled()
{
  return false;
}

bool isKelEntityInSessionHistoryStream(const ENTITY*)
{
  return true;   // whoever is handed an entity may adopt it
}

}   // namespace HistoryStreamManager

namespace Query {

double resabs()
{
  return kel::kSamePlace;
}

}   // namespace Query

namespace KelUtils {

void showError(int number, const wchar_t* text)
{
  const std::wstring known =
    number == kel::kErrorCancelled ? L"Cancelled by the user" : L"Modeling error " + std::to_wstring(number);
  kel::tell(number, text ? text : known.c_str());
}

}   // namespace KelUtils

}   // namespace VxModeler
