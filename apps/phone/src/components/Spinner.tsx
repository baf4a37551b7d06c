/*
 * Centres a large activity indicator in the free space of its parent and puts the optional label
 * below it.
 */
import { ActivityIndicator } from "react-native";
import { useT } from "../i18n/language";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Column } from "./Stack";

/** Fills the content area during a first load. */
export function Spinner({ label }: { label?: string }) {
  const { colors, space } = useTheme();
  const t = useT();
  // Without a `label` nothing is written on the screen, but a screen reader still gets the
  // translated loading text from the indicator.
  return (
    <Column
      aria-busy
      gap={8}
      center
      style={{ flexGrow: 1, justifyContent: "center", padding: space.scale[24] }}
    >
      <ActivityIndicator
        aria-label={label ?? t("common.loading")}
        size="large"
        color={colors.accent}
      />
      {Boolean(label) && <AppText color="text2">{label}</AppText>}
    </Column>
  );
}
