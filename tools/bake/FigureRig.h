#pragma once
#include <map>
#include <set>

#include "Drawing.h"
#include "Motion.h"

namespace bake {

/// A figure that can be posed: a character, or an effect such as an arrow or a spell. It is described by its own file
/// and usually by the file of a rig, which several figures share.
///
///   <figure from="figures/rigs/Humanoid.xml" kind="unit bow" pace="1" abilities="Skill Buff, Skill Shot">
///     <look cloth="#5b86da" bulk="1.2"/>             colours, numbers and words for all of its drawings
///     <face scale="1.4" x="0" y="50" place="noon"/>  the portrait for menus, in front of a sky from Colours.txt. The
///                                                    figure is scaled and moved so that the head fills a disc with a
///                                                    radius of 34 pixels. weight: a factor for the width of lines
///     <rest mood="calm" lean="0"/>                   all values that poses can set, with their defaults
///     <let name="kneeF" is="angle(stepF, 11)"/>      a value that is calculated from others
///     <spring name="cape" of="lean + 2*x" speed="3" damping=".4"/>       how far a loose part lags behind this formula
///     <pose name="battle" like="idle" weapon="30"/>                      the pose "idle" with another value
///     <clip name="Attack" rate="24" frames="17" loop="yes" kind="unit">  rate: frames per second
///       <key at="0" pose="battle" lean="3" ease="fast" event="hit"/>     at: the frame; event: a text for the game
///       <wave of="lean" height="2" period="12" start="0.25"/>            a regular swing that is added to a value
///       <stride foot="F" lift="5" start="0" ground="0.5"/>               steps, at the speed given in the look
///     </clip>
///     <clip name="Critical" like="Attack"/>          the same clip with another name
///     <g id="figure">..</g>                          the figure itself; "behind" and "front": light effects around it,
///                                                    which are never tinted
///   </figure>
///
/// Motion.h explains springs, keys, waves and strides in detail. `pace` is a factor for the speed of all clips.
///
/// The file of a rig has the same elements. The looks, poses and clips of a figure override those of its rig. Its
/// drawings with an id replace the rig's slot of that name. A figure without `from` has no rig and describes everything
/// itself.
///
/// A pose or clip with a `kind` applies only to figures that have all of these kinds. If several clips with the same
/// name apply, the last one is used. If several poses do, each changes values of the one before, unless it is `like`
/// another pose. A clip with ability="yes" is baked only for figures that list it among their `abilities`, but
/// interface pictures can show it for all figures.
class FigureRig {
public:
    FigureRig(const Folders& folders, const std::filesystem::path& file);
    FigureRig(const FigureRig&) = delete;

    /// The colours, numbers and words that all drawings of the figure can use. The values of a pose override them.
    NamedValues look;
    /// The colour of the contour that shows whose side the figure is on. Empty for effects.
    std::string contourColour;
    std::vector<Motion> clips;
    std::vector<DerivedValue> derived;
    std::vector<Spring> springs;

    /// Returns the values for drawing the figure in a pose: its look, overridden by the values of the pose.
    NamedValues ValuesFor(const Pose& pose) const;
    /// Returns the part of the figure with this id as plain SVG, or an empty text if there is none. The parts are
    /// "figure", and "behind" and "front" for effects around it.
    std::string DrawPart(const std::string& id, const NamedValues& values) const;

    /// Whether battles can show this clip of the figure. Otherwise it is only for pictures of the interface.
    bool IsUsedInBattles(const Motion& clip) const;

    /// Returns an error with the line of a clip, to be thrown.
    SourceError ErrorAt(const Motion& clip, const std::string& message) const;

private:
    bool AppliesToFigure(pugi::xml_node node) const;
    void CheckAttributes(const Drawing& source) const;
    void CheckPartsAreUsed() const;
    void ReadAbilities();
    void ReadContourColour();
    void ReadLook();
    void ReadValues(const Drawing& source);
    void ReadClip(const Drawing& source, pugi::xml_node clipNode);
    void CopyClips();
    Stride ReadStride(const Drawing& source, pugi::xml_node node, const Motion& clip) const;
    Key ReadKey(const Drawing& source, pugi::xml_node node) const;
    Pose FindPose(const Drawing& source, pugi::xml_node referringNode, const std::string& poseName,
                  int depth = 0) const;
    void SetPoseValues(Pose& pose, const Drawing& source, pugi::xml_node node,
                       const std::set<std::string>& ignoredAttributes) const;

    Drawing figureDrawing, rigDrawing;  // the same drawing if the figure has no rig
    std::string rigFile;                // the file of rigDrawing
    std::set<std::string> kinds, abilities;
    double rateFactor = 1;
    Pose restPose;  // all values that poses can set, with their defaults
    /// The <pose> elements that apply to the figure, those of the rig first. Each has the drawing that contains it.
    std::vector<std::pair<const Drawing*, pugi::xml_node>> poses;
    /// The <clip> element of each clip, with the drawing that contains it.
    std::map<std::string, std::pair<const Drawing*, pugi::xml_node>> clipNodes;
};

}  // namespace bake
