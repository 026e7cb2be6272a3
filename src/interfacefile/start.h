// Start of the interface-file toolkit and, with it, of the data manager; and the extensions of interface files.
#pragma once

#include <string>
#include <string_view>

#include "base/status.h"
#include "datamanager/storage/start.h"
#include "frame/process.h"

namespace interfacefile {

/// Starts the toolkit and the data manager. The messages of the program go to `print_unit` from here on, with level 2
/// as the highest. Who asks for ten CD-arrays gets 30. A second call does nothing. Status -1: more than 99 MD-files;
/// else that of the data manager.
Status KIFTOL(int print_unit, const datamanager::StorageStart& storage);

/// Name, version and date of the toolkit.
frame::Identity KIFVER();

/// Extension of a form of interface files, by the first three letters of `form`: FEM models, KIF cards, KIU unformatted
/// records, KIZ direct access. "SET-KIF" and the like give the form another one for the rest of the run.
std::string KIFEXT(std::string_view form, std::string_view extension = {});

}  // namespace interfacefile
