import { View, type ViewProps } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import type { Theme } from "../theme/tokens";

interface StackProps extends ViewProps {
  /** A step of the spacing scale. */
  gap?: keyof Theme["space"]["scale"];
  /** Takes the remaining space of its parent. */
  fill?: boolean;
  /** Centres the children across the stack's direction. A `Row` always does. */
  center?: boolean;
}

export function Column({ gap, fill, center, style, ...props }: StackProps) {
  const { space } = useTheme();
  return (
    <View
      {...props}
      style={[
        gap && { gap: space.scale[gap] },
        fill && { flex: 1, minWidth: 0 },
        center && { alignItems: "center" },
        style,
      ]}
    />
  );
}

export function Row({ style, ...props }: StackProps) {
  return <Column center {...props} style={[{ flexDirection: "row" }, style]} />;
}
