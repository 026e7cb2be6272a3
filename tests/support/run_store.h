// An empty run of korva in a directory of its own: run data store, option store and data manager started, the print
// file in "print".
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "datamanager/storage/md_files.h"
#include "datamanager/storage/settings.h"
#include "frame/messages.h"
#include "korva/store/linearisation.h"
#include "korva/store/options.h"
#include "korva/store/run_block.h"
#include "korva/store/run_data.h"
#include "korva/store/tanks.h"
#include "records/file.h"
#include "support/scratch_directory.h"

namespace korva {

class RunStore {
public:
    /// The driver starts the store itself; for its tests `started` is false.
    explicit RunStore(bool started = true) {
        option_store = {};
        RUNCOM = {};
        tanks.clear();
        linearised_drag = {};
        RDQCOM = {};
        datamanager::QDMPAR.IERR = 0;
        open(records::Open::fresh);
        frame::MESSAG(RUNCOM.print, 5, 3);
        if (started) {
            EXPECT_FALSE(WDSINI().failed());
        }
    }
    ~RunStore() {
        EXPECT_FALSE(datamanager::MACL02(0).failed());
        EXPECT_TRUE(records::unit(RUNCOM.print).close());
    }

    /// All that has been printed so far.
    std::string printed() {
        EXPECT_TRUE(records::unit(RUNCOM.print).close());
        open(records::Open::append);
        return file_text("print");
    }

private:
    ScratchDirectory directory_;

    void open(records::Open how) { EXPECT_TRUE(records::unit(RUNCOM.print).open("print", how)); }
};

/// Sets a logical option, as only the input step does in a run.
inline void set(Option option, bool on = true) { option_store.logicals[int(option)] = on; }

/// Puts a record into the run data store, new or in place of one of the same length.
inline void put_record(Record type, Keys keys, std::span<const real> values) {
    ASSERT_TRUE(PGHYD(Put::rewrite, type, keys, values).done()) << int(type);
}
inline void put_record(Record type, Keys keys, std::initializer_list<real> values) {
    put_record(type, keys, std::span<const real>(values.begin(), values.size()));
}
template <int Rows, int Cols>
void put_record(Record type, Keys keys, const Fixed<real, Rows, Cols>& values) {
    put_record(type, keys, values.values());
}
template <int Rows, int Cols>
void put_record(Record type, Keys keys, const Fixed<cplx, Rows, Cols>& values) {
    put_record(type, keys, reals(values));
}

/// A record of the run data store as it is, or as a vector or matrix: stored<Vec6c>(Record::motions, {1, 1, 1}).
inline std::vector<real> stored(Record type, Keys keys) {
    std::vector<real> values;
    EXPECT_TRUE(read_all(type, keys, values).done()) << int(type);
    return values;
}
template <class Matrix>
Matrix stored(Record type, Keys keys) {
    Matrix matrix;
    std::span<real> values;
    if constexpr (requires { reals(matrix); })
        values = reals(matrix);
    else
        values = matrix.values();
    EXPECT_TRUE(PGHYD(Get::record, type, keys, values).done()) << int(type);
    return matrix;
}

/// A matrix of the six motions with one value on its diagonal.
inline Mat6 diagonal(real value) { return value * Mat6::identity(); }

/// The words of a body or a model that stands so; its other words are 0.
inline std::vector<real> placed_by(const Mat4& transformation) {
    std::vector<real> words(placement::words);
    std::ranges::copy(transformation.a, words.begin() + placement::transformation);
    return words;
}

}  // namespace korva
