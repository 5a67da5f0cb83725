#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Reads trees of objects from XML files, and copies them. Such a file describes a template for objects, the layout of
/// a panel, or a scene.
///
///     <Object name="Knight" tag="Player" layer="Player" from="Player/Unit">
///       <UnitController classType="Knight" speed="10" shootPos="ShootPos">
///         <attackAnims><string>Attack</string><string>Attack 2</string></attackAnims>
///       </UnitController>
///       <Object name="Sprite" position="0 0 0.5"><AnimatedSprite collection="Knight" clip="Idle"/></Object>
///     </Object>
///
/// An <Object> can have the attributes name, tag, layer, active, position, angles and scale. If the outermost object
/// has no name, it is named after its file. The root of a scene file is a <Scene> element that contains the objects.
///
/// All other elements in an object are its behaviours, such as <UnitController>. A behaviour can have the attribute
/// "enabled", and all members that its class lists with the macro DESCRIBE. Members are written as attributes or as
/// elements. If a member refers to another object, its value is a path that starts at the behaviour's object:
/// "ShootPos" is a child of that object, and "../Button" has the same parent. The path of a template is allowed, too.
///
/// With the attribute from="Player/Unit", an object begins as a copy of the template "Player/Unit". The file then lists
/// only the differences:
/// - If the template already has the behaviour or child, only the values that the file sets are changed. A list is
///   replaced as a whole.
/// - If the behaviour's class is derived from the class of one in the template, it replaces that behaviour, and keeps
///   its values.
/// - Any other behaviour or child is added.
///
/// Errors in a file are reported with their line. The faulty part is left out, and the rest of the tree is loaded.
class Templates {
public:
    /// Returns the template with this path, or null if there is no such file. A template is an original for copies, and
    /// its own behaviours never run. If you change the template, all later copies have the change. For a scene file,
    /// returns an object whose children are the objects of the scene.
    static Object* Load(std::string_view path);
    /// Copies an object with everything below it, and runs `OnCreated` and `OnEnabled` of the copies. `position` is the
    /// copy's position in the world. If it is null, the copy has the same local position as the original. If `forPool`
    /// is true, the copy can later return to a `Pool`, which keeps unused copies.
    static Object* Copy(const Object& original, Object* parent, const vec3* position = nullptr, bool forPool = false);
    /// Creates the objects of a scene file. When the first `OnCreated` runs, all of them exist. Returns false if there
    /// is no such file.
    static bool CreateScene(std::string_view scenePath);
    /// Deletes all loaded templates. `Load` then reads their files again.
    static void Clear();

private:
    class Loader;
    struct CopiedTree;
    static Object* CreateObject(Object* parent, bool isTemplate);
    static void DeleteTree(Object* object);
    static Object* CopyTree(const Object& original, Object* parent, CopiedTree& copied);
    static void CopyMembersAndInitialize(CopiedTree& copied);
};
