#pragma once

#include <string_view>

#include "engine/scene/Object.h"

/// Object templates, interface layouts and scenes: trees of objects that lie in files, named by their resource path.
///
///     <Object name="Knight" tag="Player" layer="Player" from="Player/Unit">
///       <UnitController classType="Knight" speed="10" shootPos="ShootPos">
///         <attackAnims><string>Attack</string><string>Attack 2</string></attackAnims>
///       </UnitController>
///       <Object name="Sprite" position="0 0 0.5"><AnimatedSprite collection="Knight" clip="Idle"/></Object>
///     </Object>
///
/// An object may say `name tag layer active position angles scale`, a behaviour `enabled` and its described members, as
/// attributes or as elements. An object without a name is called like its file. A reference is a path from the object
/// that has it, "../Button", or the path of a template. A scene is a `<Scene>` of objects.
///
/// `from` starts with another template: behaviours and children that it has are changed, others are added, lists are
/// replaced. A behaviour takes the place of one whose class it derives from.
///
/// What is wrong in a file is reported with its line and left out; the rest of the tree stands.
class Templates {
public:
    /// The template at a resource path: read and write it as you like, its steps never run, and later copies take what
    /// they find. The objects of a scene lie below one. None if there is no such file.
    static Object* Load(std::string_view path);
    /// A living copy of a template or of a living object, with all below it. Its place is that of the original, in its
    /// new parent, unless a place in the world is given.
    static Object* Copy(const Object& from, Object* parent, const vec3* position = nullptr, bool forPool = false);
    /// Brings the objects of a scene file to life: all of them are there before the first is created. False if there is
    /// no such file.
    static bool Populate(std::string_view scenePath);
    /// Forgets all loaded templates.
    static void Clear();

private:
    class Loader;
    struct Copied;
    static Object* Make(Object* parent, bool asleep);
    static void Delete(Object* object);
    static Object* CopyTree(const Object& from, Object* parent, Copied& copied);
    static void Enliven(Copied& copied);
};
