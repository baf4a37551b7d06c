/*
 * Shows the brand while the app works out where to start, then resets to that path. firstPath
 * picks the path, leave goes there, and checkVersion starts afterwards, so the first move can't
 * override the update screen. A version that is too old is announced as an event, which RootLayout
 * answers. SplashArt is the picture alone, without this logic.
 */
import { useUnstableGlobalHref } from "expo-router";
import { useEffect, useEffectEvent, useState } from "react";
import { View } from "react-native";
import { meta } from "../../api/auth";
import { authEvents } from "../../api/authEvents";
import { APP_VERSION, IS_DESIGN } from "../../api/buildConfig";
import { AppText } from "../../components/AppText";
import { GradientBackground } from "../../components/GradientBackground";
import { Logo } from "../../components/Logo";
import { Screen } from "../../components/Screen";
import { useT } from "../../i18n/language";
import { resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { rememberDestination } from "../../session/destination";
import { lockedPath } from "../../session/nav";
import { useAppearance, useTheme } from "../../theme/ThemeProvider";
import { compareVersions } from "./compareVersions";

async function firstPath(hasChosenLook: boolean): Promise<string> {
  // A path from the lock wins. If that is null, a chosen look leads to the login, and none leads
  // to the look picker.
  return (await lockedPath()) ?? (hasChosenLook ? PATHS.login : PATHS.appearanceSetup);
}

/** Nothing waits for it: without a network, the PIN can still be entered. */
async function checkVersion(): Promise<void> {
  // A failed request counts as no answer, and the minimum version is then an empty string.
  const service = await meta().catch(() => null);
  if (compareVersions(APP_VERSION, service?.minAppVersion ?? "") < 0)
    authEvents.emit("updateRequired");
}

export function SplashArt() {
  const { space, size, radius, brand, colors } = useTheme();
  const t = useT();
  // Shared by the track and its fill. The fill is a fixed 45%, not a measure of progress.
  const bar = { height: size.progressH, borderRadius: radius.pill };
  return (
    <Screen statusBar="light">
      <GradientBackground
        style={{
          flex: 1,
          alignItems: "center",
          justifyContent: "center",
          gap: space.splashMidGap,
          paddingBottom: space.splashMidBottom,
        }}
      >
        <Logo size="xl" />
        <AppText role="heading" variant="word" color="onAccent">
          {t("auth.brand")}
        </AppText>
        <View style={[bar, { width: size.progressW, backgroundColor: brand.progressTrack }]}>
          <View style={[bar, { width: "45%", backgroundColor: colors.onAccent }]} />
        </View>
      </GradientBackground>
    </Screen>
  );
}

/** With `remembersLink` it stands in for a screen that a link opened, which then waits for the unlock. */
export function Splash({ remembersLink }: { remembersLink?: boolean }) {
  const { chosen } = useAppearance();
  // Read at once: the router drops the path of a screen whose layout doesn't draw it.
  const [href] = useState(useUnstableGlobalHref());
  // As effect events, this and leave read the latest values, although the effect below runs with
  // an empty dependency list.
  const findFirstPath = useEffectEvent(() => firstPath(chosen));
  const leave = useEffectEvent((path: string) => {
    // Remembered before the reset, which takes this screen away. A plain "/" is not kept.
    if (remembersLink && href !== "/") rememberDestination(href);
    resetTo(path);
  });

  useEffect(() => {
    // A design build stays on the picture.
    if (IS_DESIGN) return undefined;
    // Keeps a late answer from moving the app once the splash is gone. checkVersion still runs in
    // that case.
    let isShown = true;
    void findFirstPath()
      .then((path) => isShown && leave(path))
      .then(checkVersion);
    return () => {
      isShown = false;
    };
  }, []);

  return <SplashArt />;
}
