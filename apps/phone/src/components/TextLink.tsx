/*
 * Draws link-styled text inside a pressable area that is at least as tall as the theme's touch
 * size.
 */
import type { ViewStyle } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Touchable } from "./Touchable";

interface TextLinkProps {
  label: string;
  onPress: () => void;
  align?: ViewStyle["alignSelf"];
  disabled?: boolean;
  /**
   * Replaces the visible label for screen readers, for a link whose words don't say enough alone.
   */
  accessibilityLabel?: string;
  testID?: string;
}

/** A minor action, drawn as a link. */
export function TextLink({
  label,
  onPress,
  align = "center",
  disabled,
  accessibilityLabel,
  testID,
}: TextLinkProps) {
  const { size } = useTheme();
  // The wrapper around `onPress` keeps the press event from reaching the caller's function, which
  // takes no arguments.
  return (
    <Touchable
      testID={testID}
      aria-label={accessibilityLabel}
      disabled={disabled}
      onPress={() => onPress()}
      style={{ alignSelf: align, minHeight: size.touch, justifyContent: "center" }}
    >
      <AppText variant="link" color="accent" center>
        {label}
      </AppText>
    </Touchable>
  );
}
