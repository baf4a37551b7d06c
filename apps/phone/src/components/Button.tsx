/*
 * Draws the app's labelled button in one of several looks. The variant chooses the text and fill
 * colours, while the disabled and busy states decide whether it takes presses, how it is dimmed
 * and whether a spinner replaces the icon and label.
 */
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { useIsSettled } from "../hooks/useIsSettled";
import { boxShadowOf } from "../theme/shadows";
import { useTheme } from "../theme/ThemeProvider";
import type { ColorName } from "../theme/tokens";
import { AppText } from "./AppText";
import { GradientBackground } from "./GradientBackground";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";
import { Touchable } from "./Touchable";

/**
 * A null fill draws no background at all. The primary fill lies under the gradient that only this
 * variant gets.
 */
const VARIANTS = {
  primary: { text: "onAccent", fill: "accent" },
  soft: { text: "accent", fill: "accentSoft" },
  danger: { text: "rose", fill: "roseSoft" },
  /** The confirm button of a destructive confirmation. */
  destructive: { text: "onFill", fill: "err" },
  text: { text: "text2", fill: null },
} as const satisfies Record<string, { text: ColorName; fill: ColorName | null }>;

interface ButtonProps {
  label: string;
  /**
   * Called without the press event, so a handler with optional parameters doesn't receive it by
   * accident.
   */
  onPress?: () => void;
  variant?: keyof typeof VARIANTS;
  disabled?: boolean;
  /** Shows a spinner and ignores presses. */
  busy?: boolean;
  icon?: IconName;
  accessibilityLabel?: string;
  testID?: string;
}

export function Button({
  label,
  onPress,
  variant = "primary",
  disabled,
  busy,
  icon,
  accessibilityLabel,
  testID,
}: ButtonProps) {
  const { colors, size, radius, space, opacity, shadow } = useTheme();
  const { text, fill } = VARIANTS[variant];
  // Busy blocks presses just as disabled does, which keeps a second tap from starting the same
  // action again.
  const isInactive = Boolean(disabled) || Boolean(busy);
  // An inactive primary button loses its solid fill and shadow and is dimmed, with the gradient
  // still drawn. A busy button of another variant keeps its fill and full opacity, so there only
  // the spinner shows the state.
  const isPrimary = variant === "primary";
  // Until the hook reports the label as settled, the button takes no touches, yet it looks the
  // same as an active one.
  const isSettled = useIsSettled(label);
  return (
    <Touchable
      testID={testID}
      aria-label={accessibilityLabel ?? label}
      aria-busy={busy}
      disabled={isInactive}
      onPress={() => onPress?.()}
      pressedOpacity={opacity.pressedButton}
      style={[
        {
          alignSelf: "stretch",
          height: size.button,
          borderRadius: radius.button,
          justifyContent: "center",
          paddingHorizontal: space.scale[12],
          pointerEvents: isSettled ? "auto" : "none",
        },
        fill && !(isPrimary && isInactive) && { backgroundColor: colors[fill] },
        isPrimary && !isInactive && { boxShadow: boxShadowOf(shadow.button) },
        (disabled || (isPrimary && busy)) && { opacity: opacity.disabled },
      ]}
    >
      {isPrimary && <GradientBackground radius={radius.button} style={[StyleSheet.absoluteFill]} />}
      {busy ? (
        <ActivityIndicator aria-hidden color={colors[text]} />
      ) : (
        <View
          style={{
            flexDirection: "row",
            alignItems: "center",
            justifyContent: "center",
            gap: space.scale[8],
          }}
        >
          {icon && <Icon name={icon} size={20} color={colors[text]} />}
          <AppText
            variant="button"
            color={text}
            lines={1}
            adjustsFontSizeToFit
            style={{ flexShrink: 1 }}
          >
            {label}
          </AppText>
        </View>
      )}
    </Touchable>
  );
}
