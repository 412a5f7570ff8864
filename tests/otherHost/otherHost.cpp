// host other_host.so CLIENT.so [arguments]
//
// Runs a client in a host with unusual settings: a crash reporter, floating-point traps, a decimal comma, another version of the
// modelling engine, no free key for thread-specific data, a small stack, and other threads that use the kernel at the same time. At
// the end, the host's own settings must be unchanged.
#include "solid/db3dSolid.h"

#include <atomic>
#include <cfenv>
#include <clocale>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <locale>
#include <thread>

#include <dlfcn.h>
#include <pthread.h>
#include <unistd.h>

// Stands for the host's other version of the engine: the program ends if the kernel calls this function instead of its own copy.
class TopoDS_Vertex;
struct BRep_Tool
{
  static double Tolerance(const TopoDS_Vertex&);
};
double BRep_Tool::Tolerance(const TopoDS_Vertex&)
{
  static const char text[] = "The kernel calls the engine of the host.\n";
  (void)!write(STDERR_FILENO, text, sizeof text - 1);
  _exit(4);
}

namespace {

constexpr int kFaults[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL};
constexpr int kTraps = FE_DIVBYZERO | FE_INVALID | FE_OVERFLOW;
constexpr size_t kStack = 1 << 20;

void reportCrash(int)
{
  static const char text[] = "The host's crash reporter: the drawing is lost.\n";
  (void)!write(STDERR_FILENO, text, sizeof text - 1);
  _exit(3);
}

struct Comma : std::numpunct<char>
{
  char do_decimal_point() const override { return ','; }
};

struct Client
{
  int (*main)(int, char**);
  int argc;
  char** argv;
  int status = -1;
};

void* run(void* data)
{
  Client& client = *static_cast<Client*>(data);
  feenableexcept(kTraps);
  client.status = client.main(client.argc, client.argv);
  if (fegetexcept() != kTraps)
  {
    std::fprintf(stderr, "other_host: the traps for floating point have changed\n");
    client.status = 1;
  }
  return nullptr;
}

// Measures a solid again and again while the client runs. The solid is made before the client starts, because tests count the
// bodies that exist. Whichever thread comes first loads the kernel.
void measure(std::atomic<int>& ready, const std::atomic<bool>& goesOn)
{
  VxDb3dSolid solid;
  double first = 0, area = 0;
  if (solid.createTorus(10, 3) || solid.getArea(first))
    std::abort();
  ++ready;
  while (goesOn)
  {
    if (solid.getArea(area) || area != first)
      std::abort();
    usleep(1000);   // leaves the processor to the client
  }
}

}   // namespace

extern "C" __attribute__((visibility("default"))) int clientMain(int argc, char** argv)
{
  void* const library = argc > 2 ? dlopen(argv[2], RTLD_LAZY | RTLD_GLOBAL) : nullptr;
  Client client{library ? reinterpret_cast<int (*)(int, char**)>(dlsym(library, "clientMain")) : nullptr, argc - 1,
                argv + 1};
  if (!client.main)
  {
    std::fprintf(stderr, "other_host: %s\n", argc > 2 ? dlerror() : "which client?");
    return 2;
  }
  for (const int fault : kFaults)
    std::signal(fault, reportCrash);
  for (pthread_key_t key; pthread_key_create(&key, nullptr) == 0;)
    ;
  std::locale::global(std::locale(std::locale::classic(), new Comma));
  std::setlocale(LC_NUMERIC, "de_DE.UTF-8");   // has no effect if the locale is not installed

  std::atomic<bool> goesOn{true};
  std::atomic<int> ready{0};
  std::thread others[2];
  for (std::thread& other : others)
    other = std::thread(measure, std::ref(ready), std::cref(goesOn));
  while (ready < 2)
    usleep(1000);
  pthread_attr_t small;
  pthread_attr_init(&small);
  pthread_attr_setstacksize(&small, kStack);
  pthread_t thread;
  if (pthread_create(&thread, &small, run, &client) == 0)
    pthread_join(thread, nullptr);
  goesOn = false;
  for (std::thread& other : others)
    other.join();

  for (const int fault : kFaults)
    if (std::signal(fault, SIG_DFL) != reportCrash)
    {
      std::fprintf(stderr, "other_host: the handler of signal %d is another one\n", fault);
      client.status = 1;
    }
  return client.status;
}
