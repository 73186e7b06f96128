// What the two checkers share: the library under test, the options, and a run that survives crashes.
#pragma once
#include <csignal>
#include <cstdio>
#include <cstring>
#include <functional>
#include <set>

#include <dlfcn.h>
#include <malloc.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "config.h"
#include "kro.h"

namespace model {

// ---- the library --------------------------------------------------------------------------------------
// clang-format off
#define LIBRARY_FUNCTIONS(use)                                                                            \
  use(Initialize) use(Finalize) use(GetVersion) use(CreateEncoder) use(ConfigureEncoder) use(EncodeFrame) \
  use(DeleteEncoder) use(CreateDecoder) use(ConfigureDecoder) use(DecodeFrame) use(DeleteDecoder)         \
  use(GetCompressedBufferSize) use(GetUncompressedBufferSize) use(GetInfoFromCompressedFrame) use(GetErrorString)
// clang-format on

struct Library {
// The pointer types are taken from the header's declarations, so a changed signature there reaches
// these members without further edits. The list above is used three times: to declare, to link and
// to look up.
#define DECLARE(name) decltype(&KRO_##name) name;
  LIBRARY_FUNCTIONS(DECLARE)
#undef DECLARE

  // The one that the program is linked with.
  Library() {
#define LINK(name) name = KRO_##name;
    LIBRARY_FUNCTIONS(LINK)
#undef LINK
  }
  // RTLD_NOW makes an unresolved symbol fail here and not in the middle of a test. RTLD_LOCAL
  // keeps the symbols of the opened library out of the lookup of others. The handle is never
  // closed, so the pointers stay valid until the program ends.
  explicit Library(const std::string &path) {
    void *handle = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!handle) throw std::runtime_error(dlerror());
    // The target type is deduced from the member that is passed in. A single missing export is an
    // error, so a constructed Library has no null pointers.
    const auto find = [&](const char *name, auto &function) {
      function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(dlsym(handle, name));
      if (!function) throw std::runtime_error(path + " does not export " + name);
    };
#define FIND(name) find("KRO_" #name, name);
    LIBRARY_FUNCTIONS(FIND)
#undef FIND
  }
  int createDecoder(const Config &c, uint32_t threads, _KRO_Decoder **decoder) const {
    return CreateDecoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.resolution,
                         c.fieldOrder, c.rowBytes, c.interFieldGap, threads, c.width, c.height, decoder);
  }
  int configureDecoder(const Config &c, uint32_t threads, _KRO_Decoder *decoder) const {
    return ConfigureDecoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.resolution,
                            c.fieldOrder, c.rowBytes, c.interFieldGap, threads, c.width, c.height, decoder);
  }
  // Unlike the decoder, the encoder takes no resolution, so configurations that differ in
  // resolution alone create the same encoder.
  int createEncoder(const Config &c, uint32_t threads, _KRO_Encoder **encoder) const {
    return CreateEncoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.fieldOrder,
                         c.rowBytes, c.interFieldGap, threads, c.width, c.height, encoder);
  }
  int configureEncoder(const Config &c, uint32_t threads, _KRO_Encoder *encoder) const {
    return ConfigureEncoder(c.id, c.componentType, c.colorVolumeFlag, c.componentOrder, c.rasterMode, c.fieldOrder,
                            c.rowBytes, c.interFieldGap, threads, c.width, c.height, encoder);
  }
  uint32_t rasterSize(const Config &c) const {
    return uint32_t(GetUncompressedBufferSize(c.id, c.componentType, c.componentOrder, c.rasterMode, c.resolution,
                                              c.fieldOrder, c.rowBytes, c.interFieldGap, c.width, c.height));
  }
};
// Null until runChecker sets it, and valid only while runChecker's body runs, since it points at a
// local there.
inline const Library *library;

