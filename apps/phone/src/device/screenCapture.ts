import { Platform } from "react-native";

/** Blocks screenshots on Android until the returned function is called. Failures are ignored. */
export function blockScreenCapture(key: string): () => void {
  if (Platform.OS !== "android") return () => {};
  const blocked = import("expo-screen-capture")
    .then(async (capture) => {
      await capture.preventScreenCaptureAsync(key);
      return capture;
    })
    .catch(() => null);
  return () =>
    void blocked.then((capture) => capture?.allowScreenCaptureAsync(key)).catch(() => {});
}
