/*
 * Shows a code as a row of separate boxes and, when it is editable, lays one nearly invisible text
 * field over them. The field takes typing, pasting and focus, its text is cleaned and handed to
 * the caller, and the boxes then draw the value that comes back. Without a change handler there is
 * no field, only the boxes.
 */
import { Fragment, type Ref } from "react";
import { StyleSheet, TextInput, View } from "react-native";
import { withAlpha } from "../theme/shadows";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Row } from "./Stack";

interface CodeInputProps {
  /** Offers `focus()`. */
  ref?: Ref<TextInput>;
  /** The spoken label of an input. */
  label?: string;
  total?: number;
  value?: string;
  /** Without it the boxes only display `value`. */
  onChangeText?: (code: string) => void;
  /** Called once each time the code becomes complete. */
  onFilled?: (code: string) => void;
  activeIndex?: number;
  inField?: boolean;
  caret?: boolean;
  /** For a PIN: shows bullets and takes digits only, because the lock's keypad has nothing else. */
  mask?: boolean;
  autoFocus?: boolean;
  testID?: string;
}

/**
 * The default length, and the only one that gets a dash in the middle: with 6 boxes it stands
 * before index 3, giving two groups of three.
 */
const GROUPED_LENGTH = 6;
/** iOS offers no paste menu for a field that is fully transparent. */
const NEARLY_INVISIBLE = 0.02;

/**
 * One box. The drawn caret appears only in the active box while it is empty, since the real field
 * hides its own.
 */
function CodeBox({
  character,
  isActive,
  inField,
  caret,
}: Pick<CodeInputProps, "inField" | "caret"> & { character: string; isActive: boolean }) {
  const { colors, radius, border, size, space } = useTheme();
  return (
    <View
      style={[
        {
          flex: 1,
          alignItems: "center",
          justifyContent: "center",
          backgroundColor: colors.bg,
          height: inField ? space.scale[48] : size.input,
          borderRadius: inField ? radius.key : radius.otp,
        },
        isActive
          ? {
              borderWidth: border.focus,
              borderColor: colors.accent,
              boxShadow: `0 0 8px ${withAlpha(colors.accent, 0.18)}`,
            }
          : { borderWidth: border.hairline, borderColor: colors.inputBorder },
      ]}
    >
      {caret && isActive && !character ? (
        <View style={{ width: 2, height: 28, backgroundColor: colors.accent }} />
      ) : (
        <AppText variant={inField ? "greeting" : "word"} maxFontSizeMultiplier={1.1}>
          {character}
        </AppText>
      )}
    </View>
  );
}

export function CodeInput({
  label,
  total = GROUPED_LENGTH,
  value = "",
  onChangeText,
  onFilled,
  activeIndex,
  inField,
  caret,
  mask,
  testID,
  ...input
}: CodeInputProps) {
  const { colors } = useTheme();
  // The next box to fill: after 2 characters that is index 2. With all 6 entered the result is
  // capped at 5, so the last box stays active. A display-only row has no active box unless the
  // caller names one.
  const active = activeIndex ?? (onChangeText && Math.min(value.length, total - 1));

  // There is no `maxLength`: it would cut a pasted "123 456" before its blank is removed.
  function change(text: string): void {
    // A pasted "123 456" becomes "123456". A masked input drops everything but digits, an unmasked
    // one only whitespace, so letters pass there.
    const code = text.replace(mask ? /\D/gu : /\s/gu, "").slice(0, total);
    onChangeText?.(code);
    // Compares with the value of the last render: going from 5 to 6 characters reports the code,
    // while replacing one full code with another doesn't. The change is reported first.
    if (code.length === total && value.length < total) onFilled?.(code);
  }

  // Screen readers get either the field or the boxes: with a field present the row is hidden from
  // them, and the test ID moves to the field.
  return (
    <View>
      <Row gap={8} aria-hidden={Boolean(onChangeText)} testID={onChangeText ? undefined : testID}>
        {Array.from({ length: total }, (_, index) => (
          <Fragment key={index}>
            {total === GROUPED_LENGTH && index === total / 2 && (
              <View style={{ width: 8, height: 2, backgroundColor: colors.inputBorder }} />
            )}
            <CodeBox
              character={mask && index < value.length ? "•" : value.charAt(index)}
              isActive={index === active}
              inField={inField}
              caret={caret}
            />
          </Fragment>
        ))}
      </Row>
      {onChangeText && (
        <TextInput
          {...input}
          testID={testID}
          aria-label={label}
          value={value}
          onChangeText={change}
          inputMode="numeric"
          autoComplete={mask ? "off" : "one-time-code"}
          secureTextEntry={mask}
          caretHidden
          style={[StyleSheet.absoluteFill, { opacity: NEARLY_INVISIBLE, color: "transparent" }]}
        />
      )}
    </View>
  );
}
