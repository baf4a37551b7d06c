import { Stack } from "expo-router";
import { useEffect, useState, useSyncExternalStore } from "react";
import { View } from "react-native";
import { authEvents } from "../../api/authEvents";
import { IS_DESIGN } from "../../api/buildConfig";
import { SheetCoverContext } from "../../components/BottomSheet";
import { clearCache } from "../../lib/queryCache";
import * as realtime from "../../lib/realtime";
import { takeDestination } from "../../session/destination";
import { isLocked, subscribe } from "../../session/lock";
import { useTheme } from "../../theme/ThemeProvider";
import { Splash, SplashArt } from "../boot/Splash";
import { InAppBanner } from "../notifications/InAppBanner";
import * as push from "../notifications/push";
import { openEmployerAccess } from "../signIn/employerAccess";
import { AppTabBar } from "./AppTabBar";
import { PrivacyCover } from "./PrivacyCover";
import { openDestination } from "./openDestination";

const COVER = <PrivacyCover />;

/** The shell's last child, so that its clean-up runs after the screens have stopped reading the cache. */
function ShellServices() {
  useEffect(() => {
    realtime.start();
    void push.register();
    const stops = [
      realtime.stop,
      push.start(),
      authEvents.on("mfaRequired", openEmployerAccess),
      clearCache,
    ];
    const destination = takeDestination();
    if (destination) openDestination(destination);
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return null;
}

/** The signed-in shell. It checks the lock itself, because a link or Back can lead straight into it. */
export function AppLayout() {
  const { colors } = useTheme();
  const isClosed = useSyncExternalStore(subscribe, isLocked) && !IS_DESIGN;
  const [arrivedLocked] = useState(isClosed);
  // If the shell was open, whatever has locked it is routing already.
  if (isClosed) return arrivedLocked ? <Splash remembersLink /> : <SplashArt />;
  return (
    <SheetCoverContext value={COVER}>
      <View style={{ flex: 1, backgroundColor: colors.bg }}>
        <Stack
          screenOptions={{ headerShown: false, contentStyle: { backgroundColor: colors.bg } }}
        />
        <AppTabBar />
        <InAppBanner />
        {COVER}
        <ShellServices />
      </View>
    </SheetCoverContext>
  );
}
