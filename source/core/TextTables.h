#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/data/TypeOf.h"

// Tables in which code can find the game's texts by keys. Each table is for some of the screens. The game itself does
// not use the tables yet. The texts are stored in the game's translations.

/// A text in English and in Japanese.
class TextTableRow {
public:
    static constexpr int Length = 2;

    TextTableRow(std::string_view eng, std::string_view jap);
    /// Returns the English text for 0, the Japanese text for 1, and an empty text for any other number.
    std::string operator[](int i) const { return GetStringDataByIndex(i); }
    std::string GetStringDataByIndex(int language) const;
    /// Returns the text in the language "eng" or "jap", and an empty text for any other `colID`.
    std::string GetStringData(std::string_view colID) const;
    std::string ToString() const;

private:
    std::string _eng, _jap;
};

/// A table of texts. Each row has a key.
class TextTable {
public:
    const std::vector<std::string> rowNames;
    std::vector<TextTableRow> Rows;  // in the same order as `rowNames`

    /// Finds a row by its key, such as "up006", or by its position in the table, such as "5". Returns null and logs an
    /// error if there is no such row.
    const TextTableRow* GetGenRow(std::string_view keyOrPosition) const;
    const TextTableRow* GetGenRow(int position) const;

protected:
    explicit TextTable(const Type& rowIds);
};

/// A table whose keys are also members of an enumeration: `Upgrades::Instance().GetRow(Upgrades::rowIds::up006)`
template <class Table>
class TextTableOf : public TextTable {
public:
    /// Returns the table, which is created on first use.
    static const Table& Instance() {
        static const Table table;
        return table;
    }
    const TextTableRow* GetRow(std::string_view keyOrPosition) const { return GetGenRow(keyOrPosition); }
    template <class Id>
    requires std::is_same_v<Id, typename Table::rowIds>
    const TextTableRow* GetRow(Id id) const { return GetGenRow(static_cast<int>(id)); }

protected:
    TextTableOf() : TextTable(TypeOf<typename Table::rowIds>()) {}
};

/// Texts of the achievements: each title, followed by its description.
class Achievements : public TextTableOf<Achievements> {
public:
    NESTED_ENUM(rowIds, ach001, ach002, ach003, ach004, ach005, ach006, ach007, ach008, ach009, ach010, ach011, ach012,
                ach013, ach014, ach015, ach016, ach017, ach018, ach019, ach020, ach021, ach022, ach023, ach024, ach025,
                ach026, ach027, ach028, ach029, ach030, ach031, ach032)
};

/// Texts of the book of enemies.
class CollectionEnemies : public TextTableOf<CollectionEnemies> {
public:
    NESTED_ENUM(rowIds, ce001, ce002, ce003, ce004, ce005, ce006, ce007, ce008, ce009, ce010, ce011, ce012, ce013,
                ce014, ce015, ce016, ce017, ce018, ce019, ce020, ce021, ce022, ce023, ce024, ce025, ce026, ce027, ce028,
                ce029, ce030, ce031, ce032, ce033, ce034, ce035, ce036, ce037, ce038, ce039, ce040, ce041, ce042, ce043,
                ce044, ce045, ce046, ce047, ce048, ce049, ce050, ce051, ce052, ce053, ce054, ce055, ce056, ce057, ce058,
                ce059, ce060, ce061, ce062, ce063, ce064, ce065, ce066, ce067, ce068, ce069, ce070, ce071, ce072, ce073,
                ce074, ce075, ce076, ce077, ce078, ce079, ce080, ce081, ce082, ce083, ce084, ce086, ce087, ce088, ce089,
                ce090, ce091, ce092, ce093, ce094, ce095, ce096, ce097, ce098, ce099, ce100, ce101, ce102)
};

