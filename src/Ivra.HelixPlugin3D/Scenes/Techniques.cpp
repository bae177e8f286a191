/*
 * Builds the table of techniques on first use and finds single passes in it. The mesh passes are
 * written once; the batched and instanced techniques copy chosen ones by name and swap some
 * shaders, so a change to a pass's blending or depth state reaches its copies too. Passes hold
 * pointers to the state constants, which live as long as the program. The table does not change
 * once built, so references into it stay valid.
 */
#include "Ivra.HelixPlugin3D/Scenes/Techniques.h"

#include <algorithm>

#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::HelixPlugin3D {
namespace {

using enum BlendFactor;
using enum Topology;
using Do = StencilOperation;

using Names = std::vector<std::string_view>;

// Colour is source * a + there * (1 - a): white of alpha 0.25 on black gives 0.25. The alphas are
// each multiplied by themselves and added: 0.5 on 0.5 gives 0.25 + 0.25 = 0.5.
constexpr BlendState alpha{.First = {true, SourceAlpha, InverseSourceAlpha, SourceAlpha, DestinationAlpha}};
constexpr BlendState opaque{};
// For passes that are run for their depth, stencil or vertex output alone.
constexpr BlendState noColor{.First = {.WritesColor = false, .WritesAlpha = false}};
// Adds the colour in full and leaves the alpha that is there, as the source's is multiplied by
// zero.
constexpr BlendState additive{.First = {true, One, One, Zero, One}};
// The first picture sums colours and alphas. The second takes alpha alone and multiplies what is
// there by 1 - a: two layers of 0.5 turn 1 into 0.5, then 0.25. Sums and products come out the
// same in any order, so the layers need no sorting. The two targets differ, hence IsIndependent.
constexpr BlendState weighted{.First = {true, One, One, One, One},
                              .Second = {true, Zero, InverseSourceAlpha, Zero, InverseSourceAlpha, false, true},
                              .IsIndependent = true};

constexpr DepthStencilState less{};
// Lets a surface be drawn again at the very depth that an earlier pass, such as a depth prepass,
// has written; plain less would reject it.
constexpr DepthStencilState lessEqual{.Depth = Comparison::LessEqual};
// Hidden by what is nearer, but hides nothing itself, so see-through layers do not cut each other
// off.
constexpr DepthStencilState lessReadOnly{.IsWritten = false};
constexpr DepthStencilState lessEqualReadOnly{.IsWritten = false, .Depth = Comparison::LessEqual};

// None of these states writes depth, for the second value is fixed to false. The operations are in
// the order stencil failed, depth failed, both passed.
constexpr DepthStencilState stencil(bool testsDepth, Comparison depth, quint8 readMask, quint8 writeMask,
                                    std::array<StencilOperation, 3> operations, Comparison comparison) {
  return {testsDepth, false, depth, true, readMask, writeMask, operations[0], operations[1], operations[2], comparison};
}
// Writes the pass's StencilRef wherever the mesh covers a pixel, whatever its depth, as neither
// test can fail.
constexpr DepthStencilState stencilMark =
    stencil(false, Comparison::Always, 0, 0xFF, {Do::Keep, Do::Keep, Do::Replace}, Comparison::Always);
// Adds one for each front face over a pixel. Starting from 0, a pixel under a single face holds 1,
// the value that EffectMeshXRayP2 asks for with its StencilRef.
constexpr DepthStencilState stencilCount =
    stencil(false, Comparison::Always, 0, 0xFF, {Do::Keep, Do::Keep, Do::Increment}, Comparison::Always);
// First of three steps: sets the whole silhouette to StencilRef. Both tests pass everywhere, so
// the two Zero operations do not come into play.
constexpr DepthStencilState gridMark =
    stencil(false, Comparison::Always, 0, 0xFF, {Do::Zero, Do::Zero, Do::Replace}, Comparison::Always);
// Second step: clears the mark where the mesh is in view and keeps it where something nearer
// covers it. With a read mask of 0 both sides of the stencil comparison are 0, so Equal always
// holds and depth alone decides.
constexpr DepthStencilState gridDepth =
    stencil(true, Comparison::LessEqual, 0, 0xFF, {Do::Zero, Do::Keep, Do::Zero}, Comparison::Equal);
// Third step: draws where the mark is left. Depth is not tested, so its NotEqual has no effect,
// and the write mask of 0 keeps the marks as they are.
constexpr DepthStencilState stencilEqual =
    stencil(false, Comparison::NotEqual, 0xFF, 0, {Do::Keep, Do::Keep, Do::Keep}, Comparison::Equal);
// Draws the parts that lie behind something: Greater passes where a smaller depth is already
// there, and the stencil must equal StencilRef as well.
constexpr DepthStencilState hiddenBehind =
    stencil(true, Comparison::Greater, 0xFF, 0, {Do::Keep, Do::Keep, Do::Keep}, Comparison::Equal);
constexpr DepthStencilState noDepth{.IsTested = false, .IsWritten = false, .Depth = Comparison::Always};

constexpr RasterState noCulling{};
// The positive bias pushes the grid a little away from the eye, so that a surface in the same
// plane wins the depth test instead of flickering through it.
constexpr RasterState grid{.DepthBias = 10, .DepthBiasClamp = 1000, .ClipsDepth = true, .HasScissor = true};
// Here clockwise triangles are the front ones, opposite to the default.
constexpr RasterState sprite{.FrontIsCounterClockwise = false, .HasScissor = true};

// A static, since the pass keeps a pointer to it.
const InputLayout& boneLayout() {
  static const InputLayout layout{"vsBoneSkinningBasic",
                                  {"POSITION", "NORMAL", "TANGENT", "BINORMAL", "BONEIDS", "BONEWEIGHTS"}};
  return layout;
}

// The full set of mesh passes, and the source that the derived techniques copy from. Each entry
// follows the field order of ShaderPass: name, shaders, blend, depth and stencil, raster,
// topology, StencilRef, own layout. An empty pair of braces in the raster's place is a null
// pointer, which leaves that state alone.
std::vector<ShaderPass> meshPasses() {
  const Names tessellated = {"VSMeshTessellation", "HSMeshTessellation", "DSMeshTessellation"};
  // The pixel shader has to come last, as shaders are listed in pipeline order.
  const auto tessellatedWith = [&](std::string_view pixels) {
    Names all = tessellated;
    all.push_back(pixels);
    return all;
  };
  // Every pass that blends with weighted has a read-only depth state; keep it so for new ones, or
  // near layers would drop those behind them. Passes that end in P1, P2 and P3 build on the
  // stencil values of the ones before and must share their StencilRef: the grid's marks are set to
  // 1 and later compared with 1.
  return {
      {"Default", {"VSMeshDefault", "PSMeshBlinnPhong"}, &alpha, &lessEqual},
      {"PhysicsBasedRendering", {"VSMeshDefault", "PSMeshPBR"}, &alpha, &lessEqual},
      {"RenderColors", {"VSMeshDefault", "PSMeshVertColor"}, &alpha, &lessEqual},
      {"RenderNormals", {"VSMeshDefault", "PSMeshVertNormal"}, &alpha, &lessEqual},
      {"RenderPositions", {"VSMeshDefault", "PSMeshVertPosition"}, &opaque, &less},
      {"RenderDiffuse", {"VSMeshDefault", "PSMeshDiffuseMap"}, &alpha, &lessEqual},
      {"ColorStripe1D", {"VSMeshDefault", "PSMeshColorStripe"}, &alpha, &lessEqual},
      {"RenderViewCube", {"VSMeshDefault", "PSMeshViewCube"}, &opaque, &less},
      {"RenderNormalVector", {"VSMeshDefault", "GSMeshNormalVector", "PSLineColor"}, &opaque, &less, {}, PointList},
      {"MeshOITPass", {"VSMeshDefault", "PSMeshBlinnPhongOIT"}, &weighted, &lessReadOnly},
      {"MeshPhysicsBasedOITPass", {"VSMeshDefault", "PSMeshPBROIT"}, &weighted, &lessReadOnly},
      {"RenderDiffuseOIT", {"VSMeshDefault", "PSMeshDiffuseMapOIT"}, &weighted, &lessReadOnly},
      {"MeshBoneSkinned",
       {"VSMeshBoneSkinnedBasic", "GSMeshBoneSkinnedOut"},
       &noColor,
       &noDepth,
       {},
       PointList,
       0,
       &boneLayout()},
      {"DepthPrepass", {"VSMeshDepth", "PSDepthStencilOnly"}, &noColor, &less},
      {"MeshSSAOPass", {"VSMeshSSAO", "PSSSAOP1"}, &opaque, &lessEqual},
      {"MeshTriTessellation", tessellatedWith("PSMeshBlinnPhong"), &alpha, &lessEqual, {}, PatchListOf3},
      {"MeshTriTessellationOIT", tessellatedWith("PSMeshBlinnPhongOIT"), &weighted, &lessReadOnly, {}, PatchListOf3},
      {"MeshPBRTriTessellation", tessellatedWith("PSMeshPBR"), &alpha, &lessEqual, {}, PatchListOf3},
      {"MeshPBRTriTessellationOIT", tessellatedWith("PSMeshPBROIT"), &weighted, &lessReadOnly, {}, PatchListOf3},
      {"RenderMeshOutline", {"VSMeshDefault", "PSMeshXRay"}, &additive, &lessEqualReadOnly},
      {"RenderShadow", {"VSMeshShadow", "PSShadow"}, &noColor, &less},
      {"Wireframe", {"VSMeshWireframe", "PSMeshWireframe"}, &opaque, &lessEqualReadOnly, {}, TriangleList},
      {"WireframeOIT", {"VSMeshWireframe", "PSMeshWireframeOIT"}, &weighted, &lessEqualReadOnly, {}, TriangleList},
      {"RenderMeshOutlineP1", {"VSMeshWireframe", "PSMeshOutlineQuadStencil"}, &opaque, &stencilMark, {}, Undefined, 1},
      {"EffectMeshXRayP1", {"VSMeshWireframe", "PSDepthStencilOnly"}, &noColor, &stencilCount},
      {"EffectMeshXRayP2", {"VSMeshDefault", "PSEffectMeshXRay"}, &additive, &hiddenBehind, {}, Undefined, 1},
      {"EffectMeshXRayGridP1", {"VSMeshWireframe", "PSDepthStencilOnly"}, &noColor, &gridMark, {}, Undefined, 1},
      {"EffectMeshXRayGridP2", {"VSMeshWireframe", "PSDepthStencilOnly"}, &noColor, &gridDepth, {}, Undefined, 1},
      {"EffectMeshXRayGridP3", {"VSMeshDefault", "PSEffectXRayGrid"}, &alpha, &stencilEqual, {}, Undefined, 1},
      {"EffectMeshDiffueXRayGridP3",
       {"VSMeshDefault", "PSEffectDiffuseXRayGrid"},
       &alpha,
       &stencilEqual,
       {},
       Undefined,
       1},
  };
}

/// The passes of those names, with some of their shaders replaced.
std::vector<ShaderPass> derive(const std::vector<ShaderPass>& passes, const Names& names,
                               const std::vector<std::pair<std::string_view, std::string_view>>& replacements) {
  std::vector<ShaderPass> derived;
  for (const std::string_view name : names) {
    // Every name must be among the passes, as the result is dereferenced without a check. The copy
    // leaves the source pass untouched.
    ShaderPass pass = *std::ranges::find(passes, name, &ShaderPass::Name);
    // The pairs are applied in turn, so a new name must not be the old name of a later pair.
    // Shaders that no pair names stay: "RenderNormalVector" gets another vertex shader but keeps
    // its other two.
    for (const auto& [from, to] : replacements) std::ranges::replace(pass.Shaders, from, to);
    derived.push_back(std::move(pass));
  }
  return derived;
}

// Puts the table together. The lists of names choose which mesh passes a derived technique has,
// and in which order; a pass left out of a list is unknown to FindPass there.
std::vector<Technique> describe() {
  const std::vector<ShaderPass> mesh = meshPasses();
  // The outline and x-ray passes, which end both lists below. Their steps stand in the order in
  // which they build on each other.
  const Names meshEnd = {"RenderMeshOutlineP1",       "EffectMeshXRayP1",     "EffectMeshXRayP2",
                         "EffectMeshXRayGridP1",      "EffectMeshXRayGridP2", "EffectMeshXRayGridP3",
                         "EffectMeshDiffueXRayGridP3"};
  // All but the view cube and the four tessellation passes.
  Names batched = {"Default",           "PhysicsBasedRendering",
                   "RenderColors",      "RenderNormals",
                   "RenderPositions",   "RenderDiffuse",
                   "ColorStripe1D",     "RenderNormalVector",
                   "MeshOITPass",       "MeshPhysicsBasedOITPass",
                   "MeshBoneSkinned",   "RenderDiffuseOIT",
                   "DepthPrepass",      "MeshSSAOPass",
                   "RenderMeshOutline", "RenderShadow",
                   "Wireframe",         "WireframeOIT"};
  // Has the two Blinn-Phong tessellation passes, but neither those for PBR nor
  // "RenderMeshOutline".
  Names instanced = {"Default",
                     "PhysicsBasedRendering",
                     "RenderColors",
                     "RenderNormals",
                     "RenderPositions",
                     "RenderDiffuse",
                     "ColorStripe1D",
                     "RenderNormalVector",
                     "MeshBoneSkinned",
                     "MeshOITPass",
                     "MeshPhysicsBasedOITPass",
                     "RenderDiffuseOIT",
                     "DepthPrepass",
                     "MeshSSAOPass",
                     "MeshTriTessellation",
                     "MeshTriTessellationOIT",
                     "RenderShadow",
                     "Wireframe",
                     "WireframeOIT"};
  batched.insert(batched.end(), meshEnd.begin(), meshEnd.end());
  instanced.insert(instanced.end(), meshEnd.begin(), meshEnd.end());

  // What a corner of a mesh holds in all three mesh techniques. Further elements go behind these;
  // equal names are told apart by their place alone, so neither order nor number may change
  // without the shaders.
  const Names corner = {"POSITION", "NORMAL", "TANGENT", "BINORMAL", "TEXCOORD", "COLOR"};
  const auto cornerAnd = [&](const Names& more) {
    Names all = corner;
    all.insert(all.end(), more.begin(), more.end());
    return all;
  };
  // An empty layout means that the vertex shader takes no input, as with the grid and the
  // techniques that cover the screen.
  return {
      {"RenderMesh", {"vsMeshDefault", cornerAnd({"TEXCOORD", "TEXCOORD", "TEXCOORD", "TEXCOORD"})}, mesh},
      {"RenderMeshBatch",
       {"vsMeshBatched", cornerAnd({"COLOR"})},
       derive(mesh, batched,
              {{"VSMeshDefault", "VSMeshBatched"},
               {"VSMeshSSAO", "VSMeshBatchedSSAO"},
               {"VSMeshShadow", "VSMeshBatchedShadow"},
               {"VSMeshWireframe", "VSMeshBatchedWireframe"}})},
      {"RenderInstancingMesh",
       {"vsMeshInstancing", cornerAnd({"TEXCOORD", "TEXCOORD", "TEXCOORD", "TEXCOORD", "COLOR", "COLOR", "TEXCOORD"})},
       derive(mesh, instanced,
              {{"VSMeshDefault", "VSMeshInstancing"}, {"VSMeshTessellation", "VSMeshInstancingTessellation"}})},
      {"Skybox",
       {"vsSkybox", {"SV_POSITION"}},
       {{"Default", {"VSSkybox", "PSSkybox"}, &opaque, &lessEqualReadOnly, &noCulling}}},
      {"PlaneGrid", {}, {{"Default", {"VSPlaneGrid", "PSPlaneGrid"}, &alpha, &lessReadOnly, &grid, TriangleStrip}}},
      {"ScreenQuad", {}, {{"Default", {"VSScreenQuad", "PSScreenDup"}, &alpha, &lessEqual, &noCulling, TriangleStrip}}},
      {"Sprite2D",
       {"vsSprite", {"POSITION", "TEXCOORD", "COLOR"}},
       {{"Default", {"VSSprite2D", "PSSprite2D"}, &alpha, &noDepth, &sprite, TriangleList}}},
      {"SSAO",
       {},
       {{"Default", {"VSSSAO", "PSSSAO"}, &opaque, &noDepth, &noCulling, TriangleStrip},
        {"EffectBlurHorizontal",
         {"VSMeshOutlineScreenQuad", "PSSSAOBlur"},
         &opaque,
         &noDepth,
         &noCulling,
         TriangleStrip}}},
      {"PostEffectFXAA",
       {},
       {{"LumaPass", {"VSMeshOutlineScreenQuad", "PSEffectLUMA"}, &opaque, &noDepth, &noCulling, TriangleStrip},
        {"FXAAPass", {"VSMeshOutlineScreenQuad", "PSEffectFXAA"}, &opaque, &noDepth, &noCulling, TriangleStrip}}},
  };
}

}  // namespace

const std::vector<Technique>& LoadTechniqueDescriptions() {
  // Built by the first call; C++ lets other threads that come meanwhile wait until it is done.
  static const std::vector<Technique> techniques = describe();
  return techniques;
}

// Both names must match exactly. The technique is needed because many have a pass called
// "Default". The reference points into the static table, so callers may keep it.
const ShaderPass& FindPass(std::string_view technique, std::string_view pass) {
  for (const Technique& each : LoadTechniqueDescriptions()) {
    if (each.Name != technique) continue;
    const auto found = std::ranges::find(each.Passes, pass, &ShaderPass::Name);
    // A known technique without this pass falls through to the same exception as an unknown one.
    if (found != each.Passes.end()) return *found;
  }
  // The sizes are passed along because a string_view need not end with a zero.
  throw ArgumentException(QString("There is no pass \"%1\" of the technique \"%2\".")
                              .arg(QString::fromUtf8(pass.data(), static_cast<qsizetype>(pass.size())),
                                   QString::fromUtf8(technique.data(), static_cast<qsizetype>(technique.size()))));
}

}  // namespace Ivra::HelixPlugin3D
