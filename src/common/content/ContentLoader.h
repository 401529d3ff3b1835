// Reads the designers' files and collects everything that is wrong with them, one line for each fault:
//   weapons/cannons.json: cannon_42: range is 18, allowed are 1 to 15
// Members that follow from the id may be left out of a file: the resource path of the icon ("Icons/<id>") and
// the key of the name ("SAIL_<ID>").
#pragma once

#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "base/Format.h"
#include "base/Text.h"
#include "common/content/Catalogue.h"
#include "engine/Resources.h"

// Reads JSON files into catalogues and gathers faults instead of stopping at the first. In() sets
// the current file and entry, and Fault() puts both before its reason, so whoever checks something
// must set the place first; Read, Each and EachRow do so themselves. The order is to read
// everything, then run the checks, then call Finish, which throws a ContentError if any fault was
// noted. A loader keeps its faults for its whole life, so one loader serves one full load.
class ContentError : public std::runtime_error {
  using runtime_error::runtime_error;
};

class ContentLoader {
 public:
  explicit ContentLoader(const Resources& resources) : resources_(resources) {}

  // Records are taken one by one: a bad one is reported and left out, and the rest of the list is
  // still read.
  template <class Record>
  void Read(Catalogue<Record>& list) {
    const auto text = Open(list.File());
    if (!text) return;
    const auto* rows = text->template As<JsonValue::Array>();
    if (!rows) return Fault("must be a list");
    for (size_t i = 0; i < rows->size(); ++i) {
      // Until the id is known, the position, counted from 1, names the record in faults.
      entry_ = "entry " + std::to_string(i + 1);
      Record record{};
      if (!ReadRecord((*rows)[i], record)) continue;
      const auto& id = Catalogue<Record>::IdOf(record);
      if constexpr (Catalogue<Record>::kTextId) {
        // Text ids must not contain these four characters. Only ids of type text are tested; a
        // number cannot hold them.
        if (IsBlank(id) || id.find_first_of("=;|,") != std::string::npos) {
          Fault("the id must have letters and none of = ; | ,");
          continue;
        }
      }
      entry_ = FormatId(id);
      // Records marked kNamedByItsGoods may lack names and icon here, because these are copied
      // later from the goods they refer to.
      if constexpr (!requires { Record::kNamedByItsGoods; }) {
        CheckNames(record);
        FillIn(record);
      }
      if (!list.Add(std::move(record))) Fault("this id is there twice");
    }
  }

  template <class Value>
  void Read(ContentFile<Value>& file) {
    if (const auto text = Open(file.file)) ReadRecord(*text, file.value);
  }

  // Runs the check for each record; its faults are then reported under the record's file and id.
  template <class Record, class Check>
  void Each(const Catalogue<Record>& list, Check check) {
    for (const Record& record : list) {
      In(list.File(), FormatId(Catalogue<Record>::IdOf(record)));
      check(record);
    }
  }
  template <class Row, class Check>
  void EachRow(const ContentFile<std::vector<Row>>& file, Check check) {
    for (size_t i = 0; i < file->size(); ++i) {
      In(file.file, "entry " + std::to_string(i + 1));
      check((*file)[i]);
    }
  }
  void In(std::string_view file, std::string_view entry) {
    file_ = file;
    entry_ = entry;
  }

  void Fault(std::string_view reason);
  void Require(bool holds, std::string_view reason) {
    if (!holds) Fault(reason);
  }
  // The type comes from value alone and the bounds are converted to it, so a float can be given
  // the bounds 1 and 3.
  template <class Number>
  void Within(std::string_view name, Number value, std::type_identity_t<Number> least,
              std::type_identity_t<Number> most) {
    // Written as a negation so that NaN, for which both comparisons are false, is a fault too.
    if (!(value >= least && value <= most)) {
      Fault(Format("{0} is {1}, allowed are {2} to {3}", name, value, least, most));
    }
  }
  template <class Record>
  void Known(const Catalogue<Record>& list, const typename Catalogue<Record>::Look& id) {
    if (!list.Has(id)) Fault(Format("\"{0}\" is not in {1}.json", FormatId(id), list.File()));
  }

  // Throws ContentError with all faults, one a line.
  void Finish() const;

 private:
  std::optional<JsonValue> Open(std::string_view file);

  template <class Value>
  bool ReadRecord(const JsonValue& from, Value& to) {
    try {
      // On an error the assignment does not happen and the target keeps its former value. A member
      // that the record does not know is an error, which catches misspelt names.
      to = FromJsonValue<Value>(from, JsonMembersAllowed::KnownOnly);
      return true;
    } catch (const JsonError& error) {
      Fault(error.what());
      return false;
    }
  }

  static std::string FormatId(std::string_view id) { return std::string(id); }
  static std::string FormatId(int32_t id) { return std::to_string(id); }

  template <class Record>
  void CheckNames(const Record& record) {
    if constexpr (requires { record.displayNameEnglish; }) {
      Require(!IsBlank(record.displayName), "displayName, the Turkish name, is missing");
      Require(!IsBlank(record.displayNameEnglish), "displayNameEnglish is missing");
    }
  }

  template <class Record>
  static void FillIn(Record& record) {
    if constexpr (Catalogue<Record>::kTextId) {
      const std::string& id = Catalogue<Record>::IdOf(record);
      if constexpr (requires { record.icon; }) {
        if (record.icon.empty()) record.icon = "Icons/" + id;
      }
      if constexpr (requires { record.nameKey; }) {
        // "sailId" gives "SAIL_"; "cannon_30" begins with its kind already.
        std::string_view member = JsonFirstMemberOf(static_cast<const Record*>(nullptr)).name;
        // Cuts "Id" off the name of the record's first member, so that member must be the id and
        // end in these two letters.
        member.remove_suffix(2);
        const std::string kind = ToUpper(member) + "_", key = ToUpper(id);
        // With sailId, "silk" becomes "SAIL_SILK"; with cannonId, "cannon_30" becomes "CANNON_30"
        // and not "CANNON_CANNON_30".
        if (record.nameKey.empty()) record.nameKey = key.starts_with(kind) ? key : kind + key;
      }
    }
  }

  // Only a reference, so the resources must outlive the loader.
  const Resources& resources_;
  std::string file_, entry_;
  std::vector<std::string> faults_;
};
