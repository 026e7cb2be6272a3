/*
 * Loads models from interface files with GEOKIZ and then GEOSET, and checks what the GEO queries
 * tell about them. Several tests share totals(), which selects each occurrence with GEOCUR, walks
 * its elements and nodes and sums volume, mass, centre and extent for comparison with a known box.
 * Other tests rewrite the copied files first, to give the hierarchy, the format or the contents
 * another form. Queries that end the run, and files with damaged cards, are tried in a child
 * process.
 */
#include "interfacefile/model.h"

#include <algorithm>
#include <sstream>

#include "datamanager/layer_fixture.h"
#include "datamanager/results/results.h"
#include "interfacefile/element_faces.h"
#include "interfacefile/properties.h"
#include "model_cards.h"
#include "support/places.h"

namespace interfacefile {
namespace {

using datamanager::LayerTest;

/// Volume within the marked faces; mass and centre of gravity of plates and point masses.
struct Totals {
    double volume = 0, mass = 0;
    // Holds mass times place while the sum grows; totals() divides by the mass at the end.
    Vec3d centre{};
    // The limits start inside out, so that the first node sets both.
    Vec3d low{{1e9, 1e9, 1e9}}, high{{-1e9, -1e9, -1e9}};

    void add(double more, const Vec3d& at) {
        mass += more;
        centre += more * at;
    }
};

// Walks the model that was loaded last. Types, occurrences, elements and nodes count from 1, up to
// and including the numbers that GEOCSE and GEOSEL give.
Totals totals() {
    Totals sum;
    for (int type = 1; type <= GEOCSE(); ++type) {
        const SuperelementType kind = GEOSEL(type);
        for (int occurrence = 1; occurrence <= kind.occurrences; ++occurrence) {
            // The queries for elements and nodes answer for the selected occurrence, so this must
            // come before them.
            GEOCUR(type, occurrence);
            const Mat3d turn = as<double>(GEOTRA());
            const auto column = [&turn](int j) { return Vec3d{{turn(0, j), turn(1, j), turn(2, j)}}; };
            // The determinant of the turning matrix: 1 for a pure rotation, -1 for a mirrored
            // occurrence.
            const double side = dot(column(0), cross(column(1), column(2)));
            for (int e = 1; e <= kind.elements; ++e) {
                const Element element = GEOELE(e);
                MarkedFaces marked;
                EXPECT_EQ(LOACON(element.type, element.nodes, GEOBEU(e), marked).code, 0);
                std::array<Vec3d, 4> corners;
                // Only the first marked face is used, and it must have four corners.
                for (std::size_t i = 0; i < 4; ++i) corners[i] = as<double>(GEONOD(marked.face[0].corner[i]).at);
                // Half the cross product of the diagonals: for a plate of 2 by 3 that is 12 / 2 =
                // 6, along the normal.
                const Vec3d area = 0.5 * cross(corners[2] - corners[0], corners[3] - corners[1]);
                const Vec3d middle = 0.25 * (corners[0] + corners[1] + corners[2] + corners[3]);
                // The order of the nodes turns round where the element is mirrored.
                sum.volume += side * dot(area, middle) / 3;
                real density = 0;
                (void)GEOMAT(e, density);
                // An element may have several thicknesses, and each adds its own mass at the same
                // place.
                for (const real thickness : GEOTHI(e)) sum.add(norm(area) * density * thickness, middle);
            }
            for (int n = 1; n <= kind.nodes; ++n) {
                const Vec3d at = as<double>(GEONOD(n).at);
                for (int i = 0; i < 3; ++i) {
                    sum.low[i] = std::min(sum.low[i], at[i]);
                    sum.high[i] = std::max(sum.high[i], at[i]);
                }
                // A node without a point mass makes GEOPOM fail, which is no error here.
                if (PointMass point; GEOPOM(n, point).done()) sum.add(point.mass[0], at);
            }
        }
    }
    sum.centre *= 1 / sum.mass;
    return sum;
}

// What totals() should find for the model in the file of that number.
struct Box {
    int file;
    double mass;
    Vec3d centre, low, high;
};
// The hull is the same throughout: 20 by 10 by 5. The floor gives 200 * 5 / 3 to the volume, and
// so does each pair of opposite walls, together 1000. The plane z = 0 adds nothing, so the top may
// be open. In 20 the hull is turned by a quarter and moved, so its length lies along y, from -3 to
// 17.
const Box boxes[] = {
    {1, 40000, {{-0.1875, -0.09375, -3.528125}}, {{-10, -5, -5}}, {{10, 5, 0}}},
    {10, 40750, {{0, 0, -3.555215}}, {{-10, -5, -5}}, {{10, 5, 0}}},
    {11, 40750, {{0, -0.184049, -3.555215}}, {{-10, -5, -5}}, {{10, 5, 0}}},
    {20, 40750, {{100, 7, -3.555215}}, {{95, -3, -5}}, {{105, 17, 0}}},
};

class Models : public LayerTest {
protected:
    // The tests change and remove their model files, so each works on copies.
    void SetUp() override {
        LayerTest::SetUp();
        for (const char* name : {"T1.FEM", "T2.FEM", "T10.FEM", "T11.FEM", "T20.FEM"})
            std::filesystem::copy(rooms + "/interfacefile/files/" + name, name);
    }

