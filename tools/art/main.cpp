// art <project folder> <target folder> [subject ...]: paints what is missing or out of date, or just those
// subjects.
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <iostream>
#include <mutex>
#include <set>
#include <thread>
#include <utility>

#include "Art.h"
#include "base/Crypto.h"

namespace {

// One line of text that changes whenever an input of the subject does.
std::string Fingerprint(const Path& source, const Subject& subject) {
  std::vector<Path> files;
  for (const std::string& input : subject.inputs) {
    const Path path = source / input;
    if (!std::filesystem::is_directory(path)) {
      files.push_back(path);
      continue;
    }
    for (const auto& entry : std::filesystem::recursive_directory_iterator(path)) {
      if (entry.is_regular_file()) files.push_back(entry.path());
    }
  }
  std::sort(files.begin(), files.end());
  std::string all;
  for (const Path& file : files) {
    all +=
        std::filesystem::relative(file, source).string() + '\n' + Sha256(ReadFile(file).value_or("missing"));
  }
  return ToHex(Sha256(all));
}

// All jobs on all cores. The first error ends the program, because a half-painted game must not be built.
void Run(std::vector<std::function<void()>> jobs) {
  std::atomic<size_t> next = 0, done = 0;
  std::mutex gate;
  std::set<std::string> errors;
  std::vector<std::thread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) {
    workers.emplace_back([&] {
      for (size_t job = next++; job < jobs.size(); job = next++) {
        try {
          std::exchange(jobs[job], nullptr)();  // what no other job needs goes with it
        } catch (const std::exception& error) {
          const std::lock_guard lock(gate);
          errors.insert(error.what());
        }
        // A fresh machine paints for minutes.
        if (const size_t now = ++done; now * 10 / jobs.size() > (now - 1) * 10 / jobs.size())
          std::cout << now * 100 / jobs.size() << " % " << std::flush;
      }
    });
  }
  for (std::thread& worker : workers) worker.join();
  if (!jobs.empty()) std::cout << '\n';
  if (errors.empty()) return;
  for (const std::string& error : errors) std::cerr << "art: " << error << '\n';
  std::exit(1);
}

}  // namespace

int main(int count, char** words) try {
  if (count < 3) {
    std::cerr << "usage: art <project folder> <target folder> [subject ...]\n";
    return 2;
  }
  const Path source = words[1], target = words[2];
  const std::set<std::string> wanted(words + 3, words + count);
  const ArtFolder folder(source, target);

  std::vector<Subject> subjects;
  for (const auto& family : {WorldSubjects(), InterfaceSubjects(), GoodsSubjects(), SoundSubjects()}) {
    subjects.insert(subjects.end(), family.begin(), family.end());
  }
  std::vector<std::pair<Path, std::string>> stamps;
  for (const bool isLast : {false, true}) {
    std::vector<std::function<void()>> jobs;
    for (const Subject& subject : subjects) {
      if (subject.comesLast != isLast) continue;
      const Path stamp = target / ".stamps" / subject.name;
      const std::string fingerprint = Fingerprint(source, subject);
      if (wanted.empty() ? ReadFile(stamp) == fingerprint : !wanted.contains(subject.name)) continue;
      std::filesystem::remove(stamp);  // it must not speak for what is half painted, whatever becomes of that
      const auto more = subject.jobs(folder);
      jobs.insert(jobs.end(), more.begin(), more.end());
      stamps.emplace_back(stamp, fingerprint);
    }
    Run(std::move(jobs));
  }
  std::filesystem::create_directories(target / ".stamps");
  // After a power cut no stamp may speak for pictures that have lost their content.
  if (!stamps.empty()) sync();
  for (const auto& [stamp, fingerprint] : stamps) WriteFile(stamp, fingerprint);
  return 0;
} catch (const std::exception& error) {
  std::cerr << "art: " << error.what() << '\n';
  return 1;
}
