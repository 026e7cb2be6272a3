// What an interface file holds.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "interfacefile/record_file.h"

/// The values of all records of a name.
inline std::vector<std::vector<real>> records_of(const std::string& name, const std::string& file_name,
                                                 records::Form form = records::Form::text) {
    std::vector<std::vector<real>> all;
    records::File file;
    EXPECT_TRUE(file.open(file_name, records::Open::read, form));
    interfacefile::RecordFile in(file);
    for (interfacefile::InterfaceRecord record; REDREC(in, record);)
        if (record.name == name) all.push_back(record.values);
    return all;
}
