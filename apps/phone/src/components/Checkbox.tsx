/*
 * Draws a tick box with its label as one touch target, so a tap on the text toggles it too. It
 * keeps no state: the tick follows the value passed in.
 */
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import { Touchable } from "./Touchable";

interface CheckboxProps {
  label: string;
  value: boolean;
  /**
   * Gets the opposite of the current value. The box doesn't change until the caller passes the new
   * value back.
   */
  onChange: (value: boolean) => void;
  testID?: string;
}

export function Checkbox({ label, value, onChange, testID }: CheckboxProps) {
  // The row is at least the theme's touch height, although the box itself is smaller.
  const { colors, size, space, radius, border } = useTheme();
  return (
    <Touchable
      testID={testID}
      role="checkbox"
      aria-checked={value}
      onPress={() => onChange(!value)}
      style={{
        flexDirection: "row",
        alignItems: "center",
        gap: space.scale[12],
        minHeight: size.touch,
      }}
    >
      <View
        style={{
          width: space.scale[24],
          height: space.scale[24],
          alignItems: "center",
          justifyContent: "center",
          borderRadius: radius.skeleton,
          borderWidth: border.focus,
          borderColor: value ? colors.accent : colors.inputBorder,
          backgroundColor: value ? colors.accent : undefined,
        }}
      >
        {value && <Icon name="check" size={16} strokeWidth={3} color={colors.onFill} />}
      </View>
      <AppText variant="sub" style={{ flex: 1 }}>
        {label}
      </AppText>
    </Touchable>
  );
}