// A copy that ends where readable memory ends. Whole pages also begin where it begins.
class GuardedBytes {
 public:
  // The whole range is reserved without access, then the middle is opened, which leaves a closed
  // page at either end. For 5000 bytes, two pages are opened and the data starts 3192 bytes into
  // them, so that the last byte touches the closed page and reading one further crashes.
  explicit GuardedBytes(const std::vector<uint8_t> &bytes) : size(bytes.size()) {
    const size_t pages = (size + page - 1) / page * page;
    mapped = pages + 2 * page;
    start = static_cast<uint8_t *>(mmap(nullptr, mapped, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
    // The mapping is tested first, so mprotect never sees a failed address.
    if (start == MAP_FAILED || mprotect(start + page, pages, PROT_READ | PROT_WRITE))
      throw std::runtime_error("no memory for a guarded buffer");
    std::copy(bytes.begin(), bytes.end(), data());
  }
  // A copy would unmap the same pages a second time.
  GuardedBytes(const GuardedBytes &) = delete;
  ~GuardedBytes() { munmap(start, mapped); }
  // Counted back from the closing page, so the address has no particular alignment unless the size
  // has it. With no bytes at all it is the closing page itself.
  uint8_t *data() const { return start + mapped - page - size; }

 private:
  static constexpr size_t page = 4096;
  size_t size, mapped;
  uint8_t *start;
};

// ---- options ------------------------------------------------------------------------------------------
struct Options {
  // An empty `only` selects everything.
  std::string library, only, pictures;
  uint32_t seed = 1;
  size_t jobs = 1;
  bool quick = false;
  double allowance = 0;  // dB below the simple encoder
};
inline Options options;

inline void readOptions(int count, char **arguments) {
  for (int i = 1; i < count; ++i) {
    const std::string name = arguments[i];
    // Moves i on to the value, so the loop does not take it for an option of its own. It is called
    // only by options that have a value.
    const auto value = [&] {
      if (++i == count) throw std::runtime_error(name + " needs a value");
      return std::string(arguments[i]);
    };
    // A number that cannot be read makes stoul or stod throw, which runChecker reports like any
    // other error. The first argument without a dash is the library; a second one is rejected as
    // unknown.
    if (name == "--seed")
      options.seed = uint32_t(std::stoul(value()));
    else if (name == "--jobs")
      options.jobs = std::stoul(value());
    else if (name == "--only")
      options.only = value();
    else if (name == "--pictures")
      options.pictures = value();
    else if (name == "--allow")
      options.allowance = std::stod(value());
    else if (name == "--quick")
      options.quick = true;
    else if (options.library.empty() && name[0] != '-')
      options.library = name;
    else
      throw std::runtime_error("unknown option " + name);
  }
  if (options.library.empty())
    throw std::runtime_error(std::string(arguments[0]) +
                             " library.so [--quick] [--only ID|LAYOUT] [--seed N] [--jobs N] [--pictures FOLDER]");
  // Without a slash, dlopen would look in the system's library folders and not in the current one.
  if (options.library.find('/') == std::string::npos) options.library = "./" + options.library;
}

// ---- names and choices --------------------------------------------------------------------------------

// What a configuration has in common with others: the groups in which faults are reported, and what --only takes.
inline std::vector<std::string> traits(const Config &c) {
  const Record r = findRecord(c.id, int(c.width), int(c.height));
  const std::string layout = layoutName(c);
  const std::string source = r.codedRGB ? "4:4:4 coding" : resampled(c, r) ? "resampled 4:2:2 coding" : "4:2:2 coding";
  const std::string size = c.resolution == 1 ? "full size" : c.resolution == 2 ? "half size" : "quarter size";
  const std::string lines = c.fieldOrder == fieldsInterleaved ? "interleaved fields"
                            : c.fieldOrder == fieldsStacked   ? "stacked fields"
                            : c.fieldOrder == wholeFrame      ? "whole frame"
                            : fieldOf(c)                      ? "second field"
                                                              : "first field";
  // The positions matter: describe() picks the ID, the lines and the layout by index. Every
  // configuration has "(all)", which run() relies on to find a group for leftover failures.
  return {"(all)",
          std::to_string(c.id),
          layout + ", " + source,
          lines + (r.fieldPictures ? " of field pictures, " : ", ") + (resampled(c, r) ? "resampled, " : "") + size,
          layout,
          lines,
          layout.substr(0, layout.find(' ')),
          layout.substr(layout.find(' ') + 1),
          size,
          std::to_string(codedDepth(c, r)) + "-bit samples, " + source + ", " + size};
}

inline std::string describe(const Config &c) {
  const std::vector<std::string> t = traits(c);
  std::string text = t[1] + " " + t[4] + ", " + t[3];
  const std::pair<const char *, uint32_t> numbers[] = {{"mode", c.rasterMode},    {"flag", c.colorVolumeFlag},
                                                       {"row bytes", c.rowBytes}, {"gap", c.interFieldGap},
                                                       {"width", c.width},        {"height", c.height}};
  // Zeros are left out, so the text names only the numbers that are set.
  for (const auto &[name, value] : numbers)
    if (value) text += std::string(", ") + name + " " + std::to_string(value);
  return text;
}

// Those that --only names.
inline std::vector<Config> selected(std::vector<Config> configs) {
  // A trait has to match as a whole: "half size" selects something, "half" does not.
  std::erase_if(configs, [](const Config &c) {
    const std::vector<std::string> t = traits(c);
    return !options.only.empty() && !std::count(t.begin(), t.end(), options.only);
  });
  if (configs.empty()) throw std::runtime_error("nothing is named " + options.only);
  return configs;
}

// The sort is stable, so configurations of equal size keep their order and runs stay repeatable.
inline std::vector<Config> smallestFirst(std::vector<Config> configs) {
  std::stable_sort(configs.begin(), configs.end(),
                   [](const Config &a, const Config &b) { return rasterSize(a) < rasterSize(b); });
  return configs;
}

// The smallest pictures that show every trait.
inline std::vector<Config> representatives(const std::vector<Config> &configs) {
  // Goes from small to large and keeps a configuration only if it shows a trait not seen before.
  // Each trait is therefore first met in one of its smallest pictures.
  std::set<std::string> seen;
  std::vector<Config> chosen;
  for (const Config &c : smallestFirst(configs)) {
    const size_t before = seen.size();
    for (const std::string &trait : traits(c)) seen.insert(trait);
    if (seen.size() > before) chosen.push_back(c);
  }
  // Sorting by ID brings each ID's configurations together, which run() needs to print one remark
  // for each. Within an ID they stay ordered by size.
  std::stable_sort(chosen.begin(), chosen.end(), [](const Config &a, const Config &b) { return a.id < b.id; });
  return chosen;
}

// One configuration of each ID, in various layouts.
inline std::vector<Config> oneOfEachID(const std::vector<Config> &configs) {
  std::map<uint32_t, std::vector<Config>> groups;
  for (const Config &c : configs) groups[c.id].push_back(c);
  std::vector<Config> chosen;
  // The ID enters the index so that neighbours get different layouts, and the seed shifts them
  // all. With seed 1 and groups of ten, 1271 takes number 8898 % 10 = 8 and 1272 takes number 5.
  for (const auto &[id, group] : groups) chosen.push_back(group[(id * 7 + options.seed) % group.size()]);
  return chosen;
}

// ---- running ------------------------------------------------------------------------------------------
struct Outcome {
  // The order counts: anything above `running` is finished. `waiting` is zero, which is what fresh
  // anonymous memory holds.
  enum State { waiting, running, passed, failed } state;
  // A plain array because it is written in one process and read in another; a std::string would
  // point into the child's own heap.
  char text[400];  // the fault, or a remark
};
using Fault = std::runtime_error;

// Both values must have the same type, so a signed result is not silently compared with an
// unsigned one.
template <class Number>
void demand(const std::string &what, Number got, Number expected) {
  if (got != expected) throw Fault(what + " " + std::to_string(got) + ", not " + std::to_string(expected));
}

// A test throws a Fault, or returns a remark, of which one for each ID is printed.
using Test = std::function<std::string(const Config &)>;

// Runs a test on every configuration, in child processes: a crash or a hang costs one configuration.
inline std::vector<Outcome> outcomesOf(const std::vector<Config> &configs, size_t jobs, const Test &test) {
  const size_t bytes = configs.size() * sizeof(Outcome);
  // Shared, so that the parent sees what its children write, including what they wrote before a
  // crash.
  void *shared = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
  if (shared == MAP_FAILED) throw std::runtime_error("no shared memory");
  Outcome *outcomes = static_cast<Outcome *>(shared);
  // The text goes first and the state last, so a child killed in between still counts as running.
  // Text beyond 399 characters is cut.
  const auto finish = [&](size_t i, Outcome::State state, const std::string &text) {
    std::snprintf(outcomes[i].text, sizeof outcomes[i].text, "%s", text.c_str());
    outcomes[i].state = state;
  };
  // A half-open range of configurations that one child works through in order.
  struct Share {
    size_t next, end;
  };
  std::map<pid_t, Share> children;
  const auto start = [&](Share share) {
    // Output still in the buffer would be copied into the child and could then appear twice.
    std::fflush(stdout);
    const pid_t child = fork();
    if (child < 0) throw std::runtime_error("cannot start a process");
    if (child) {
      children[child] = share;
      return;
    }
    mallopt(M_MMAP_THRESHOLD, 1 << 30), mallopt(M_TRIM_THRESHOLD, 1 << 30);  // or else most time goes into new pages
    for (size_t i = share.next; i < share.end; ++i) {
      outcomes[i].state = Outcome::running;
      // Starts the 120 seconds afresh for each configuration. Nothing handles the signal here, so
      // by default it ends the child, and the parent sees SIGALRM.
      alarm(120);
      try {
        finish(i, Outcome::passed, test(configs[i]));
      } catch (const std::exception &fault) {
        finish(i, Outcome::failed, fault.what());
      }
    }
    // Leaves without running the parent's exit handlers and destructors, and keeps the child from
    // returning into the loop that starts the others.
    _exit(0);
  };
  // The products are divided last, so the shares differ by one at most: ten configurations and
  // four jobs give 0-2, 2-5, 5-7 and 7-10. An empty share is harmless, as its child ends at once.
  for (size_t k = 0; k < jobs; ++k) start({k * configs.size() / jobs, (k + 1) * configs.size() / jobs});
  while (!children.empty()) {
    int how = 0;
    const auto ended = children.find(wait(&how));
    // Skips what the child finished; the first one left is where it died. If a child with share
    // 5-10 crashes in 7, then 5 and 6 keep their results, 7 is marked failed and a new child takes
    // 8-10.
    Share share = ended->second;
    children.erase(ended);
    while (share.next < share.end && outcomes[share.next].state > Outcome::running) ++share.next;
    // Everything in the share has a result, so it does not matter how the child ended.
    if (share.next == share.end) continue;
    finish(share.next++, Outcome::failed,
           !WIFSIGNALED(how)          ? "the process ended"
           : WTERMSIG(how) == SIGALRM ? "hangs"
                                      : std::string("crashes: ") + strsignal(WTERMSIG(how)));
    start(share);
  }
  const std::vector<Outcome> result(outcomes, outcomes + configs.size());
  munmap(shared, bytes);
  return result;
}

// Runs a test and prints one line for each group of failures, named by the trait that explains most of them.
inline void run(const std::vector<Config> &configs, size_t jobs, const Test &test, size_t &passed, size_t &failed) {
  const std::vector<Outcome> outcomes = outcomesOf(configs, jobs, test);
  std::vector<size_t> open;
  std::map<std::string, int> testedWith, passedWith;
  // A remark is printed only at the first configuration of an ID, and only if that one passed.
  // This compares neighbours, so the configurations must arrive grouped by ID.
  for (size_t i = 0; i < configs.size(); ++i) {
    const bool good = outcomes[i].state == Outcome::passed;
    if (!good)
      open.push_back(i);
    else if (outcomes[i].text[0] && (i == 0 || configs[i].id != configs[i - 1].id))
      std::printf("%s: %s\n", describe(configs[i]).c_str(), outcomes[i].text);
    for (const std::string &trait : traits(configs[i])) ++testedWith[trait], passedWith[trait] += good;
  }
  failed += open.size();
  passed += configs.size() - open.size();
  while (!open.empty()) {
    std::map<std::string, std::vector<size_t>> groups;
    for (size_t i : open)
      for (const std::string &trait : traits(configs[i])) groups[trait].push_back(i);
    // Failures count for a trait and passes against it, so a trait that fails throughout beats a
    // larger one that mostly works: 6 failures without a pass weigh 6, 10 failures with 90 passes
    // weigh -80. The cast keeps the difference signed.
    const auto weight = [&](const auto &group) { return int(group.second.size()) - passedWith[group.first]; };
    auto best = std::max_element(groups.begin(), groups.end(),
                                 [&](const auto &a, const auto &b) { return weight(a) < weight(b); });
    // With 20 failures open, a group of 4 is too small and everything left goes into one line; a
    // group of 5 still gets its own.
    if (best->second.size() * 4 < open.size()) best = groups.find("(all)");  // nothing in common: one line for the rest
    const auto &[trait, members] = *best;
    // The first number counts only failures that no earlier line has covered, while the second
    // counts every configuration tested with the trait.
    std::printf("%s: %zu of %d fail. %s: %s\n", trait.c_str(), members.size(), testedWith[trait],
                describe(configs[members.front()]).c_str(), outcomes[members.front()].text);
    // The chosen group has at least one member, so each round shrinks the list and the loop ends.
    std::erase_if(open, [&members = members](size_t i) { return std::count(members.begin(), members.end(), i); });
  }
}

// The frame of main(): `body` gets the counters of what passed and failed.
inline int runChecker(int count, char **arguments, const std::function<void(size_t &, size_t &)> &body) try {
  // The try block spans the whole function, so bad options, a library that does not load and
  // errors in the body all end with 2. Otherwise the result is 0 if everything passed and 1 if
  // something failed.
  readOptions(count, arguments);
  const Library opened(options.library);
  library = &opened;
  // Done once before the body runs, so children forked there inherit an initialised library.
  demand("initialisation returns", library->Initialize(), 0);
  size_t passed = 0, failed = 0;
  // run() adds to the counters instead of setting them, so a body can call it several times and
  // get one total.
  body(passed, failed);
  std::printf("%zu passed, %zu failed\n", passed, failed);
  return failed != 0;
} catch (const std::exception &error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 2;
}

}  // namespace model
