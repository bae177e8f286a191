#pragma once
#include <QString>
#include <span>
#include <string_view>
#include <vector>

// The table of all ways to draw: techniques, each with its passes in order. A pass names its shaders and says how what
// they give is blended, tested and kept. It is constant data; who draws finds a pass by its name.
namespace Ivra::HelixPlugin3D {

enum class BlendFactor { Zero, One, SourceAlpha, InverseSourceAlpha, DestinationAlpha };

/// How a pass's colours join those that are there. Results are always added.
struct BlendState {
  struct Target {
    bool IsOn = false;
    BlendFactor SourceColor = BlendFactor::One, DestinationColor = BlendFactor::Zero;
    BlendFactor SourceAlpha = BlendFactor::One, DestinationAlpha = BlendFactor::Zero;
    bool WritesColor = true, WritesAlpha = true;
  };
  Target First;
  /// Of a pass that draws into two pictures at once.
  Target Second;
  bool IsIndependent = false;
};

enum class Comparison { Never, Less, Equal, LessEqual, Greater, NotEqual, Always };
enum class StencilOperation { Keep, Zero, Replace, Increment };

struct DepthStencilState {
  bool IsTested = true, IsWritten = true;
  Comparison Depth = Comparison::Less;
  bool HasStencil = false;
  quint8 ReadMask = 0, WriteMask = 0;
  /// For the front face. No back face ever passes.
  StencilOperation OnFail = StencilOperation::Keep, OnDepthFail = StencilOperation::Keep,
                   OnPass = StencilOperation::Keep;
  Comparison Stencil = Comparison::Always;
};

struct RasterState {
  bool FrontIsCounterClockwise = true;
  int DepthBias = 0;
  float DepthBiasClamp = 0;
  bool ClipsDepth = false;
  bool HasScissor = false;
};

enum class Topology { Undefined, PointList, TriangleList, TriangleStrip, PatchListOf3 };

/// What a vertex shader takes for each corner. Without a name it takes nothing.
struct InputLayout {
  std::string_view ByteCode;
  std::vector<std::string_view> Elements;
};

struct ShaderPass {
  std::string_view Name;
  /// In the order vertex, hull, domain, geometry, pixel.
  std::vector<std::string_view> Shaders;
  // Null where the pass leaves that state as it is.
  const BlendState* Blend = nullptr;
  const DepthStencilState* DepthStencil = nullptr;
  const RasterState* Raster = nullptr;
  HelixPlugin3D::Topology Topology = HelixPlugin3D::Topology::Undefined;
  int StencilRef = 0;
  /// In place of the technique's; null for most.
  const InputLayout* OwnInputLayout = nullptr;
};

struct Technique {
  std::string_view Name;
  HelixPlugin3D::InputLayout InputLayout;
  std::vector<ShaderPass> Passes;
};

/// All nine, in their order.
const std::vector<Technique>& LoadTechniqueDescriptions();

/// Throws where the technique or the pass is unknown.
const ShaderPass& FindPass(std::string_view technique, std::string_view pass);

}  // namespace Ivra::HelixPlugin3D
