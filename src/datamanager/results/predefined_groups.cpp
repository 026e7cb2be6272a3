// The groups whose kind is known before any record is read. What their records are is told by the catalogue of
// interfacefile/catalogue.cpp, which lists most of them too: a new record goes into both.
#include <algorithm>
#include <unordered_map>

#include "datamanager/results/groups.h"

namespace datamanager {

namespace {

// `code` is what GroupKind is made from, the same number that read_header takes from a header in a
// file. The names point to string literals and need no owner.
struct Kind {
    int code;
    std::vector<std::string_view> names;
};

// Names are compared by their first 8 characters, filled with blanks, so a new one has to differ
// from all others within these.
const Kind predefined[] = {
    {0, {"CPDATA", "GGELDES", "CADATA", "ASTR", "RSUMMASS"}},
    {1, {"HIERARCH", "HSUPTRAN", "HSUPSTAT", "AMDFREQ",  "SCONCEPT", "SCONMESH", "SCONPLIS",
         "SPROSELE", "SPROSECT", "SPROMATR", "SPROSEGM", "SPROHYDR", "SPROCODE", "SPROORIE",
         "SPROECCE", "SPROPILE", "SPROSOIL", "RSUMLOAD", "RSUMREAC", "WDRESREF", "GPBODCAR"}},
    {2, {"W1PANEL", "W1VELOCI", "W1ACCELE", "RVFATDAM", "AMATRIX"}},
    {3, {"AMDSTIFF", "AMDMASS", "AMDDAMP", "AMDLOAD", "GSETMEMB", "AMDDISP", "AMDACCL", "AMDVELO"}},
    {20, {"IDENT",   "GBEAMG",  "GIORH",  "GUSYI",   "GCHAN",   "GBOX",    "GPIPE",   "GBARM",   "GTONP",
          "MISOSEL", "MISOPL",  "MISOHL", "MISOHNL", "MISOEML", "MISOAL",  "MORSMEL", "MORSSEL", "MAXSPR",
          "MAXDMP",  "MGSPRNG", "MGDAMP", "GLMASS",  "BROT",    "MORSSOL", "ACFD",    "GDOBO",   "GLSEC",
          "GIORHR",  "GCHANR",  "GLSECR", "MSHGLSP", "MGLMASS", "MGLDAMP", "MGMASS",  "MCNT"}},
    {21, {"GCOORD",  "GELREF1",  "GELTH",    "ADDATA",   "BNBCD",   "BQDP",     "BNDOF",  "BNTRCOS", "GELMNT2",
          "GELINT",  "GCROINT",  "GECCEN",   "GUNIVEC",  "GELSTRP", "BELFIX",   "MTRSOL", "MTRMEL",  "MTRSEL",
          "GSLAYER", "GSLPLATE", "GSLSTIFF", "GSEPSPEC", "GECC",    "GSLSOLID", "BRIGDI", "BRIGVE"}},
    {22, {"AME", "BSELL", "BNWALO", "BEWALO1"}},
    {31, {"GNODE", "GELMNT1", "BEMASS1", "BEDRAG1"}},
    {40, {"DATE", "TEXT"}},
    {41,
     {"TDNODE", "TDELEM", "TDRESREF", "TDSERIES", "TDSUPNAM", "TDSETNAM", "TDLOAD", "TDSECT", "TDMATER", "TSLAYER",
      "TDSCONC", "TDFATDAM"}},
    {51, {"BLDEP", "BNMASS", "BGRAV", "BRIGAC", "BNIEQ"}},
    {52,
     {"BNDISPL", "BNLOAD", "BEUSLO", "BEUVLO", "BELLO2", "BELOAD1", "BEISTE", "BNTEMP", "BNINCO", "BNACCLO", "BELLAX",
      "BNLOAX"}},
};

// Turns the rows into a map from name key to kind. If a name stood in two rows, emplace would keep
// the first and the later code would have no effect.
std::unordered_map<std::uint64_t, GroupKind> by_name() {
    std::unordered_map<std::uint64_t, GroupKind> kinds;
    for (const Kind& kind : predefined)
        for (std::string_view name : kind.names) kinds.emplace(name_key(name), GroupKind(kind.code));
    return kinds;
}

}  // namespace

std::optional<GroupKind> predefined_group(std::string_view name) {
    // Built on the first call and kept for the rest of the run. `predefined` has to be filled by
    // then, so no static object elsewhere should call this while the program starts.
    static const auto kinds = by_name();
    const auto found = kinds.find(name_key(name));
    // An unlisted name is a normal answer and not an error: "DATE" gives the kind with code 40, an
    // unlisted name gives an empty optional.
    return found == kinds.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace datamanager
