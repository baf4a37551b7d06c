const { readFileSync } = require("node:fs");
const path = require("node:path");
const { getDefaultConfig } = require("expo/metro-config");

const BUILD_VARIABLE = /^(?:APP_ENV|EAS_BUILD_PROFILE|EXPO_PUBLIC_\w+|MOBILE_\w+_(?:URL|BASE))$/u;

// The design build's code is chosen while bundling, and only EXPO_PUBLIC_ variables reach the code.
if (process.env.APP_ENV === "design") process.env.EXPO_PUBLIC_DESIGN = "1";

const config = getDefaultConfig(__dirname);
// The condition makes Metro read the shared packages from their sources.
config.resolver.unstable_conditionNames = ["quorvex", ...config.resolver.unstable_conditionNames];
// The manifest and the build's variables are written into the code, but are no part of Metro's cache key.
config.cacheVersion = JSON.stringify([
  ["app.config.ts", "src/api/defaultExtra.json"].map((file) =>
    readFileSync(path.join(__dirname, file), "utf8"),
  ),
  Object.entries(process.env).filter(([name]) => BUILD_VARIABLE.test(name)),
]);
module.exports = config;
