/*
 * Draws a label, and after it an optional bolder value, in a softly tinted pill.
 */
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";

/** A piece of information, such as "Tax code 1257L". */
export function Tag({ label, value }: { label: string; value?: string }) {
  const { colors, space, radius } = useTheme();
  // The value is nested in the label's text, so both run on as one line and are cut off together.
  // An empty or absent value also leaves out the space before it.
  return (
    <View
      style={{
        paddingVertical: space.scale[6],
        paddingHorizontal: space.scale[12],
        borderRadius: radius.pill,
        backgroundColor: colors.accentSoft,
      }}
    >
      <AppText variant="bodySmall" color="accent" lines={1}>
        {label}
        {Boolean(value) && <AppText variant="bodySmallBold" color="accent">{` ${value}`}</AppText>}
      </AppText>
    </View>
  );
}
