import { PixelRatio, Text, type TextProps } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import type { ColorName, TextRole, Weight } from "../theme/tokens";

export interface AppTextProps extends TextProps {
  variant?: TextRole;
  color?: ColorName;
  /** The role in another face. */
  weight?: Weight;
  /** The most lines to show; the rest is cut with an ellipsis. */
  lines?: number;
  /** For a name or a date: `lines` holds only at the normal text size. Larger text wraps instead of being cut. */
  wrapsWhenLarge?: boolean;
  center?: boolean;
  /** Digits of equal width, for amounts and counts. */
  tabular?: boolean;
}

/** Larger system text is followed up to here; beyond it, fixed-height controls would cut their labels. */
export const MAX_FONT_SCALE = 1.4;

/** Every text of the app. */
export function AppText({
  variant = "body",
  color = "text1",
  weight,
  lines,
  wrapsWhenLarge,
  center,
  tabular,
  style,
  ...props
}: AppTextProps) {
  const { type, colors, faces } = useTheme();
  return (
    <Text
      numberOfLines={wrapsWhenLarge && PixelRatio.getFontScale() > 1 ? undefined : lines}
      maxFontSizeMultiplier={MAX_FONT_SCALE}
      {...props}
      style={[
        type[variant],
        { color: colors[color] },
        weight && { fontFamily: faces[weight] },
        center && { textAlign: "center" },
        tabular && { fontVariant: ["tabular-nums"] },
        style,
      ]}
    />
  );
}
