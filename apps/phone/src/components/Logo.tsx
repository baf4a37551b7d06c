import { View } from "react-native";
import Svg, { Circle, Path } from "react-native-svg";
import { boxShadowOf } from "../theme/shadows";
import { useTheme } from "../theme/ThemeProvider";
import { LOGO } from "./icons/icons";

const VARIANTS = {
  xl: { token: "logoXl", margin: 16 / 88 },
  md: { token: "logoMd", margin: 12 / 64 },
} as const;

export function Logo({ size = "md" }: { size?: keyof typeof VARIANTS }) {
  const theme = useTheme();
  const { token, margin } = VARIANTS[size];
  const box = theme.size[token];
  const padding = Math.round(box * margin);
  const mark = box - 2 * padding;
  return (
    <View
      style={{
        width: box,
        height: box,
        padding,
        borderRadius: theme.radius[token],
        backgroundColor: theme.brand.logoTile,
        boxShadow: boxShadowOf(theme.shadow[token]),
      }}
    >
      <Svg aria-hidden width={mark} height={mark} viewBox="0 0 32 32">
        <Path
          d={LOGO.stem}
          fill="none"
          stroke={theme.colors.b1}
          strokeWidth={LOGO.strokeWidth}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
        <Circle {...LOGO.dot} fill={theme.colors.b1} />
      </Svg>
    </View>
  );
}
