/*
 * A labelled text input that shows its own focus, error and help. `Field` works out the box style
 * and the Return key's behaviour, passes the remaining props to `TextInput`, and leaves the line
 * below the box to `FieldMessage`. Focus is the only state kept here. The visible label is hidden
 * from screen readers, because the input carries the same label.
 */
import { type Ref, useState } from "react";
import { TextInput, type TextInputProps, View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText, MAX_FONT_SCALE } from "./AppText";
import { FieldMessage, inputBoxStyle } from "./FieldParts";
import { IconButton } from "./IconButton";
import type { IconName } from "./icons/icons";
import { Column } from "./Stack";

interface FieldProps extends Omit<TextInputProps, "style" | "blurOnSubmit"> {
  ref?: Ref<TextInput>;
  label: string;
  error?: string;
  /** Shown while there is no error. */
  help?: string;
  /** By default Return keeps the keyboard up only if `returnKeyType` is "next". */
  blurOnSubmit?: boolean;
  rightIcon?: IconName;
  /** The right icon's spoken label. */
  rightLabel?: string;
  onRightPress?: () => void;
}

const MULTILINE_EXTRA_HEIGHT = 56;
/**
 * Both multiline heights are used as minimums, so the box can grow with its text.
 */
const MULTILINE_INPUT_HEIGHT = 72;

export function Field({
  label,
  error,
  help,
  blurOnSubmit,
  rightIcon,
  rightLabel = "",
  onRightPress,
  ...input
}: FieldProps) {
  const theme = useTheme();
  const { space, size, colors, type, border } = theme;
  const [isFocused, setIsFocused] = useState(false);
  // True gives "blurAndSubmit", false gives "submit", and undefined leaves the platform's default.
  // With `returnKeyType` "next" and no `blurOnSubmit` the result is false, so the keyboard stays
  // up.
  const blurs = blurOnSubmit ?? (input.returnKeyType === "next" ? false : undefined);
  // Later entries win, so the accent border is left out when there is an error and the error
  // colour stays. The focus ring is a shadow, which takes no room in the layout. The wider right
  // padding keeps text from running under the absolutely positioned icon.
  const box = [
    inputBoxStyle(theme, Boolean(error)),
    { paddingRight: rightIcon ? size.touch + space.scale[12] : space.scale[16] },
    input.multiline
      ? { minHeight: size.input + MULTILINE_EXTRA_HEIGHT, paddingVertical: space.scale[8] }
      : ({ justifyContent: "center" } as const),
    isFocused && !error && { borderColor: colors.accent },
    isFocused && { boxShadow: `0 0 0 ${border.hairline}px ${error ? colors.err : colors.accent}` },
  ];
  return (
    <View>
      <Column gap={2} style={box}>
        <AppText aria-hidden variant="label" color="text2" lines={1}>
          {label}
        </AppText>
        <TextInput
          aria-label={label}
          aria-invalid={Boolean(error)}
          placeholderTextColor={colors.text2}
          maxFontSizeMultiplier={MAX_FONT_SCALE}
          submitBehavior={blurs === undefined ? undefined : blurs ? "blurAndSubmit" : "submit"}
          {...input}
          onFocus={(event) => {
            // These handlers come after the spread and replace the caller's, so they must call it
            // themselves.
            setIsFocused(true);
            input.onFocus?.(event);
          }}
          onBlur={(event) => {
            setIsFocused(false);
            input.onBlur?.(event);
          }}
          style={[
            type.inputValue,
            { color: colors.text1, padding: 0, outlineWidth: 0, outlineStyle: "solid" },
            input.multiline && { minHeight: MULTILINE_INPUT_HEIGHT, textAlignVertical: "top" },
          ]}
        />
        {rightIcon && (
          <IconButton
            icon={rightIcon}
            iconSize={20}
            label={rightLabel}
            color="text2"
            onPress={onRightPress}
            style={{
              position: "absolute",
              right: space.scale[8],
              top: (size.input - size.touch) / 2 - border.hairline,
            }}
          />
        )}
      </Column>
      <FieldMessage error={error} help={help} />
    </View>
  );
}
