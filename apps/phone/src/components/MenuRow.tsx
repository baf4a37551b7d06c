import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";
import { Touchable } from "./Touchable";

interface MenuRowProps {
  icon: IconName;
  label: string;
  danger?: boolean;
  onPress: () => void;
}

/** One action of a menu in a `BottomSheet`. */
export function MenuRow({ icon, label, danger, onPress }: MenuRowProps) {
  const { colors, space } = useTheme();
  const color = danger ? "rose" : "text1";
  return (
    <Touchable
      onPress={() => onPress()}
      style={{
        flexDirection: "row",
        alignItems: "center",
        gap: space.scale[12],
        minHeight: space.scale[48],
        paddingHorizontal: space.scale[4],
      }}
    >
      <Icon name={icon} color={colors[color]} />
      <AppText variant="inputValue" color={color}>
        {label}
      </AppText>
    </Touchable>
  );
}
