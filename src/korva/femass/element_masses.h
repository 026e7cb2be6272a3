// What each type of element weighs, for the motions of a rigid body.
//
// All shape functions carry such a motion exactly. So it is enough to know the points of an element's integration rule
// with their masses: weight times density times Jacobian (times thickness).
//
// Each routine reads what it needs to know of the element in the superelement that GEOCUR made current. Status -1: the
// element has no mass that could be told; a message may stand in the buffer or on the print file already.
#pragma once

#include <span>

#include "base/fixed.h"
#include "base/status.h"
#include "korva/femass/mass_matrix.h"

namespace korva {

/// An element of a superelement, in the axes of this one.
struct ElementData {
    int number = 0;           ///< internal
    int external_number = 0;  ///< of the user
    std::span<const int> node_numbers;
    std::span<const Vec3> nodes;
    real density = 0;  ///< 0 for types that bring their own
};

// Masses at nodes
Status MNODMS(const ElementData& element, Mat6d& mass);
/// The point mass of a node, at `at`. Status 1: there is none; -1: it can't be read, which a message told.
Status MPNTMS(int node, const Vec3& at, Mat6d& mass);

// Beams of two nodes and of three
Status MBEAM2(const ElementData& element, Mat6d& mass);
Status MBTSS(const ElementData& element, Mat6d& mass);

// Solids of 20, 8, 15, 10, 6 and 4 nodes
Status MIHEX(const ElementData& element, Mat6d& mass);
Status MLHEX(const ElementData& element, Mat6d& mass);
Status MIPRI(const ElementData& element, Mat6d& mass);
Status MITET(const ElementData& element, Mat6d& mass);
Status MTPRI(const ElementData& element, Mat6d& mass);
Status MTETR(const ElementData& element, Mat6d& mass);

// Flat shells of four and three nodes; those ending in AS have rotations about their normal
Status MFQUS(const ElementData& element, Mat6d& mass);
Status MFQAS(const ElementData& element, Mat6d& mass);
Status MFTRS(const ElementData& element, Mat6d& mass);
Status MFTAS(const ElementData& element, Mat6d& mass);

// Curved shells of 6 and 8 nodes, plain (MS) and in layers (ML)
Status MSCTS(const ElementData& element, Mat6d& mass);
Status MSCQS(const ElementData& element, Mat6d& mass);
Status MLCTS(const ElementData& element, Mat6d& mass);
Status MLCQS(const ElementData& element, Mat6d& mass);

}  // namespace korva
