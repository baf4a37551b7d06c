import { Stack } from "expo-router";
import { useEffect } from "react";
import { loadStoredLang } from "../i18n/language";
import { useAppFonts } from "../theme/fonts";
import { ThemeProvider } from "../theme/ThemeProvider";

export default function RootLayout() {
  const hasFonts = useAppFonts();
  useEffect(() => void loadStoredLang(), []);
  return (
    <ThemeProvider>{hasFonts && <Stack screenOptions={{ headerShown: false }} />}</ThemeProvider>
  );
}