    /// Loads a model; empty when that fails.
    static Totals load(int number) {
        // GEOSET needs what GEOKIZ has read, and it isn't called when that failed. The empty
        // result has mass 0, by which a test can tell it from a loaded model.
        if (GEOKIZ("", number, 7).failed() || GEOSET("", 7, 7).failed()) return {};
        return totals();
    }
    static void expect(const Totals& sum, const Box& box) {
        SCOPED_TRACE(box.file);
        EXPECT_NEAR(sum.volume, 1000, 0.01);
        EXPECT_NEAR(sum.mass, box.mass, 1e-5 * box.mass);
        for (int i = 0; i < 3; ++i) {
            // The tolerance is relative, but not below 1e-5, since some coordinates of the centre
            // are 0.
            EXPECT_NEAR(sum.centre[i], box.centre[i], 1e-5 * std::max(std::abs(box.centre[i]), 1.));
            EXPECT_NEAR(sum.low[i], box.low[i], 1e-5);
            EXPECT_NEAR(sum.high[i], box.high[i], 1e-5);
        }
    }
};

TEST_F(Models, HaveTheVolumeAndMassOfTheBox) {
    for (const Box& box : boxes) expect(load(box.file), box);

    (void)load(10);
    // One type that occurs twice: the two halves of the hull share the 4 elements and 8 nodes of
    // T2.FEM.
    ASSERT_EQ(GEOCSE(), 1);
    const SuperelementType half = GEOSEL(1);
    EXPECT_EQ(half.number, 2);
    EXPECT_EQ(half.occurrences, 2);
    EXPECT_EQ(half.elements, 4);
    EXPECT_EQ(half.nodes, 8);
    EXPECT_EQ(half.last_load_case, 1);
}

TEST_F(Models, TakeTheHierarchyThatTheirFileTells) {
    write_file("T1.FEM", with("T1.FEM", cards("HIERARCH", {8, 1, 1, 1, 1, 1, 1, 0})));
    // The sixteen numbers after the reference form a 4 by 4 matrix by rows. That of 3 has -1 for x
    // and y, a half turn about z, which puts the second half of the hull opposite the first.
    write_file(
        "T10.FEM",
        with("T10.FEM", cards("HIERARCH", {10, 1, 10, 1, 2, 1, 1, 2, 2, 3}) +
                            cards("HIERARCH", {8, 2, 2, 1, 1, 2, 1, 0}) + cards("HIERARCH", {8, 3, 2, 2, 1, 3, 1, 0}) +
                            cards("HSUPTRAN", {18, 2, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}) +
                            cards("HSUPTRAN", {18, 3, -1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1})));
    expect(load(1), boxes[0]);
    expect(load(10), boxes[1]);

    std::filesystem::remove("T2.FEM");  // reported, and left out
    ASSERT_EQ(load(10).mass, 0);
    // The occurrences come from the HIERARCH cards, so both are counted although their file is
    // gone.
    EXPECT_EQ(GEOSEL(1).occurrences, 2);
    EXPECT_NE(printed().find("Cannot read T2.FEM"), std::string::npos);
}

TEST_F(Models, ComeAsUnformattedRecordsToo) {
    for (const char* name : {"T1.FEM", "T2.FEM", "T10.FEM"}) {
        std::istringstream text(file_text(name));
        std::string records;
        for (std::string card; std::getline(text, card);) {
            // A record is the 8 letters of the name and four floats of 4 bytes: 8 + 16 = 24. The
            // length stands in front of it and again behind it, as in unformatted Fortran files.
            const std::int32_t length = 24;
            std::string record = card.substr(0, 8);
            for (std::size_t i = 0; i < 4; ++i) {
                // Each line must have four columns with numbers, since std::stof throws on blanks
                // and text.
                const float value = std::stof(card.substr(8 + 16 * i, 16));
                record.append(reinterpret_cast<const char*>(&value), 4);
            }
            const std::string frame(reinterpret_cast<const char*>(&length), 4);
            records += frame + record + frame;
        }
        write_file(name, records);
    }
    expect(load(1), boxes[0]);
    expect(load(10), boxes[1]);
}

TEST_F(Models, AreRefusedWithAReason) {
    const std::string t1 = file_text("T1.FEM"), t2 = file_text("T2.FEM"), t10 = file_text("T10.FEM");
    std::string itself = t10;
    // The first part of T10 gets type 10, so that the model contains itself. The new number has 14
    // characters like the old one, which keeps the columns in place.
    itself.replace(itself.find("2.0", itself.find("GELMNT2")), 14, "1.00000000E+01");
    const struct {
        int model;
        const char* file;
        std::string text;  ///< empty: the file is not there
        std::vector<const char*> lines;
    } cases[] = {
        {10,
         "T2.FEM",
         "",
         {"Cannot read T2.FEM", "ERROR FROM READING SUPERELEMENT 2\n", "GEOKIZ: Error from KIFHIR, IERR =   -1"}},
        {1, "T1.FEM", t1.substr(0, t1.find("IEND")), {"FLAG =   -7301", "ERROR FROM TRANSFERRING SUPERELEMENT 1\n"}},
        {10, "T10.FEM", itself, {"ERROR FROM TRANSFERRING SUPERELEMENT 10\n"}},
    };
    for (const auto& c : cases) {
        // Every case starts from whole files, so that the damage of the one before doesn't count.
        write_file("T1.FEM", t1);
        write_file("T2.FEM", t2);
        write_file("T10.FEM", t10);
        write_file(c.file, c.text);
        if (c.text.empty()) std::filesystem::remove(c.file);
        // Drops what was printed so far, so that the lines looked for belong to this case.
        restart_print();
        EXPECT_EQ(GEOKIZ("", c.model, 7).code, -1);
        const std::string lines = printed();
        for (const char* line : c.lines) EXPECT_NE(lines.find(line), std::string::npos) << line << "\n" << lines;
    }
}

TEST_F(Models, TellWhenTheirFilesWereMade) {
    // The third number of the card counts the lines of text that follow, here 2.
    const std::string date = cards("DATE", {1, 0, 2, 72}) + "        DATE:     01-JAN-2026\n        PROGRAM:  PLATES\n";
    write_file("T2.FEM", with("T2.FEM", date));
    write_file("T10.FEM", with("T10.FEM", date));
    ASSERT_EQ(GEOKIZ("", 10, 7).code, 0);
    ASSERT_EQ(GEOSET("models/", 7, 7).code, 0);
    const std::string texts = "\n\n         DATE:     01-JAN-2026\n         PROGRAM:  PLATES\n\n";
    // The whole output is compared, so nothing else may be printed. The model at the top comes
    // before its part, and the directory given to GEOSET stands in front of the names.
    EXPECT_EQ(printed(), "\n models/T10.FEM" + texts + "\n models/T2.FEM" + texts);
}

TEST_F(Models, TakeMatricesFromAFileOfTheirOwn) {
    const auto frequencies = [](int count) {
        std::string all;
        for (int i = 1; i <= count; ++i) all += cards("AMDFREQ", {4, double(i), 0.1 * i, 0});
        return all;
    };
    write_file("M12.KIF", cards("DATE", {1, 0, 1, 72}) + "a date\n" + cards("TEXT", {1, 0, 1, 72}) + "a text\n" +
                              frequencies(12) + cards("IEND", {0}));
    // There is no T12.FEM in the directory, yet the negative number is accepted. The records come
    // from GEOMST below.
    ASSERT_EQ(GEOKIZ("", -12, 7).code, 0);
    restart_print();
    ASSERT_EQ(GEOMST("", 12, 7).code, 0);
    EXPECT_NE(printed().find("M12.KIF\n  \n       a date\n  \n       a text\n"), std::string::npos) << printed();
    int records = 0;
    datamanager::References highest;
    EXPECT_EQ(datamanager::GNRC73("AMDFREQ", records, highest).code, 0);
    // With the two texts and the end in the same file, the count shows that the twelve records all
    // came through.
    EXPECT_EQ(records, 12);
    EXPECT_EQ(GEOMST("", 13, 7).code, -1);
    EXPECT_NE(printed().find("The matrix file name: M13.KIF\n"), std::string::npos);
}

// Keeps a second results file open as number 8 while models are loaded as 7, and checks that its
// records survive and that the two can be used in turn.
TEST_F(Models, LeaveOtherResultsFilesAlone) {
    ASSERT_NE(datamanager::OPEN73(8, "", "R", ".KIZ", "NEW"), "ERROR");
    ASSERT_EQ(datamanager::PRES73("WBODY", std::vector<real>{3, 1, 42}).code, 0);
    expect(load(1), boxes[0]);
    // Loading a model changes the selection, so file 8 is selected again before anything is
    // written to it.
    ASSERT_FALSE(datamanager::SRES73(8, 8).failed());
    // The answer is 7305 and not 0, but the record is stored: the loop below reads 43 back for
    // body 2.
    ASSERT_EQ(datamanager::PRES73("WBODY", std::vector<real>{3, 2, 43}).code, 7305);
    expect(load(10), boxes[1]);
    for (const int body : {1, 2}) {
        // Goes to the model and back to file 8 for each body, to show that neither loses its
        // place.
        GEOCUR(1, body);
        EXPECT_EQ(GEOBEU(1), -1);
        ASSERT_FALSE(datamanager::SRES73(8, 8).failed());
        std::vector<real> words;
        EXPECT_EQ(datamanager::GRES73("WBODY", {body}, words).code, 0);
        EXPECT_EQ(words, (std::vector<real>{3, real(body), real(41 + body)}));
    }
}

TEST_F(Models, CountTypesAsTheyAreMet) {
    const std::string t2 = file_text("T2.FEM");
    for (const int type : {3, 7})
        write_file("T" + std::to_string(type) + ".FEM",
                   std::string(t2).replace(0, t2.find('\n') + 1, cards("IDENT", {1, double(type), 3})));
    std::string parts;
    double number = 0;
    // Type 7 is met first and becomes index 1, though its number is higher than 3. Its occurrences
    // are parts 1 and 3.
    for (const int type : {7, 3, 7}) {
        ++number;
        parts += cards("GELMNT2", {number, 0, double(type), 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, -10 * number, 0, 0});
    }
    write_file("T30.FEM", cards("IDENT", {2, 30, 3}) + parts + cards("IEND", {0}));
    ASSERT_EQ(GEOKIZ("", 30, 7).code, 0);
    ASSERT_EQ(GEOSET("", 7, 7).code, 0);
    ASSERT_EQ(GEOCSE(), 2);
    EXPECT_EQ(GEOSEL(1).number, 7);
    EXPECT_EQ(GEOSEL(1).occurrences, 2);
    EXPECT_EQ(GEOSEL(2).number, 3);
    EXPECT_EQ(GEOSEL(2).occurrences, 1);
    // An index past the last type gives no occurrences and doesn't end the run.
    EXPECT_EQ(GEOSEL(3).occurrences, 0);
    GEOCUR(1, 2);
    // The second occurrence of type 7 is part 3, moved by 10 * 3 = 30. Node 2 lies at 10 in its
    // own system and so at 40 in the model.
    EXPECT_EQ(GEOTRV()[0], 30);
    EXPECT_EQ(GEONOD(2).at[0], 40);
    EXPECT_EQ(GEONDL(2).at[0], 10);
    EXPECT_EQ(GEONOD(2).external_number, 102);
}

TEST_F(Models, EndTheRunWhenAskedForWhatIsNotThere) {
    const auto ends = [](auto call, const char* line) {
        restart_print();
        // The call runs in a child process, so this one lives on with its selection unchanged. The
        // standard error has only the general line; the reason is looked for in the print.
        EXPECT_EXIT(call(), testing::ExitedWithCode(1), "SYSTEM ERROR IN ROUTINE: GEO");
        EXPECT_NE(printed().find(line), std::string::npos) << printed();
    };
    const std::string t1 = file_text("T1.FEM");
    // Turns element type 24 into 64, a number that ELTNOD refuses. Loading still succeeds, and the
    // error comes when the element is asked for.
    write_file("T1.FEM", std::string(t1).replace(t1.find("2.40"), 14, "6.40000000E+01"));
    ASSERT_EQ(GEOKIZ("", 1, 7).code, 0);
    ASSERT_EQ(GEOSET("", 7, 7).code, 0);
    // Must come before the GEOCUR(1, 1) below, as it needs a model without a selection.
    ends([] { (void)GEOTRA(); }, "No superelement has been selected. Please call GEOCUR first.\n");
    ends([] { GEOCUR(1, 2); }, "Cannot select superelement with index 1 and occurrence 2\n");
    GEOCUR(1, 1);
    ends([] { (void)GEOELE(1); }, "Illegal element type: 64 stored with element with internal number 1\n");
    ends([] { (void)GEOELE(6); }, "Cannot access information for element with internal number 6\n");
    ends([] { (void)GEONOD(0); }, "Cannot access information for node with internal number 0\n");
}

// Whatever is wrong with a card: there is an answer, or an error with its message.
TEST_F(Models, SurviveDamagedCards) {
    start(200);
    const auto survives = [](int number, const std::string& name, const std::string& text) {
        write_file(name, text);
        const auto walk = [number] {
            const bool loaded = !GEOKIZ("", number, 7).failed() && !GEOSET("", 7, 7).failed();
            // Asks for everything, so that a damaged value which loading let through is met by the
            // queries.
            if (loaded) (void)totals();
            // Tells the two ways of ending apart for the pattern below; _Exit then leaves the
            // child at once, without clean-up.
            std::fputs(loaded ? "answered" : "refused", stderr);
            std::_Exit(0);
        };
        // Status 0 comes from the walk and 1 from an error that ends the run. A crash by a signal
        // is no normal exit and fails the test.
        const auto ended = [](int status) { return WIFEXITED(status) && WEXITSTATUS(status) < 2; };
        EXPECT_EXIT(walk(), ended, "answered|refused|SYSTEM ERROR IN ROUTINE") << text;
    };
    for (const int number : {1, 10}) {
        const std::string name = "T" + std::to_string(number) + ".FEM", whole = file_text(name);
        for (std::size_t at = 0, next; at < whole.size(); at = next) {
            // The file must end with a newline: find would otherwise give npos, `next` would be 0
            // and the loop would start again.
            next = whole.find('\n', at) + 1;
            // The line is left out altogether.
            survives(number, name, whole.substr(0, at) + whole.substr(next));
            // The line is cut after 30 characters: the name, the first column of 16 and 6
            // characters of the second.
            survives(number, name, whole.substr(0, at) + whole.substr(at, 30) + "\n" + whole.substr(next));
            // These are 16 wide like the column they replace, the first after the name, so the
            // rest of the card stays where it was.
            for (const char* wrong : {"              -1", "           1E+30", "             NaN"})
                survives(number, name, std::string(whole).replace(at + 8, 16, wrong));
        }
    }
}

}  // namespace
}  // namespace interfacefile
