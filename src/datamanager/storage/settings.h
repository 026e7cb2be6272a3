// Settings of the storage layer QDM, by the short names that its users know, and its error flag.
#pragma once

#include <string_view>

namespace datamanager {

/// The parameter block. The main program sets what it needs before OPEN00 starts the layer.
struct Settings {
    /// The error flag IERQDM: the status of the last call, or the first negative one since the flag was cleared. While
    /// it is negative, transfers and allocations do nothing. Set it to 0 to go on after an error.
    int IERR = 0;
    int IW = 6;           ///< print unit
    int MAXSUB = 36;      ///< submatrix size of the matrix operations
    int NWORK = 20000;    ///< real work area, words
    int NIWORK = 7500;    ///< integer work area, words; bounds the records of save-files
    int IPSW[10] = {};    ///< print switches IPSW01 to IPSW09 at 1 to 9: 1 matrix operations, 8 statistics
    int IPSWCD = 0;       ///< print switches: below 0 nothing, from 0 on what is opened, above that traces.
    int IPSWMD = 0;       ///<   CD-arrays, MD-files,
    int IPSWAL = 0;       ///<   allocation and start,
    int IPSWSA = 0;       ///<   save-files
    int LENGT = 1000000;  ///< buffer area, words; only kept and reported, as LENEXT
    int LENEXT = 0;
    int NWR = 1024;                             ///< words of a sector, the piece in which files are buffered
    int NMDF = 0, NSF = 0, NCDF = 0, NCDA = 0;  ///< numbers of MD-files, save-files, CD-files and CD-arrays
    int NWS = 1;
    int NIPRL = 1;  ///< precision of files that are opened: words a value
    int NBYIN = 4;  ///< bytes a word
    bool LMASY = false, LASY = false;
    bool LZERO = true;  ///< new file space is filled with IZERO
    int IZERO = 0;
    int DIRTRA = 16000;  ///< transfers of this many words pass by the buffers
    int FSAVE = 0;
    int NSPI = 1;  ///< words an integer takes in files
    int MEMA = 0, MEMH = 0, MEMR = 0, MEMP = 0, MEMV = 0;
};
extern Settings QDMPAR;

/// Sets (`op` 1) or gets (`op` 2) a setting by its name. Faults are printed, and change nothing.
void IQDM00(std::string_view name, int& value, int op);

}  // namespace datamanager
