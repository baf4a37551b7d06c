import { StyleSheet, View } from "react-native";
import { Logo } from "../../components/Logo";
import { useIsAppActive } from "../../hooks/useAppState";
import { useTheme } from "../../theme/ThemeProvider";

/** Hides the screen from the app switcher, whose snapshot is taken after the app has become inactive. */
export function PrivacyCover() {
  const { colors } = useTheme();
  if (useIsAppActive()) return null;
  return (
    <View
      aria-hidden
      testID="shell.cover"
      style={[
        StyleSheet.absoluteFill,
        {
          alignItems: "center",
          justifyContent: "center",
          backgroundColor: colors.bm,
          pointerEvents: "none",
        },
      ]}
    >
      <Logo />
    </View>
  );
}
