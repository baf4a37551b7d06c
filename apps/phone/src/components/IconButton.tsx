import { useTheme } from "../theme/ThemeProvider";
import type { ColorName } from "../theme/tokens";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";
import { Touchable, type TouchableProps } from "./Touchable";

interface IconButtonProps extends TouchableProps {
  icon: IconName;
  /** The spoken label. */
  label: string;
  /** By default the colour for the brand band. */
  color?: ColorName;
  iconSize?: number;
}

export function IconButton({
  icon,
  label,
  color = "onAccent",
  iconSize = 22,
  style,
  ...props
}: IconButtonProps) {
  const { size, radius, colors, space } = useTheme();
  return (
    <Touchable
      aria-label={label}
      hitSlop={space.scale[8]}
      {...props}
      style={[
        {
          width: size.iconBtn,
          height: size.iconBtn,
          borderRadius: radius.pill,
          alignItems: "center",
          justifyContent: "center",
        },
        style,
      ]}
    >
      <Icon name={icon} size={iconSize} strokeWidth={1.8} color={colors[color]} />
    </Touchable>
  );
}
