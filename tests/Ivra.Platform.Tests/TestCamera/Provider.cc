// A GStreamer plug-in that adds one camera, whose picture is plain red. It is plugged in while the format of its frames
// stands in the file that the environment's KOVA_TEST_CAMERA names.
#include <gst/gst.h>
#include <sys/stat.h>

namespace {

GstElement* CreateElement(GstDevice*, const gchar* name) {
  GstElement* source = gst_element_factory_make("videotestsrc", name);
  gst_util_set_object_arg(G_OBJECT(source), "pattern", "red");
  g_object_set(source, "is-live", TRUE, nullptr);
  return source;
}

GstDevice* CreateDevice() {
  static const GType type = g_type_register_static_simple(
      GST_TYPE_DEVICE, "TestCamera", sizeof(GstDeviceClass),
      [](gpointer self, gpointer) { static_cast<GstDeviceClass*>(self)->create_element = CreateElement; },
      sizeof(GstDevice), nullptr, {});
  gchar* format = nullptr;
  g_file_get_contents(g_getenv("KOVA_TEST_CAMERA"), &format, nullptr, nullptr);
  GstCaps* caps = gst_caps_new_simple("video/x-raw", "format", G_TYPE_STRING, format, "width", G_TYPE_INT, 1023,
                                      "height", G_TYPE_INT, 600, "framerate", GST_TYPE_FRACTION, 30, 1, nullptr);
  g_free(format);
  GstStructure* properties = gst_structure_new_from_string("properties,device.path=test-camera");
  const gpointer device = g_object_new(type, "display-name", "Test camera", "device-class", "Video/Source", "caps", caps,
                                       "properties", properties, nullptr);
  gst_caps_unref(caps);
  gst_structure_free(properties);
  return GST_DEVICE(device);
}

bool IsPluggedIn() {
  struct stat file;
  return stat(g_getenv("KOVA_TEST_CAMERA"), &file) == 0 && file.st_size > 0;
}

GList* Probe(GstDeviceProvider*) { return IsPluggedIn() ? g_list_append(nullptr, CreateDevice()) : nullptr; }

void FollowPlug(GstDeviceProvider* provider) {
  static GstDevice* device = nullptr;
  if (IsPluggedIn() == (device != nullptr)) return;
  if (device) {
    gst_device_provider_device_remove(provider, device);
    gst_clear_object(&device);
  } else {
    device = GST_DEVICE(gst_object_ref_sink(CreateDevice()));
    gst_device_provider_device_add(provider, device);
  }
}

gboolean Start(GstDeviceProvider* provider) {
  FollowPlug(provider);
  const auto follow = [](gpointer started) -> gpointer {
    for (;; g_usleep(20'000)) FollowPlug(GST_DEVICE_PROVIDER(started));
  };
  g_thread_unref(g_thread_new("Test camera", follow, provider));
  return TRUE;
}

void Stop(GstDeviceProvider*) {}  // Qt never does.

void InitializeProvider(gpointer self, gpointer) {
  auto* provider = static_cast<GstDeviceProviderClass*>(self);
  provider->probe = Probe;
  provider->start = Start;
  provider->stop = Stop;
  gst_device_provider_class_set_static_metadata(provider, "Test camera", "Video/Source", "For tests", "Kova");
}

gboolean Register(GstPlugin* plugin) {
  const GType type = g_type_register_static_simple(GST_TYPE_DEVICE_PROVIDER, "TestCameraProvider",
                                                   sizeof(GstDeviceProviderClass), InitializeProvider,
                                                   sizeof(GstDeviceProvider), nullptr, {});
  return gst_device_provider_register(plugin, "testcamera", GST_RANK_PRIMARY, type);
}

}  // namespace

#define PACKAGE "kova"
GST_PLUGIN_DEFINE(GST_VERSION_MAJOR, GST_VERSION_MINOR, testcamera, "A camera for tests", Register, "1", "Proprietary",
                  "Kova", "Kova")
