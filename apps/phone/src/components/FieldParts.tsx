/** What `Field`, `SelectField` and `DateField` share. */
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import type { Theme } from "../theme/tokens";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";
import { Column } from "./Stack";
import { Touchable } from "./Touchable";

/**
 * `paddingRight` is left to the callers, since the room needed there depends on their icon. The
 * border keeps its width in both states, so an error changes the colour without moving the
 * content.
 */
export function inputBoxStyle({ size, radius, colors, border, space }: Theme, hasError: boolean) {
  return {
    minHeight: size.input,
    borderRadius: radius.input,
    backgroundColor: colors.bg,
    borderWidth: border.hairline,
    borderColor: hasError ? colors.err : colors.inputBorder,
    paddingLeft: space.scale[16],
  };
}

/** The line under a box: the error, or else the help. */
export function FieldMessage({ error, help }: { error?: string; help?: string }) {
  const { space } = useTheme();
  const style = { marginTop: space.scale[4], marginLeft: space.scale[4] };
  // An error hides the help. An empty string counts as no error and falls through to it.
  if (error)
    return (
      <AppText role="alert" variant="label" color="err" style={style}>
        {error}
      </AppText>
    );
  // With neither text nothing is drawn, so no space is kept under the box.
  return help ? (
    <AppText variant="bodySmall" color="text2" style={style}>
      {help}
    </AppText>
  ) : null;
}

interface PickerBoxProps {
  label: string;
  /** Empty while nothing is chosen. */
  text: string;
  /**
   * Shown in the secondary colour while `text` is empty.
   */
  placeholder: string;
  icon: IconName;
  error?: string;
  /**
   * Goes to the `Touchable` through `press`, together with `onPress` and `testID`.
   */
  disabled?: boolean;
  onPress: () => void;
  testID?: string;
}

/** A box that looks like a field and opens a sheet. */
export function PickerBox({ label, text, placeholder, icon, error, ...press }: PickerBoxProps) {
  const theme = useTheme();
  const { scale } = theme.space;
  // The message sits outside the `Touchable`, so pressing the error does not open the sheet.
  return (
    <View>
      <Touchable
        {...press}
        style={[
          inputBoxStyle(theme, Boolean(error)),
          { flexDirection: "row", alignItems: "center", gap: scale[8], paddingRight: scale[12] },
        ]}
      >
        <Column fill gap={2}>
          <AppText variant="label" color="text2" lines={1}>
            {label}
          </AppText>
          <AppText variant="inputValue" color={text ? "text1" : "text2"} lines={1}>
            {text || placeholder}
          </AppText>
        </Column>
        <Icon name={icon} size={20} strokeWidth={2} color={theme.colors.text2} />
      </Touchable>
      <FieldMessage error={error} />
    </View>
  );
}
