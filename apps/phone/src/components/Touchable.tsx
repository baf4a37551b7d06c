import {
  Platform,
  Pressable,
  type PressableProps,
  type StyleProp,
  type ViewStyle,
} from "react-native";
import { useTheme } from "../theme/ThemeProvider";

export interface TouchableProps extends Omit<PressableProps, "style"> {
  style?: StyleProp<ViewStyle>;
  /** For a button that is one of several choices. */
  selected?: boolean;
  pressedOpacity?: number;
}

/** A pressable area that is announced as a button, unless it has another `role`, and dims while it is held. */
export function Touchable({ style, selected, pressedOpacity, ...props }: TouchableProps) {
  const { opacity } = useTheme();
  // The web has no selected state for a button, and phones have no pressed state.
  const state =
    Platform.OS === "web" ? { "aria-pressed": selected } : { "aria-selected": selected };
  return (
    <Pressable
      role="button"
      {...state}
      {...props}
      style={({ pressed }) => [style, pressed && { opacity: pressedOpacity ?? opacity.pressed }]}
    />
  );
}
