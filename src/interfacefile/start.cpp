/*
 * Starts the toolkit and keeps the table of file extensions. KIFTOL announces the version, sets
 * the data manager's switches and print unit, and calls start, which checks the request and opens
 * the storage. The count behind CNTGET rises after success alone, so a failed start can be tried
 * again, while a call after a good one returns at once. KIFEXT reads the table and can change it
 * for later calls.
 */
#include "interfacefile/start.h"

#include <utility>

#include "datamanager/storage/settings.h"
#include "frame/messages.h"
#include "frame/texts.h"
#include "frame/versions.h"

namespace interfacefile {

using frame::MSGPUT;
using frame::MSGUSE;

namespace {

constexpr int max_md_files = 99;

std::pair<std::string_view, std::string> extensions[] = {
    {"FEM", ".FEM"}, {"KIF", ".KIF"}, {"KIU", ".KIU"}, {"KIZ", ".KIZ"}};

Status refused(Status status, std::initializer_list<std::string_view> reasons) {
    MSGPUT("*****    KIFTOOL ACCESS IS REFUSED      *****");
    for (const std::string_view reason : reasons) MSGPUT(reason);
    return status;
}

// Takes the request by value, as it may raise cd_arrays; the caller's copy stays as it was.
Status start(datamanager::StorageStart storage) {
    const int files = int(storage.md_files.size());
    if (files > max_md_files) {
        const Status status = refused(Status{-1}, {"*****   TOO MANY MD-FILES SPECIFIED     *****",
                                                   "*****      NMD= $$$$$$$, MAX= $$$$$     *****"});
        // These fill the $ fields of the last text in order: NMD, then MAX.
        frame::MSGIFL(files);
        frame::MSGIFL(max_md_files);
        return status;
    }
    if (storage.cd_arrays == 10) storage.cd_arrays = 30;
    const Status status = datamanager::OPEN00(storage);
    if (!status.failed()) return {};
    return refused(status,
                   {"*****    CANNOT INITIATE I/O SYSTEM     *****", "*****        (  DORIAX/QDM  )           *****"});
}

}  // namespace

Status KIFTOL(int print_unit, const datamanager::StorageStart& storage) {
    if (frame::CNTGET() > 0) return {};
    frame::MESSAG(print_unit, 5, 2);
    const frame::Identity own = KIFVER();
    frame::issue({"Kiftool    version $$$$$$$$ $$$$$$$$$$$"}, {own.version, own.released});
    frame::issue({" "});

    datamanager::Settings& settings = datamanager::QDMPAR;
    settings.IPSWCD = settings.IPSWMD = settings.IPSWAL = settings.IPSWSA = -1;
    settings.IW = print_unit;
    const Status status = start(storage);
    if (status.done()) {
        frame::CNTINC();
        return status;
    }
    MSGUSE(0);
    frame::issue({"ERROR RETURN FROM KIFTOL, ERROR FLAG = $$$$$$ "}, {status.code}, 2);
    return status;
}

frame::Identity KIFVER() {
    return {.program = "KIFTOOLD",
            .title = "Virna Interface File Toolkit",
            .version = "8.3-09",
            .update = " ",
            .notes = " ",
            .released = frame::release_date(__DATE__)};
}

std::string KIFEXT(std::string_view form, std::string_view extension) {
    for (const auto& [name, current] : extensions)
        if (form.starts_with(name)) return current;
    // "SET-KIF" with ".NEW" ends up here, stores .NEW in KIF's entry and returns it. The
    // starts_with test must come first, since substr(4) throws on a form of fewer than four
    // characters.
    for (auto& [name, current] : extensions)
        if (form.starts_with("SET-") && frame::trimmed(form.substr(4)) == name)
            return current = frame::trimmed(extension.substr(0, 20));
    MSGPUT("KIFEXT called with unknown file type:");
    frame::MSGTXT(1, form);
    MSGUSE(5);
    return {};
}

}  // namespace interfacefile
