/*
 * Converts values to JSON and back by walking their type descriptions at run time. ToJson builds a
 * JSON tree with WriteValue and prints it, while FromJson parses a text and lets ReadValue fill a
 * record that the caller owns. Both walks switch on the form of the type and call themselves for
 * what is nested inside. ReadValue reports a misfit by throwing, which FromJson turns into a
 * failed Reading.
 */
#include "engine/data/Json.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace {
using Json = nlohmann::ordered_json;

/// Converts a value to JSON. Returns null for a missing value.
Json WriteValue(const Type& type, const void* value) {
    switch (type.form) {
        case Type::Form::Plain: {
            const std::string text = type.AsText(value);
            // Parsing the text "5" gives the number 5, while a quoted type gives the string "5".
            // The `false` turns off exceptions.
            return static_cast<const PlainType&>(type).IsUnquotedInJson() ? Json::parse(text, nullptr, false)
                                                                          : Json(text);
        }
        case Type::Form::Record: {
            Json object = Json::object();
            for (const Member& member : static_cast<const RecordType&>(type).members) {
                Json inner = WriteValue(member.type(), member.AddressIn(value));
                if (!inner.is_null()) object[std::string(member.name)] = std::move(inner);
            }
            return object;
        }
        case Type::Form::List: {
            const auto& list = static_cast<const ListType&>(type);
            Json array = Json::array();
            // Unlike in records, null items are kept, so that the others keep their positions.
            list.Each(value, [&](void* item) { array.push_back(WriteValue(list.itemType(), item)); });
            return array;
        }
        case Type::Form::Dictionary: {
            const auto& dictionary = static_cast<const DictionaryType&>(type);
            Json object = Json::object();
            dictionary.Each(value, [&](void* key, void* entry) {
                // If two keys have the same text, the later entry replaces the earlier one.
                object[dictionary.keyType().AsText(key)] = WriteValue(dictionary.valueType(), entry);
            });
            return object;
        }
        case Type::Form::Optional: {
            const auto& optional = static_cast<const OptionalType&>(type);
            const void* inner = optional.Get(value);
            return inner ? WriteValue(optional.valueType(), inner) : Json();
        }
        // References are written as null, so a record leaves them out.
        case Type::Form::Reference:
            break;
    }
    return {};
}

/// Sets the value from JSON. If the JSON does not fit the type, throws an exception that mentions `name`.
void ReadValue(const Json& json, std::string_view name, const Type& type, void* value) {
    const auto require = [&](bool fits) {
        if (!fits) throw std::invalid_argument(std::string(name) + " cannot be " + json.dump().substr(0, 60));
    };
    // Null counts as missing, so the old value stays. This also means that null does not empty an
    // optional that is already set.
    if (json.is_null()) return;
    switch (type.form) {
        case Type::Form::Plain:
            // Values other than strings are passed on as they are spelled in JSON, so 5 and "5"
            // both arrive as the text 5.
            require(type.Read(json.is_string() ? json.get<std::string>() : json.dump(), value));
            break;
        case Type::Form::Record:
            require(json.is_object());
            for (const Member& member : static_cast<const RecordType&>(type).members)
                if (auto found = json.find(std::string(member.name)); found != json.end())
                    ReadValue(*found, member.name, member.type(), member.AddressIn(value));
            break;
        case Type::Form::List: {
            require(json.is_array());
            const auto& list = static_cast<const ListType&>(type);
            // The new items replace the old ones instead of being appended. The old ones are lost
            // even if an item then fails to fit.
            list.Clear(value);
            for (const Json& item : json)
                list.Add(value, [&](void* element) { return ReadValue(item, name, list.itemType(), element), true; });
            break;
        }
        case Type::Form::Dictionary: {
            require(json.is_object());
            const auto& dictionary = static_cast<const DictionaryType&>(type);
            dictionary.Clear(value);
            for (const auto& [keyText, item] : json.items())
                dictionary.Add(value, [&, &keyText = keyText, &item = item](void* key, void* entry) {
                    // A bad key is reported under the dictionary's name, a bad entry under its
                    // key.
                    require(dictionary.keyType().Read(keyText, key));
                    return ReadValue(item, keyText, dictionary.valueType(), entry), true;
                });
            break;
        }
        case Type::Form::Optional: {
            const auto& optional = static_cast<const OptionalType&>(type);
            ReadValue(json, name, optional.valueType(), optional.GetOrMake(value));
            break;
        }
        case Type::Form::Reference:
            break;
    }
}
}  // namespace

std::string ToJson(const Type& type, const void* record, JsonForm form) {
    // An indent of -1 puts everything on one line. Invalid UTF-8 is replaced, because `dump` would
    // otherwise throw.
    return WriteValue(type, record)
        .dump(form == JsonForm::Indented ? 4 : -1, ' ', false, Json::error_handler_t::replace);
}

/// Reads a record from JSON. If that fails, the result contains the reason and, if the text is not valid JSON, the
/// line.
Reading FromJson(std::string_view text, const Type& type, void* record) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);  // a byte-order mark
    try {
        // The whole text is parsed first, so a syntax error leaves the record untouched. A misfit
        // is found midway and can leave it partly changed.
        ReadValue(Json::parse(text), type.name, type, record);
        return {.ok = true};
    } catch (const Json::parse_error& error) {
        const std::string_view textBeforeError = text.substr(0, std::min(error.byte, text.size()));
        const auto line = 1 + std::count(textBeforeError.begin(), textBeforeError.end(), '\n');
        return {false, static_cast<int>(line), "is not JSON"};
    } catch (const std::exception& error) {  // a value that does not fit its member, or a number out of range
        // Parsed values do not know their position in the text, so no line can be given.
        return {false, /*line=*/0, error.what()};
    }
}
