/*
 * Turns the service's enumerations into the text and the type name that stand in a request.
 * Overloads of NamesOf, TypeNameOf and WithoutFlags, chosen by the enumeration's type, hold the
 * data, and TextOf puts the text together from them. EnumerationValue in Entity.h calls both
 * TextOf and TypeNameOf, so it takes an enumeration only once that has a TypeNameOf. An overload
 * of WithoutFlags is what makes an enumeration one of flags: it admits the enumeration to `|` and
 * switches TextOf from one name to a list.
 */
#pragma once
#include "Ivra.Framework/Core/Json/EnumNames.h"

// The service's enumerations: the names that stand in requests, and the types that these are of.
namespace Ivra::DynamicsCrmSdk {

enum class EntityState { Unchanged, Created, Changed };
enum class EntityRole { Referencing, Referenced };
// The values are powers of two, but without a WithoutFlags this counts as a single choice: `|`
// does not take it, and TextOf looks up one name.
enum class SecurityTypes { None = 0, Append = 1, ParentChild = 2, Pointer = 4, Inheritance = 8 };

// Flags. `|` joins them.
enum class RibbonLocationFilters { Form = 1, HomepageGrid = 2, SubGrid = 4, All = 7, Default = 7 };
enum class AccessRights {
  None = 0,
  ReadAccess = 1,
  WriteAccess = 2,
  AppendAccess = 4,
  AppendToAccess = 8,
  CreateAccess = 16,
  DeleteAccess = 32,
  ShareAccess = 64,
  AssignAccess = 128,
  All = 255,
};
// Default and Entity are both 1, so NamesOf lists Entity alone. With both in the table, TextOf
// would write two names for the one bit.
enum class EntityFilters { Default = 1, Entity = 1, Attributes = 2, Privileges = 4, Relationships = 8, All = 15 };
enum class DeletedMetadataFilters {
  Default = 1,
  Entity = 1,
  Attribute = 2,
  Relationship = 4,
  Label = 8,
  OptionSet = 16,
  All = 31,
};

constexpr auto NamesOf(EntityState) {
  using enum EntityState;
  return EnumNames<EntityState>({{Unchanged, "Unchanged"}, {Created, "Created"}, {Changed, "Changed"}});
}
constexpr auto NamesOf(EntityRole) {
  using enum EntityRole;
  return EnumNames<EntityRole>({{Referencing, "Referencing"}, {Referenced, "Referenced"}});
}
constexpr auto NamesOf(SecurityTypes) {
  using enum SecurityTypes;
  return EnumNames<SecurityTypes>({{None, "None"},
                                   {Append, "Append"},
                                   {ParentChild, "ParentChild"},
                                   {Pointer, "Pointer"},
                                   {Inheritance, "Inheritance"}});
}

// Of flags the single ones, in the order in which they are written.
constexpr auto NamesOf(RibbonLocationFilters) {
  using enum RibbonLocationFilters;
  return EnumNames<RibbonLocationFilters>({{Form, "Form"}, {HomepageGrid, "HomepageGrid"}, {SubGrid, "SubGrid"}});
}
constexpr auto NamesOf(AccessRights) {
  using enum AccessRights;
  // The order is that of the text, not of the numbers: AppendAccess | ShareAccess is 4 + 64 = 68
  // and gives "ShareAccess AppendAccess". All stays out of the table, because it shares a bit with
  // each right and would be added to the text of any of them.
  return EnumNames<AccessRights>({{ReadAccess, "ReadAccess"},
                                  {WriteAccess, "WriteAccess"},
                                  {ShareAccess, "ShareAccess"},
                                  {AssignAccess, "AssignAccess"},
                                  {AppendAccess, "AppendAccess"},
                                  {AppendToAccess, "AppendToAccess"},
                                  {CreateAccess, "CreateAccess"},
                                  {DeleteAccess, "DeleteAccess"}});
}
constexpr auto NamesOf(EntityFilters) {
  using enum EntityFilters;
  return EnumNames<EntityFilters>(
      {{Entity, "Entity"}, {Attributes, "Attributes"}, {Privileges, "Privileges"}, {Relationships, "Relationships"}});
}
constexpr auto NamesOf(DeletedMetadataFilters) {
  using enum DeletedMetadataFilters;
  return EnumNames<DeletedMetadataFilters>({{Entity, "Entity"},
                                            {Attribute, "Attribute"},
                                            {Relationship, "Relationship"},
                                            {Label, "Label"},
                                            {OptionSet, "OptionSet"}});
}

constexpr const char* TypeNameOf(EntityState) { return "a:EntityState"; }
constexpr const char* TypeNameOf(EntityRole) { return "a:EntityRole"; }
constexpr const char* TypeNameOf(SecurityTypes) { return "a:SecurityTypes"; }
constexpr const char* TypeNameOf(RibbonLocationFilters) { return "g:RibbonLocationFilters"; }
constexpr const char* TypeNameOf(AccessRights) { return "g:AccessRights"; }
constexpr const char* TypeNameOf(EntityFilters) { return "h:EntityFilters"; }
constexpr const char* TypeNameOf(DeletedMetadataFilters) { return "j:DeletedMetadataFilters"; }

/// What a value of flags means where none is set.
constexpr RibbonLocationFilters WithoutFlags(RibbonLocationFilters) { return RibbonLocationFilters::Default; }
constexpr AccessRights WithoutFlags(AccessRights) { return AccessRights::None; }
constexpr EntityFilters WithoutFlags(EntityFilters) { return EntityFilters::Default; }
constexpr DeletedMetadataFilters WithoutFlags(DeletedMetadataFilters) { return DeletedMetadataFilters::Default; }

template <class E>
concept FlagEnumeration = requires(E value) { WithoutFlags(value); };

template <FlagEnumeration E>
constexpr E operator|(E a, E b) {
  // The result need not be a named value: Form | SubGrid is 5. That is valid, as an enum class
  // without a stated type has int beneath it.
  return static_cast<E>(static_cast<int>(a) | static_cast<int>(b));
}

/// The name; of flags those of all that are set, separated by blanks.
template <class E>
QByteArray TextOf(E value) {
  if constexpr (FlagEnumeration<E>) {
    // Must come before the loop, since 0 matches no flag. A RibbonLocationFilters of 0 becomes 7
    // here and gives "Form HomepageGrid SubGrid".
    if (value == E{}) value = WithoutFlags(value);
    QByteArrayList names;
    // Goes through the table rather than the bits, so a bit that has no entry there is dropped
    // without a word.
    for (const auto& [flag, name] : NamesOf(E{}))
      if ((static_cast<int>(value) & static_cast<int>(flag)) != 0) names << name;
    return names.join(' ');
  } else {
    return NameOf(value).toLatin1();
  }
}

}  // namespace Ivra::DynamicsCrmSdk
