// Counts by which methods the kernel's operations have reached their results, as its journal records them.
#pragma once

#include <map>
#include <string>
#include <vector>

constexpr double kLateRefusal = 4;   // seconds after which a refusal counts as late

class MethodCounts
{
public:
  MethodCounts();    // starts a journal in a folder of its own
  ~MethodCounts();   // deletes the folder
  MethodCounts(const MethodCounts&) = delete;
  MethodCounts& operator=(const MethodCounts&) = delete;

  std::vector<std::string> count(int seed);   // evaluates the journal since the last call, and returns it
  void print() const;

  // Returns the entries of whole operations that failed only after this time, each with its milliseconds and its
  // reason.
  static std::vector<std::string> lateRefusalsIn(const std::vector<std::string>& journal,
                                                 double seconds = kLateRefusal);

private:
  struct Method
  {
    int times = 0, first = 0;   // the seed with which it first succeeded
  };

  std::string m_folder;
  std::map<std::string, Method> m_methods;
};
