import type { ExpoConfig } from "expo/config";

const config: ExpoConfig = {
  name: "Quorvex",
  slug: "quorvex",
  scheme: "quorvex",
  userInterfaceStyle: "automatic",
  web: { output: "single" },
  plugins: ["expo-router"],
};

export default config;
