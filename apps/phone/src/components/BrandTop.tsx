/*
 * Draws the gradient band at the top of a screen, with padding that keeps its content below the
 * status bar. The optional cap is laid over the band's lower edge and lets touches through.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { GradientBackground } from "./GradientBackground";
import { roundedTop, useStatusPadding } from "./surfaces";

interface BrandTopProps {
  children?: ReactNode;
  /** "tall" is the sign-in band. */
  variant?: "default" | "tall";
  /**
   * Replaces the variant's own bottom padding; 0 counts as a value.
   */
  paddingBottom?: number;
  /** A colour: draws a rounded cap, so that content of that colour below reads as a surface. */
  ground?: string;
  /**
   * Has an effect only in the tall variant, which otherwise centres its content.
   */
  alignTop?: boolean;
}

export function BrandTop({
  children,
  variant = "default",
  paddingBottom,
  ground,
  alignTop,
}: BrandTopProps) {
  const theme = useTheme();
  const { space, size, radius } = theme;
  const isTall = variant === "tall";
  // The paddings lie outside the inner view, so they are taken off the band's full height here. A
  // custom bottom padding doesn't enter this sum and changes the total height.
  const minHeight = space.topTallMinHeight - size.statusBarIos - space.topTallBottom;
  return (
    <GradientBackground
      style={{
        paddingTop: useStatusPadding(),
        paddingHorizontal: space.topX,
        paddingBottom: paddingBottom ?? (isTall ? space.topTallBottom : space.topBottom),
      }}
    >
      <View style={isTall && { minHeight, justifyContent: alignTop ? "flex-start" : "center" }}>
        {children}
      </View>
      {ground !== undefined && (
        <View
          style={{
            ...roundedTop(theme),
            position: "absolute",
            left: 0,
            right: 0,
            bottom: 0,
            height: radius.sheet,
            backgroundColor: ground,
            pointerEvents: "none",
          }}
        />
      )}
    </GradientBackground>
  );
}
