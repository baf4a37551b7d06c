/*
 * Draws a status label as a pill whose fill and text colours come from one tone. The tone picks a
 * pair of theme colour names from a table, and the theme turns them into the actual colours.
 */
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import type { ColorName } from "../theme/tokens";
import { AppText } from "./AppText";

/**
 * Blue and violet give the same pair. The badge's tone type is derived from these keys, so a tone
 * added here is accepted at once.
 */
const TONES = {
  neutral: ["surface2", "text1"],
  amber: ["amberSoft", "amber"],
  green: ["greenSoft", "green"],
  red: ["roseSoft", "rose"],
  blue: ["accentSoft", "accent"],
  violet: ["accentSoft", "accent"],
} as const satisfies Record<string, [fill: ColorName, text: ColorName]>;

export type BadgeTone = keyof typeof TONES;

/** A status. The label names it; the tone only supports the label. */
export function Badge({ label, tone = "neutral" }: { label: string; tone?: BadgeTone }) {
  const { colors, space, radius } = useTheme();
  // A tone outside the table, possible with unchecked data, falls back to neutral instead of
  // failing on the destructuring.
  const [fill, text] = TONES[tone] ?? TONES.neutral;
  return (
    <View
      style={{
        alignSelf: "flex-start",
        maxWidth: "100%",
        paddingVertical: space.scale[4],
        paddingHorizontal: space.scale[10],
        borderRadius: radius.pill,
        backgroundColor: colors[fill],
      }}
    >
      <AppText variant="status" color={text} lines={1}>
        {label}
      </AppText>
    </View>
  );
}
