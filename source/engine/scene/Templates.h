#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Object templates, interface layouts and scenes: object trees that are read from files and named by resource path.
///
///     <Object name="Knight" tag="Player" layer="Player" from="Player/Unit">
///       <UnitController classType="Knight" speed="10" shootPos="ShootPos">
///         <attackAnims><string>Attack</string><string>Attack 2</string></attackAnims>
///       </UnitController>
///       <Object name="Sprite" position="0 0 0.5"><AnimatedSprite collection="Knight" clip="Idle"/></Object>
///     </Object>
///
/// An object can have the attributes `name tag layer active position angles scale`. A behaviour can have `enabled` and
/// its described members, as attributes or as elements. The outermost object is named after its file by default. A
/// reference is a path that starts at the object with the reference, "../Button", or the path of a template. The root
/// of a scene file is a `<Scene>` element that contains objects.
///
/// `original` bases an object on another template. The object then has everything that the template has. Behaviours and
/// children that the template has, too, change only the values that they set; a list is replaced as a whole. All other
/// behaviours and children are added. A behaviour of a derived class replaces the template's behaviour of its base
/// class.
///
/// Errors in a file are reported with their line. The faulty part is left out, and the rest of the tree is loaded.
class Templates {
public:
    /// Returns the template at a resource path, or null if there is no such file. The template itself never runs: only
    /// its copies do. It may be changed; later copies include the changes. The objects of a scene file are the children
    /// of the returned template.
    static Object* Load(std::string_view path);
    /// Copies a template or a living object with everything below it, and runs `OnCreated` and `OnEnabled` of the copy.
    /// The copy has the local transform of the original, unless a world position is given.
    static Object* Copy(const Object& original, Object* parent, const vec3* position = nullptr, bool forPool = false);
    /// Creates the objects of a scene file. All of them exist before the first `OnCreated` runs. Returns false if there
    /// is no such file.
    static bool CreateScene(std::string_view scenePath);
    /// Forgets all loaded templates.
    static void Clear();

private:
    class Loader;
    struct CopiedTree;
    static Object* CreateObject(Object* parent, bool isTemplate);
    static void DeleteTree(Object* object);
    static Object* CopyTree(const Object& original, Object* parent, CopiedTree& copied);
    static void CopyMembersAndInitialize(CopiedTree& copied);
};
