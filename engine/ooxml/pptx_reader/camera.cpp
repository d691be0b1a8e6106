// The cameras of DrawingML (ECMA-376 20.1.10.47) as the scenes that engine/shape draws.
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/pptx_reader/slide_looks.h"

namespace kx::pptx {

namespace {

enum Projection : uint8_t { kParallel, kOblique, kPerspective };

// The table below fills the fields by position, so their order must not change: {kParallel, -35,
// -45, 60} is lat -35, lon -45 and rev 60. Fields that an entry leaves out stay 0.
struct Camera {
    Projection projection = kParallel;
    // Degrees.
    int32_t lat = 0;
    int32_t lon = 0;
    int32_t rev = 0;
    // The side of the camera: -1, 0 or 1.
    int32_t x = 0;
    int32_t y = 0;
    int32_t skew = 0;
};

// clang-format off
constexpr Named<Camera> kCameras[] = {
    {"isometricBottomDown", {kParallel, -35, -45, 60}}, {"isometricLeftDown", {kParallel, -35, 45}},
    {"isometricOffAxis1Left", {kParallel, -18, 65}}, {"isometricOffAxis1Right", {kParallel, -18, -25}},
    {"isometricOffAxis1Top", {kParallel, 58, -52, -57}}, {"isometricOffAxis2Left", {kParallel, -18, 27}},
    {"isometricOffAxis2Right", {kParallel, -18, -63}}, {"isometricOffAxis2Top", {kParallel, 58, 54, 57}},
    {"isometricRightUp", {kParallel, -35, -45}}, {"isometricTopUp", {kParallel, 35, -45, -60}},
    {"obliqueBottomLeft", {kOblique, 0, 0, 0, -1, 1, 45}}, {"obliqueBottomRight", {kOblique, 0, 0, 0, 1, 1, 135}},
    {"obliqueTopLeft", {kOblique, 0, 0, 0, -1, -1, -45}}, {"obliqueTopRight", {kOblique, 0, 0, 0, 1, -1, -135}},
    {"perspectiveAbove", {kPerspective, 20}}, {"perspectiveBelow", {kPerspective, -20}},
    {"perspectiveContrastingLeftFacing", {kPerspective, -10, 45, 3}},
    {"perspectiveContrastingRightFacing", {kPerspective, -10, -45, -3}}, {"perspectiveFront", {kPerspective}},
    {"perspectiveHeroicExtremeLeftFacing", {kPerspective, -10, 35, 2}},
    {"perspectiveHeroicExtremeRightFacing", {kPerspective, -10, -35, -2}},
    {"perspectiveLeft", {kPerspective, 0, 20}}, {"perspectiveRelaxed", {kPerspective, 50}},
    {"perspectiveRelaxedModerately", {kPerspective, 35}}, {"perspectiveRight", {kPerspective, 0, -20}},
    {"legacyObliqueBottomLeft", {kOblique, 0, 0, 0, -1, 1, 45}},
    {"legacyObliqueBottomRight", {kOblique, 0, 0, 0, 1, 1, 135}},
    {"legacyObliqueTopLeft", {kOblique, 0, 0, 0, -1, -1, -45}},
    {"legacyObliqueTopRight", {kOblique, 0, 0, 0, 1, -1, -135}}, {"legacyPerspectiveFront", {kPerspective}},
    {"legacyPerspectiveBottom", {kPerspective, 0, 0, 0, 0, 1}},
    {"legacyPerspectiveBottomLeft", {kPerspective, 0, 0, 0, -1, 1}},
    {"legacyPerspectiveTop", {kPerspective, 0, 0, 0, 0, -1}},
    {"legacyPerspectiveTopRight", {kPerspective, 0, 0, 0, 1, -1}}};
// clang-format on

constexpr int32_t kViewpointOffset = 1250000;  // EMU
constexpr int32_t kObliqueSkewAmount = 50;

// Whole degrees, above -180 and up to 180.
int32_t DrawingAngleToDegrees(int32_t angle) {
    constexpr int32_t kDegree = 60000, kHalfTurn = 180 * kDegree;
    // With 21000000, which is 350 degrees, the remainder is unchanged and above the half turn, so
    // a full turn is taken off: -600000, or -10 degrees. The division drops fractions of a degree.
    angle %= 2 * kHalfTurn;
    return (angle > kHalfTurn ? angle - 2 * kHalfTurn : angle) / kDegree;
}

// An oblique camera counts as parallel and differs by its skew. For obliqueBottomLeft, with x -1,
// y 1 and skew 45, the viewpoint is (-1250000, 1250000), the origin (-0.5, 0.5) and the skew
// amount 50.
Scene3DProperties SceneOf(const Camera& camera) {
    Scene3DProperties scene;
    scene.rotationX = camera.lat;
    scene.rotationY = camera.lon;
    scene.rotationZ = camera.rev;
    scene.viewpointX = camera.x * kViewpointOffset;
    scene.viewpointY = camera.y * kViewpointOffset;
    scene.originX = camera.x / 2.0;
    scene.originY = camera.y / 2.0;
    scene.skewAngle = camera.skew;
    scene.skewAmount = camera.projection == kOblique ? kObliqueSkewAmount : 0;
    scene.isParallel = camera.projection != kPerspective;
    scene.switches = scene.isParallel ? Scene3DProperties::kParallel : Scene3DProperties::kPerspective;
    return scene;
}

}  // namespace

// Gives a shape its depth and scene if its properties have a 3D scene, and otherwise leaves it
// alone. A camera name that is not in the table counts as a parallel view from the front.
void applyCameraPreset(const dml::ShapePropertiesHandler& properties, ppt::SlideShape& shape) {
    if (!properties.scene3d) return;
    const std::string_view name = properties.scene3d->cameraName();
    Camera camera = ValueOfName(kCameras, name).value_or(Camera());
    // A rotation in the file replaces all three angles of the preset, but its projection, side and
    // skew remain. The table has its angles in the sense of the scene already, so just those of
    // the file change sign here: a lat of 1200000 becomes -20.
    if (const auto& rotation = properties.scene3d->rotation) {
        camera.lat = -DrawingAngleToDegrees(rotation->lat);
        camera.lon = DrawingAngleToDegrees(rotation->lon);
        camera.rev = -DrawingAngleToDegrees(rotation->rev);
    }
    int32_t depth = properties.sp3d ? properties.sp3d->extrusionH.value_or(0) : 0;
    // The legacy presets begin with "legacy" and so keep their full depth. This has to come before
    // the test for flat shapes, as a depth of 1 becomes 0 here.
    if (name.starts_with("oblique")) depth /= 2;
    // Seen from the front it looks flat, so it is kept as a flat shape, which preserves its gradient or
    // picture.
    const bool isTurned = camera.lat != 0 || camera.lon != 0 || camera.rev != 0;
    // A shape that is not turned needs both a depth and a camera at its side to show any of that
    // depth. So perspectiveFront stays flat at any depth, and obliqueTopLeft stays flat without
    // one.
    if (!isTurned && (depth <= 0 || (camera.x == 0 && camera.y == 0))) return;

    // A turned shape gets here even with no depth or a negative one, hence the lower limit of 0.
    shape.object3D = {
        .extrudeBackward = std::max(depth, 0), .isOn = true, .switches = Object3DProperties::kOn};
    shape.scene3D = SceneOf(camera);
    // After the scene is assigned, since that would overwrite the mode.
    if (properties.sp3d && properties.sp3d->isWireframe())
        shape.scene3D->renderMode = Scene3DProperties::kWireframe;
}

}  // namespace kx::pptx
