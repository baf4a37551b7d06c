/*
 * Wraps a message in a rounded box that is filled with the brand gradient or with a plain surface
 * colour.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { GradientBackground } from "./GradientBackground";

/** The shape of a message. Text on a branded one takes the colour `onAccent`. */
export function BubbleFill({ isBranded, children }: { isBranded: boolean; children: ReactNode }) {
  const { colors, space, radius } = useTheme();
  // Shared by both branches, so the two kinds of message differ in their fill and not in size or
  // spacing.
  const style = {
    maxWidth: "100%",
    gap: space.scale[2],
    paddingVertical: space.scale[10],
    paddingHorizontal: space.scale[14],
    borderRadius: radius.row,
  } as const;
  return isBranded ? (
    <GradientBackground style={style}>{children}</GradientBackground>
  ) : (
    <View style={[style, { backgroundColor: colors.surface2 }]}>{children}</View>
  );
}
