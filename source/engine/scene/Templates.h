#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Reads trees of objects from XML files, and copies them. Such a file is a template for objects, the layout of an
/// interface, or a scene.
///
///     <Object name="Knight" tag="Player" layer="Player" from="Player/Unit">
///       <UnitController classType="Knight" speed="10" shootPos="ShootPos">
///         <attackAnims><string>Attack</string><string>Attack 2</string></attackAnims>
///       </UnitController>
///       <Object name="Sprite" position="0 0 0.5"><AnimatedSprite collection="Knight" clip="Idle"/></Object>
///     </Object>
///
/// An object can have the attributes name, tag, layer, active, position, angles and scale. Without a name, the
/// outermost object is named after its file. A behaviour can have the attribute "enabled". The file can also set those
/// members of a behaviour that its class lists with the macro DESCRIBE, as attributes or as elements. A member that
/// refers to another object contains the path from its own object, "../Button", or the path of a template. The root of
/// a scene file is a <Scene> element with objects.
///
/// The attribute from="Player/Unit" bases an object on another template. The object then has everything that the other
/// template has. If the file names one of the template's behaviours or children again, it changes only the values that
/// it sets. A list is replaced as a whole. Behaviours and children that the template does not have are added. If the
/// class of a new behaviour is derived from the class of a behaviour in the template, the new behaviour replaces the
/// old one and takes over its values.
///
/// Errors in a file are reported with their line. The faulty part is left out, and the rest of the tree is loaded.
class Templates {
public:
    /// Returns the template with this path, or null if there is no such file. The behaviours of a template never run,
    /// only those of its copies. A change of the template affects all later copies. The objects of a scene file are
    /// the children of the returned template.
    static Object* Load(std::string_view path);
    /// Copies a template or another object with everything below it, and runs `OnCreated` and `OnEnabled` of the
    /// copies. The copy keeps its position relative to its parent, unless `position` sets its position in the world.
    /// With `forPool`, the copy can later return to a pool, a store of unused copies.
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
