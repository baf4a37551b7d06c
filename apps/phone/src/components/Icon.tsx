import Svg, { Path } from "react-native-svg";
import { type IconName, ICONS } from "./icons/icons";

interface IconProps {
  name: IconName;
  size?: number;
  color?: string;
  strokeWidth?: number;
}

/** The dot icons are strokes of almost no length, visible only through their round caps. */
const MIN_DOT_STROKE = 3;

export function Icon({ name, size = 22, color = "currentColor", strokeWidth = 1.6 }: IconProps) {
  const width =
    name === "more" || name === "dots" ? Math.max(strokeWidth, MIN_DOT_STROKE) : strokeWidth;
  return (
    <Svg
      aria-hidden
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke={color}
      strokeWidth={width}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {ICONS[name].map((outline) => (
        <Path key={outline} d={outline} />
      ))}
    </Svg>
  );
}