/// Texts of the book of units, including what each level of a skill does.
class CollectionUnit : public TextTableOf<CollectionUnit> {
public:
    NESTED_ENUM(rowIds, cu001, cu002, cu003, cu004, cu005, cu006, cu007, cu008, cu009, cu010, cu011, cu012, cu013,
                cu014, cu015, cu016, cu017, cu018, cu019, cu020, cu021, cu022, cu023, cu024, cu025, cu026, cu027, cu028,
                cu029, cu030, cu031, cu032, cu033, cu034, cu035, cu036, cu037, cu038, cu039, cu040, cu041, cu042, cu043,
                cu044, cu045, cu046, cu047, cu048, cu049, cu050, cu051, cu052, cu053, cu054, cu055, cu056, cu057, cu058,
                cu059, cu060, cu061, cu062, cu063, cu064, cu065, cu066, cu067, cu068, cu069, cu070, cu071, cu072, cu073,
                cu074, cu075, cu076, cu077, cu078, cu079, cu080, cu081, cu082, cu083, cu084, cu085, cu086, cu087, cu088,
                cu089, cu090, cu091, cu092, cu093, cu094, cu095, cu096, cu097, cu098, cu099, cu100, cu101, cu102, cu103,
                cu104, cu105, cu106, cu107, cu108, cu109, cu110, cu111, cu112, cu113, cu114, cu115, cu116, cu117, cu118,
                cu119, cu120, cu121)
};

/// Texts of the levels and their stories.
class LevelSelect : public TextTableOf<LevelSelect> {
public:
    NESTED_ENUM(rowIds, ls001, ls002, ls003, ls004, ls005, ls007, ls008, ls009, ls010, ls011, ls012, ls013, ls014,
                ls015, ls016, ls017, ls018, ls019, ls020, ls021, ls022, ls023, ls024, ls025, ls026, ls027, ls028, ls029,
                ls030, ls031, ls032, ls033, ls034, ls035, ls036)
};

/// Texts of the title screen, the save slots and the cloud.
class MainMenu : public TextTableOf<MainMenu> {
public:
    NESTED_ENUM(rowIds, mm001, mm002, mm003, mm004, mm005, mm006, mm007, mm008, mm009, mm010, mm011, mm012, mm013,
                mm014, mm015, mm016, mm017, mm018, mm019, mm020, mm021, mm022, mm023, mm024, mm025, mm026, mm027, mm028,
                mm029, mm030, mm031, mm032, mm033)
};

/// Texts for sharing, rating, and messages to the player.
class MiscUI : public TextTableOf<MiscUI> {
public:
    NESTED_ENUM(rowIds, mis001, mis002, mis003, mis004, mis005, mis006, mis007, mis008, mis010, mis011, mis012, mis013,
                mis014, mis015, mis016, mis018, mis019, mis020, mis022, mis023, mis025, mis026, mis028, mis030, mis032,
                mis034, mis035, mis037, mis039, mis041, mis042, mis043, mis045, mis050)
};

/// Texts of the tavern, where the player hires units.
class Tavern : public TextTableOf<Tavern> {
public:
    NESTED_ENUM(rowIds, tav001, tav002, tav003, tav004, tav005, tav006, tav007, tav008, tav009, tav010, tav011, tav012,
                tav013, tav014, tav015, tav016, tav017, tav018, tav019, tav020, tav021, tav022, tav023, tav024, tav025,
                tav026, tav027, tav028, tav029, tav030, tav031, tav032, tav033, tav034, tav035, tav036, tav037, tav038,
                tav039, tav040, tav041, tav042, tav043, tav044, tav045, tav046)
};

/// Texts of the tips and tutorials.
class TipTutorials : public TextTableOf<TipTutorials> {
public:
    NESTED_ENUM(rowIds, tt001, tt002, tt003, tt004, tt005, tt006, tt007, tt008, tt009, tt010, tt011, tt012, tt013,
                tt014, tt015, tt016, tt017, tt018, tt019, tt020, tt021, tt022, tt023, tt024, tt025, tt026, tt027, tt028,
                tt029, tt030, tt031, tt032, tt033, tt034, tt035, tt036, tt037, tt038, tt039, tt040, tt041, tt042, tt043,
                tt044, tt045, tt046, tt047, tt048, tt049, tt050, tt051, tt052, tt053, tt054, tt055, tt056, tt057, tt058,
                tt059, tt060, tt061, tt062, tt063, tt064, tt065, tt066, tt067, tt068, tt069, tt070, tt071, tt072, tt073,
                tt074, tt075)
};

/// Texts of the upgrades.
class Upgrades : public TextTableOf<Upgrades> {
public:
    NESTED_ENUM(rowIds, up001, up002, up003, up004, up005, up006, up007, up008, up009, up010, up011, up012, up013,
                up014, up015, up016, up017, up018, up019, up020, up021, up022, up023, up024, up025, up026, up027, up028,
                up029, up030, up031, up032, up033, up034, up035, up036, up037, up038, up039, up040, up041, up042, up043,
                up044, up045)
};
