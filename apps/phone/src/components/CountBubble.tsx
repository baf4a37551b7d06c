/*
 * Draws a number in a filled accent bubble, for counts above zero.
 */
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";

/** Draws nothing for a count of 0. */
export function CountBubble({ count }: { count: number }) {
  const { colors, space } = useTheme();
  // Negative counts are hidden as well.
  if (count <= 0) return null;
  // A minimum, not a fixed size: a short count gives a circle, a wider one stretches it into a
  // pill.
  const side = space.scale[24];
  return (
    <View
      style={{
        minWidth: side,
        minHeight: side,
        borderRadius: side,
        paddingHorizontal: space.scale[8],
        alignItems: "center",
        justifyContent: "center",
        backgroundColor: colors.accent,
      }}
    >
      <AppText variant="bodySmallBold" color="onFill" tabular>
        {count}
      </AppText>
    </View>
  );
}
