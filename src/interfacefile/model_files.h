// The files of a model made of superelements, and the scratch database that they are read into.
//
//     form   file of type 12        of its occurrence 3
//     FEM    T12.FEM, loads L12.FEM (the same for all)
//     KIF    R12.KIF                R12H3.KIF                results, as cards
//     KIU    R12.KIU                R12H3.KIU                results, unformatted
//
// Each file is read once, into a selection of its own; the top has selection 1.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/status.h"
#include "interfacefile/hierarchy.h"
#include "records/file.h"

namespace interfacefile {

enum class ModelForm { FEM, KIF, KIU };

/// Where the files of a model are, and which.
struct ModelSource {
    std::string directory;  ///< stands in front of all names
    ModelForm form = ModelForm::FEM;
    bool with_loads = false;  ///< FEM: the load files too
};

struct ModelDatabase {
    int file = 0;  ///< its MD-file; 0: none is open
    Hierarchy hierarchy;
    std::vector<SuperelementOutline> outlines;  ///< of selection 1, 2, ...
    std::map<int, int> selections;              ///< of the types whose files were read; 0: that failed
};
/// The model in hand. Its file is the input and output of the data manager while models are read.
extern ModelDatabase model_database;

/// Reads a model with all superelements that stand in it, and finds out how they stand. Status 1: the file of the top
/// tells that itself, and only that one was read; -1: something is missing or wrong, which a message told.
Status KIFHIR(const ModelSource& source, int superelement);
/// Reads the top. Below 1 the directory is the name of its file, without extension. Status -1: a message told why not.
Status KIFREH(const ModelSource& source, int superelement);
/// Reads the file of a superelement type, for this occurrence. Status -1: as above.
Status KIFRET(const ModelSource& source, int ref, int type, int& selection);
/// Adds the load file of a type to the records of a selection. Status 1: there is none; -1: it can't be read to its
/// end.
Status KIFLFL(std::string_view directory, int type, int selection);
/// Reads the files of these superelements and settles their placements. One that can't be read stays empty. Status -3:
/// a placement can't be told.
Status KIFKIZ(const ModelSource& source, const std::vector<int>& list);

/// Opens the model file `name`12.FEM for reading; without a number, `name`.FEM. `path` tells where.
IoStatus KIFFEM(std::string_view directory, std::string_view name, int number, records::File& file, std::string& path);
/// Name of the results file of an occurrence. Status -2, -3: reference or type is not positive.
Status KIFRNM(int ref, int type, std::string& name);

}  // namespace interfacefile
