/*
 * Prepares what the routes need and sends people elsewhere when the session or the lock calls for
 * it. RootLayout provides the theme, RootStack holds the routes back until its loads are over, and
 * useAuthRouting turns events from the API and the lock into a reset to another path.
 */
import { Stack, useNavigationContainerRef } from "expo-router";
import { useEffect, useState } from "react";
import { View } from "react-native";
import { authEvents } from "../../api/authEvents";
import { IS_DESIGN } from "../../api/buildConfig";
import { loadStoredLang } from "../../i18n/language";
import { resetTo, setNavigationContainer } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import * as lock from "../../session/lock";
import { loadActive } from "../../session/role";
import { signOutReason } from "../../session/signOutReason";
import { hasLocalSession } from "../../session/store";
import { useAppFonts } from "../../theme/fonts";
import { ThemeProvider, useAppearance } from "../../theme/ThemeProvider";
import { SilenceStrip } from "./SilenceStrip";

async function showLockIfTripped(): Promise<void> {
  // Nothing is locked without a session, for example while the person fetches a mailed code.
  if (lock.isLocked() && !IS_DESIGN && (await hasLocalSession())) resetTo(PATHS.lock);
}

function useAuthRouting(): void {
  const container = useNavigationContainerRef();
  useEffect(() => {
    // Comes before the listeners, because they navigate through resetTo.
    setNavigationContainer(container);
    lock.start();
    const stops = [
      authEvents.on("signedOut", () => resetTo(`${PATHS.login}?reason=${signOutReason()}`)),
      authEvents.on("updateRequired", () => resetTo(PATHS.updateRequired)),
      lock.subscribe(() => void showLockIfTripped()),
      lock.stop,
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [container]);
}

/** Draws nothing until the font and the stored choices are there, so that the first frame is right. */
function RootStack() {
  const hasFonts = useAppFonts();
  const { ready: hasLook, theme } = useAppearance();
  const [hasChoices, setHasChoices] = useState(false);
  // Called before the early return below, so events are heard even while nothing is drawn and the
  // order of hooks stays fixed.
  useAuthRouting();
  useEffect(() => {
    // finally also runs when a load fails, so a failed load doesn't keep the app blank.
    void Promise.all([loadStoredLang(), loadActive()]).finally(() => setHasChoices(true));
  }, []);
  if (!hasFonts || !hasLook || !hasChoices) return null;
  return (
    <View style={{ flex: 1 }}>
      <Stack
        screenOptions={{
          headerShown: false,
          animation: "fade",
          contentStyle: { backgroundColor: theme.colors.bg },
        }}
      />
      <SilenceStrip />
    </View>
  );
}

/**
 * RootStack calls useAppearance, so it has to sit inside the provider and can't be merged into
 * this component.
 */
export function RootLayout() {
  return (
    <ThemeProvider>
      <RootStack />
    </ThemeProvider>
  );
}
