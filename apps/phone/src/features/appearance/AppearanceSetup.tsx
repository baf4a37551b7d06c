/*
 * Offers four ready looks and the system's theme, then leads to the login. Presses go straight to
 * setAppearance and the selection is read back from useAppearance, so nothing is held here. A card
 * and the system row can't both be marked, because a card needs its exact mode and accent while
 * the row needs "system".
 */
import { router } from "expo-router";
import { View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { Screen } from "../../components/Screen";
import { Column } from "../../components/Stack";
import { choiceBorder } from "../../components/surfaces";
import { Touchable } from "../../components/Touchable";
import { useT } from "../../i18n/language";
import { PATHS } from "../../lib/paths";
import { useAppearance } from "../../theme/ThemeProvider";
import { LookCard } from "./LookCard";
import { MiniPreview, RadioMark } from "./parts";

/**
 * A new accent doesn't show up here by itself: its pairs have to be added.
 */
const LOOKS = [
  { mode: "light", accent: "indigo" },
  { mode: "light", accent: "teal" },
  { mode: "dark", accent: "indigo" },
  { mode: "dark", accent: "teal" },
] as const;

/** The look picker of a first launch. */
export function AppearanceSetup() {
  const { theme, mode, accent, chosen, setAppearance } = useAppearance();
  const { space, radius, colors } = theme;
  const insets = useSafeAreaInsets();
  const t = useT();
  // With mode "system" and accent "indigo" no card matches, since LOOKS holds just "light" and
  // "dark"; the row below the cards is marked instead.
  const followsSystem = mode === "system";

  // Pressing Continue straight away accepts the look on display: its mode and accent are saved as
  // if they had been picked.
  function finish(): void {
    // A stored look is what tells the next launch that this screen has been seen.
    if (!chosen) setAppearance({ mode, accent });
    // Replaces the screen, so that going back from the login doesn't return to the picker.
    router.replace(PATHS.login);
  }

  return (
    <Screen
      scroll
      contentStyle={{
        gap: space.scale[16],
        paddingHorizontal: space.screenX,
        paddingTop: insets.top + space.scale[12],
        paddingBottom: Math.max(insets.bottom, space.scale[16]),
      }}
    >
      <Column gap={8}>
        <AppText role="heading" variant="title">
          {t("profile.chooseLook")}
        </AppText>
        <AppText variant="sub" color="text2">
          {t("profile.chooseLookSub")}
        </AppText>
      </Column>
      <View
        role="radiogroup"
        aria-label={t("profile.chooseLook")}
        style={{ flexDirection: "row", flexWrap: "wrap", gap: space.scale[12] }}
      >
        {LOOKS.map((look) => (
          <LookCard
            key={look.mode + look.accent}
            {...look}
            isSelected={look.mode === mode && look.accent === accent}
            onPress={() => setAppearance(look)}
          />
        ))}
      </View>
      <Touchable
        selected={followsSystem}
        onPress={() => setAppearance({ mode: "system" })}
        style={{
          ...choiceBorder(theme, followsSystem),
          flexDirection: "row",
          alignItems: "center",
          gap: space.scale[12],
          marginBottom: space.scale[4],
          padding: space.cardPad,
          borderRadius: radius.card,
          backgroundColor: colors.surface,
        }}
      >
        <MiniPreview mode="system" />
        <Column fill>
          <AppText variant="bodyBold">{t("profile.useSystemTheme")}</AppText>
          <AppText variant="bodySmall" color="text2">
            {t("profile.useSystemThemeSub")}
          </AppText>
        </Column>
        <RadioMark isOn={followsSystem} />
      </Touchable>
      <Button label={t("common.continue")} onPress={finish} />
    </Screen>
  );
}
