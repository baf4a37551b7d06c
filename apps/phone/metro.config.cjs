const { getDefaultConfig } = require("expo/metro-config");

const config = getDefaultConfig(__dirname);
// The condition makes Metro read the shared packages from their sources.
config.resolver.unstable_conditionNames = ["quorvex", ...config.resolver.unstable_conditionNames];
module.exports = config;
