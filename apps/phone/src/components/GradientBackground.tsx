import { useId } from "react";
import { StyleSheet, View, type ViewProps } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { useTheme } from "../theme/ThemeProvider";
import type { Theme } from "../theme/tokens";

interface GradientBackgroundProps extends ViewProps {
  radius?: number;
  /** Another look's gradient, for previews. */
  gradient?: Theme["gradient"];
}

/** Drawn as vector graphics: the platforms' gradient view renders hollow inside the bottom action bar. */
export function GradientBackground({
  radius,
  gradient,
  style,
  children,
  ...props
}: GradientBackgroundProps) {
  const theme = useTheme();
  const { colors, locations, start, end } = gradient ?? theme.gradient;
  // Unique among all mounted screens, and without the punctuation that `url(#...)` refuses.
  const id = `gradient${useId().replace(/\W/gu, "")}`;
  const styleRadius = StyleSheet.flatten(style)?.borderRadius;
  const corner = radius ?? (typeof styleRadius === "number" ? styleRadius : 0);
  return (
    <View {...props} style={[style, { borderRadius: corner }]}>
      <View
        style={[
          StyleSheet.absoluteFill,
          { pointerEvents: "none", borderRadius: corner, overflow: "hidden" },
        ]}
      >
        <Svg aria-hidden width="100%" height="100%">
          <Defs>
            <LinearGradient id={id} x1={start.x} y1={start.y} x2={end.x} y2={end.y}>
              {colors.map((color, index) => (
                <Stop key={locations[index]} offset={locations[index]} stopColor={color} />
              ))}
            </LinearGradient>
          </Defs>
          <Rect width="100%" height="100%" fill={`url(#${id})`} />
        </Svg>
      </View>
      {children}
    </View>
  );
}
