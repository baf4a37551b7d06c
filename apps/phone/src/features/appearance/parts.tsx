/** What the two look pickers share. */
import { View } from "react-native";
import { Icon } from "../../components/Icon";
import { useTheme } from "../../theme/ThemeProvider";
import { type Mode, resolveTheme } from "../../theme/tokens";

/**
 * These are keys for t, not texts: "teal" leads to "profile.green". A new accent needs an entry
 * here.
 */
export const ACCENT_LABELS = { indigo: "profile.purple", teal: "profile.green" } as const;

/** A small picture of a mode: its ground under a strip of the accent, or for "system" both grounds. */
export function MiniPreview({ mode }: { mode: Mode }) {
  const { accent, radius, border, colors } = useTheme();
  // Both palettes take the accent in use, so the strip changes with it.
  const [light, dark] = [
    resolveTheme("light", accent, "light").colors,
    resolveTheme("dark", accent, "dark").colors,
  ];
  // For "system" this picks the light palette, but that case returns below before it is read.
  const own = mode === "dark" ? dark : light;
  const frame = {
    width: 36,
    height: 24,
    borderRadius: radius.key / 2,
    borderWidth: border.hairline,
    borderColor: colors.inputBorder,
    overflow: "hidden",
  } as const;
  if (mode === "system") {
    return (
      <View style={[frame, { flexDirection: "row" }]}>
        <View style={{ flex: 1, backgroundColor: light.surface }} />
        <View style={{ flex: 1, backgroundColor: dark.bg }} />
      </View>
    );
  }
  return (
    <View style={[frame, { backgroundColor: own.bg }]}>
      <View style={{ height: 6, backgroundColor: own.accent }} />
    </View>
  );
}

/**
 * Draws the mark and nothing more: the press and any role belong to the row around it. It is 24
 * wide whether on or off, so switching shifts nothing.
 */
export function RadioMark({ isOn }: { isOn: boolean }) {
  const { colors, radius, border } = useTheme();
  return (
    <View
      style={[
        {
          width: 24,
          height: 24,
          borderRadius: radius.pill,
          alignItems: "center",
          justifyContent: "center",
        },
        isOn
          ? { backgroundColor: colors.accent }
          : { borderWidth: border.focus, borderColor: colors.inputBorder },
      ]}
    >
      {isOn && <Icon name="check" size={14} strokeWidth={2.6} color={colors.onFill} />}
    </View>
  );
}
