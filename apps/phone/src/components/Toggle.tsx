import { Platform, Switch } from "react-native";
import { useTheme } from "../theme/ThemeProvider";

interface ToggleProps {
  value: boolean;
  onValueChange?: (value: boolean) => void;
  disabled?: boolean;
  accessibilityLabel: string;
  testID?: string;
}

export function Toggle({ accessibilityLabel, ...props }: ToggleProps) {
  const { colors } = useTheme();
  const webThumb = Platform.OS === "web" && { activeThumbColor: colors.onAccent };
  // The on track is the band's middle colour: the teal accent is a cyan that doesn't match the band.
  return (
    <Switch
      {...props}
      {...webThumb}
      aria-label={accessibilityLabel}
      trackColor={{ true: colors.bm, false: colors.inputBorder }}
      ios_backgroundColor={colors.inputBorder}
      thumbColor={colors.onAccent}
    />
  );
}
