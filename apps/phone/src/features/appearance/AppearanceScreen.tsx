/*
 * Lets people change the theme mode and the accent, and leads on to the notification and security
 * settings. Both cards read the current choice from useAppearance and write straight back to it,
 * so a press needs no save button and no choice is held in local state. The same hook supplies the
 * theme that the page is drawn with.
 */
import { router } from "expo-router";
import { View } from "react-native";
import { AppText } from "../../components/AppText";
import { Card } from "../../components/Card";
import { GradientBackground } from "../../components/GradientBackground";
import { Header } from "../../components/Header";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { Row } from "../../components/Stack";
import { choiceBorder } from "../../components/surfaces";
import { Touchable } from "../../components/Touchable";
import { useT } from "../../i18n/language";
import { PATHS } from "../../lib/paths";
import { useAppearance } from "../../theme/ThemeProvider";
import { ACCENTS, MODES, resolveTheme } from "../../theme/tokens";
import { ACCENT_LABELS, MiniPreview, RadioMark } from "./parts";

/**
 * Draws one tile per entry of MODES, sharing the row's width equally. The label's key is built
 * from the mode, so "dark" reads "profile.dark". A mode added to MODES needs a text under such a
 * key and a case in MiniPreview, which would otherwise draw it as light.
 */
function ModeCard() {
  const { theme, mode: current, setMode } = useAppearance();
  const { space, radius, colors } = theme;
  const t = useT();
  return (
    <Card style={{ gap: space.scale[12] }}>
      <AppText variant="sectionLabel" color="text2">
        {t("profile.theme")}
      </AppText>
      <Row gap={8}>
        {MODES.map((mode) => {
          // One flag sets the border, the weight and the colour, so they can't disagree: 700 in
          // the accent when chosen, 500 in "text1" when not.
          const isSelected = mode === current;
          return (
            <Touchable
              key={mode}
              selected={isSelected}
              onPress={() => setMode(mode)}
              style={{
                ...choiceBorder(theme, isSelected),
                flex: 1,
                height: 76,
                gap: space.scale[8],
                alignItems: "center",
                justifyContent: "center",
                borderRadius: radius.input,
                backgroundColor: colors.bg,
              }}
            >
              <MiniPreview mode={mode} />
              <AppText
                variant="bodySmall"
                weight={isSelected ? 700 : 500}
                color={isSelected ? "accent" : "text1"}
              >
                {t(`profile.${mode}`)}
              </AppText>
            </Touchable>
          );
        })}
      </Row>
    </Card>
  );
}

/**
 * Draws a radio row per accent. A swatch resolves the theme of its own accent in the scheme now in
 * use, so teal shows its own gradient even while indigo is active. Rows after the first carry a
 * hairline on top; index 0 gets a width of 0, so no line sits under the heading.
 */
function AccentCard() {
  const { theme, accent: current, setAccent } = useAppearance();
  const { space, radius, colors, size, border, scheme } = theme;
  const t = useT();
  return (
    <Card style={{ gap: space.scale[4], paddingBottom: space.scale[4] }}>
      <AppText variant="sectionLabel" color="text2">
        {t("profile.colour")}
      </AppText>
      <View role="radiogroup" aria-label={t("profile.colour")}>
        {ACCENTS.map((accent, index) => (
          <Touchable
            key={accent}
            role="radio"
            aria-checked={accent === current}
            onPress={() => setAccent(accent)}
            style={{
              flexDirection: "row",
              alignItems: "center",
              gap: space.scale[12],
              minHeight: size.touch + space.scale[12],
              borderTopWidth: index > 0 ? border.hairline : 0,
              borderColor: colors.line,
            }}
          >
            <GradientBackground
              gradient={resolveTheme(scheme, accent, scheme).gradient}
              radius={radius.pill}
              style={{ width: 32, height: 32 }}
            />
            <AppText style={{ flex: 1 }}>{t(ACCENT_LABELS[accent])}</AppText>
            <RadioMark isOn={accent === current} />
          </Touchable>
        ))}
      </View>
    </Card>
  );
}

/**
 * The two links at the end are pushed, so going back from them returns here.
 */
export function AppearanceScreen() {
  const { space } = useAppearance().theme;
  const t = useT();
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<Header flat tall title={t("profile.appearanceTitle")} onBack={router.back} />}
      >
        <ModeCard />
        <AccentCard />
        <AppText variant="bodySmall" color="text2" style={{ paddingHorizontal: space.scale[4] }}>
          {t("profile.appearanceNote")}
        </AppText>
        <SectionLabel>{t("profile.general")}</SectionLabel>
        <ListItem
          chevron
          leadingIcon="bell"
          title={t("profile.notifications")}
          subtitle={t("profile.notificationsSub")}
          onPress={() => router.push(PATHS.notificationPrefs)}
        />
        <ListItem
          chevron
          leadingIcon="lock"
          tone="blue"
          title={t("profile.security")}
          subtitle={t("profile.securitySub")}
          onPress={() => router.push(PATHS.security)}
        />
      </ListSurface>
    </Screen>
  );
}
