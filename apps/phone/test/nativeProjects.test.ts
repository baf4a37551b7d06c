/** What Xcode and Gradle would refuse, found without them. */
import { execFile } from "node:child_process";
import { cpSync, existsSync, readdirSync, readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { promisify } from "node:util";
import { buildOnce, ROOT } from "@quorvex/test-kit/buildOnce";
import { beforeAll, describe, expect, test } from "vitest";

const MODULES = join(ROOT, "node_modules");
const APP = "apps/phone";
const PROJECT_FILES = [
  "package.json",
  "app.config.ts",
  "assets",
  "src/api/buildExtra.ts",
  "src/api/defaultExtra.json",
];

const run = promisify(execFile);
const readJson = (path: string): unknown => JSON.parse(readFileSync(join(ROOT, path), "utf8"));

const installedPackages = (): string[] =>
  readdirSync(MODULES).flatMap((name) =>
    name.startsWith("@")
      ? readdirSync(join(MODULES, name)).map((scoped) => join(name, scoped))
      : name,
  );

describe("the installed packages", () => {
  test("lie in the ranges that this Expo release supports, direct or not", () => {
    // Its own version checks use it, so this package brings it along.
    const { satisfies } = createRequire(join(MODULES, "react-native-reanimated/package.json"))(
      "semver",
    ) as { satisfies: (version: string, range: string) => boolean };
    const ranges = readJson("node_modules/expo/bundledNativeModules.json") as Record<
      string,
      string
    >;
    const { packages } = readJson("package-lock.json") as {
      packages: Record<string, { version: string }>;
    };
    const native = Object.entries(packages).flatMap(([path, { version }]) => {
      const name = path.split("node_modules/").at(-1) ?? "";
      const range = path.includes("node_modules/") ? ranges[name] : undefined;
      return range ? [{ path, version, range }] : [];
    });
    expect(native.map(({ path }) => path)).toContain("node_modules/react-native-reanimated");
    expect(native.filter(({ version, range }) => !satisfies(version, range))).toEqual([]);
  });

  test.each([
    "react-native-reanimated/scripts/validate-react-native-version.js",
    "react-native-reanimated/scripts/validate-worklets-build.js",
    "react-native-worklets/scripts/validate-react-native-version.js",
  ])("pass %s, which stops a native build", async (script) => {
    const { version } = readJson("node_modules/react-native/package.json") as { version: string };
    const check = run(process.execPath, [join(MODULES, script), version]);
    await expect(check).resolves.toMatchObject({ stderr: "" });
  });
});

describe("the generated projects", () => {
  let folder: string;
  const read = (path: string) => readFileSync(join(folder, path), "utf8");

  beforeAll(async () => {
    const inputs = [...PROJECT_FILES.map((file) => `${APP}/${file}`), "package-lock.json"];
    folder = await buildOnce("phone-native", inputs, async (copy) => {
      for (const file of PROJECT_FILES) {
        cpSync(join(ROOT, APP, file), join(copy, file), { recursive: true });
      }
      const template = join(MODULES, "expo/template.tgz");
      await run(join(MODULES, ".bin/expo"), ["prebuild", "--no-install", "--template", template], {
        cwd: copy,
        env: {
          ...process.env,
          CI: "1",
          EXPO_NO_TELEMETRY: "1",
          EXPO_OFFLINE: "1",
          EAS_BUILD_PROFILE: "production",
        },
      });
    });
  });

  test("Android asks for what the app uses, and for nothing that a library adds beside", () => {
    const manifest = read("android/app/src/main/AndroidManifest.xml");
    // Gradle merges the libraries' manifests into the app's.
    const merged = [
      manifest,
      ...installedPackages()
        .map((name) => join(MODULES, name, "android/src/main/AndroidManifest.xml"))
        .filter((path) => existsSync(path))
        .map((path) => readFileSync(path, "utf8")),
    ].join("\n");
    const permissions = (xml: string, tag: RegExp) =>
      [...xml.matchAll(tag)].map(([, name = ""]) => name);
    const blocked = permissions(
      manifest,
      /<uses-permission android:name="android\.permission\.(\w+)"[^>]*tools:node="remove"/gu,
    );
    const asked = new Set(
      permissions(merged, /<uses-permission\s+android:name="android\.permission\.(\w+)"/gu),
    );
    expect([...asked].filter((name) => !blocked.includes(name)).toSorted()).toEqual([
      "ACCESS_NETWORK_STATE",
      "CAMERA",
      "DETECT_SCREEN_CAPTURE",
      "INTERNET",
      "POST_NOTIFICATIONS",
      "RECEIVE_BOOT_COMPLETED",
      "USE_BIOMETRIC",
      "USE_FINGERPRINT",
      "VIBRATE",
      "WAKE_LOCK",
      "WRITE_EXTERNAL_STORAGE",
    ]);
    expect(manifest).toContain('android:scheme="quorvex"');
    expect(manifest).toContain('android:screenOrientation="portrait"');
    expect(read("android/app/build.gradle")).toMatch(/versionCode \d{8}\b/u);
    const activity = "android/app/src/main/java/example/quorvex/app/MainActivity.kt";
    expect(read(activity)).toContain("setRecentsScreenshotEnabled(false)");
    expect(read("android/gradle.properties")).toMatch(
      /edgeToEdgeEnabled=true[^]*android\.minSdkVersion=24/u,
    );
  });

  test("iOS has its texts, its scheme and the push entitlement", () => {
    const info = read("ios/Quorvex/Info.plist").replaceAll(/>\s+</gu, "><");
    for (const entry of [
      "<key>NSFaceIDUsageDescription</key><string>Unlock Quorvex with Face ID</string>",
      "<key>NSCameraUsageDescription</key><string>Take a photo to attach to a request</string>",
      "<key>NSPhotoLibraryUsageDescription</key><string>Choose a photo to attach to a request</string>",
      "<key>ITSAppUsesNonExemptEncryption</key><false/>",
      "<key>CFBundleURLSchemes</key><array><string>quorvex</string>",
    ]) {
      expect(info).toContain(entry);
    }
    // Minutes since 1970.
    expect(info).toMatch(/<key>CFBundleVersion<\/key><string>\d{8}</u);
    expect(info).not.toContain("NSMicrophoneUsageDescription");
    expect(read("ios/Quorvex/Supporting/tr.lproj/InfoPlist.strings")).toContain("Face ID ile açın");
    expect(read("ios/Quorvex/Quorvex.entitlements")).toMatch(
      /aps-environment<\/key>\s*<string>production/u,
    );
    expect(JSON.parse(read("ios/Podfile.properties.json"))).toMatchObject({
      "ios.deploymentTarget": "16.4",
    });
  });
});
