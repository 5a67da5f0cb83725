#pragma once
#include <map>
#include <set>

#include "Drawing.h"
#include "Motion.h"

namespace bake {

/// A figure as its own file and that of its rig describe it.
///
///   <figure from="figures/rigs/Humanoid.xml" kind="unit bow" pace="1" abilities="Skill Buff, Skill Shot">
///     <look cloth="#5b86da" bulk="1.2"/>             colours, numbers and words that hold in all its drawings
///     <face scale="1.4" x="0" y="50" place="noon"/>  what menus show of it, before a sky of Colours.txt: enlarged and
///                                                    moved, so that the head fills a disc of the radius 34
///     <rest mood="calm" lean="0"/>                   every value that poses may set, as it is when none does
///     <let name="kneeF" is="angle(stepF, 11)"/>      a value that follows from others
///     <spring name="cape" of="lean + 2*x" speed="3" damping=".4"/>
///     <pose name="battle" like="idle" weapon="30"/>
///     <clip name="Attack" rate="24" frames="17" loop="yes" kind="unit">
///       <key at="0" pose="battle" lean="3" ease="fast" event="hit"/>
///       <wave of="lean" height="2" period="12" start="0.25"/>
///       <stride foot="F" lift="5" start="0" ground="0.5"/>   a foot that goes with the ground, at the look's speed
///     </clip>
///     <clip name="Critical" like="Attack"/>
///     <g id="figure">..</g>                          the puppet; "behind" and "front": light around it, never tinted
///   </figure>
///
/// A rig says all this for a family, in the same words. The figure's looks, poses and clips lie over the rig's, and
/// what it draws with an id goes into the rig's slot of that name. An effect is a figure without a rig. A pose or clip
/// with a kind is only for figures that are all that it says; the later one of a name counts. A clip with ability="yes"
/// is drawn in battles only for those who have that ability; pictures may show it of everybody.
class Rig {
public:
    Rig(const Folders& folders, const std::filesystem::path& file);
    Rig(const Rig&) = delete;

    /// Colours, numbers and words that hold in all drawings of the figure; a pose's values lie over them.
    Colours look;
    /// The colour of the line round it that tells whose side it is on; an effect is on nobody's.
    std::string contour;
    std::vector<Motion> clips;
    std::vector<Derived> derived;
    std::vector<Spring> springs;

    /// The look, with a pose over it.
    Colours Values(const Pose& pose) const;
    /// The puppet's part with this id ("figure", "front") in a pose, as plain SVG; empty when there is none.
    std::string Draw(const std::string& id, const Colours& values) const;

    /// Whether the game ever shows this clip of the figure.
    bool Plays(const Motion& clip) const;

    /// A fault that shows when the clip is drawn, at the line of that clip.
    SourceError Fault(const Motion& clip, const std::string& message) const;

private:
    bool IsMeant(pugi::xml_node node) const;
    void CheckWords(const Drawing& source) const;
    void CheckParts() const;
    void ReadAbilities();
    void ReadSide();
    void ReadLook();
    void ReadValues(const Drawing& source);
    void ReadClip(const Drawing& source, pugi::xml_node node);
    void CopyClips();
    Stride ReadStride(const Drawing& source, pugi::xml_node node, const Motion& clip) const;
    Key ReadKey(const Drawing& source, pugi::xml_node node) const;
    Pose PoseNamed(const Drawing& source, pugi::xml_node at, const std::string& name, int depth = 0) const;
    void Set(Pose& pose, const Drawing& source, pugi::xml_node node, const std::set<std::string>& except) const;

    Drawing own, base;
    std::string baseFile;
    std::set<std::string> kinds, abilities;
    double pace = 1;
    Pose rest;
    std::vector<std::pair<const Drawing*, pugi::xml_node>> poses;
    std::map<std::string, std::pair<const Drawing*, pugi::xml_node>> clipNodes;
};

}  // namespace bake
