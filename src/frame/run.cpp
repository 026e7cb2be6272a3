#include "frame/run.h"

#include <string>

#include "frame/ending.h"
#include "frame/files.h"
#include "frame/print_file.h"
#include "frame/site_configuration.h"
#include "frame/texts.h"

namespace frame {

namespace {

void INPOPN(int unit) {
    const std::string name = PUTGET("INPNAME");
    if (name.empty()) return;
    if (const IoStatus opened = OPNFIL(unit, "", name, "", records::Open::read); !opened)
        stop_for_file("Error opening " + name, opened);
}

/// What the site calls itself, in at most 80 characters; "," when it does not say.
std::string installation_text() {
    constexpr std::size_t length = 80;
    const ConfigurationValues words = CFGGET("GET", "INSTALLATION", 40);
    std::string text = words.values[0];
    for (int i = 1; i < words.found && text.size() + 1 < length; ++i) ADDTXT(text, 1, words.values[i]);
    return text.substr(0, length);
}

}  // namespace

void PRGINI(const Identity& identity, std::string_view banner) {
    PRGNAM(identity.program);
    (void)CFGRD(identity.program);  // a site needs no configuration
    PRTOPN(identity.program, STDUNI().print);
    INPOPN(STDUNI().input);
    BANNER(STDUNI().print, identity, banner);
    const std::string installation = installation_text();
    if (installation != ",") PUTGET("INSTALLATION", installation);
}

void PRGFIN() {
    const std::string name = print_file().path();
    const IoStatus closed = print_file().close();
    if (records::io::is_misfit(closed))
        tell_misfit(name, closed);
    else if (!closed)
        stop_for_file("Error writing " + name, closed);
}

}  // namespace frame
