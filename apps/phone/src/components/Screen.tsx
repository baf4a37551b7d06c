import { StatusBar } from "expo-status-bar";
import type { ReactNode } from "react";
import {
  KeyboardAvoidingView,
  ScrollView,
  type StyleProp,
  View,
  type ViewStyle,
} from "react-native";
import { useTheme } from "../theme/ThemeProvider";

interface ScreenProps {
  children: ReactNode;
  background?: "surface" | "bg";
  /** A scrolling page that keeps the focused field above the keyboard. */
  scroll?: boolean;
  /** A fixed column that avoids the keyboard, for screens with a list of their own and an input at the bottom. */
  keyboard?: boolean;
  /** Screens on the brand band pass "light". */
  statusBar?: "light" | "dark" | "auto";
  /** Stays in view below the content. */
  footer?: ReactNode;
  contentStyle?: StyleProp<ViewStyle>;
  testID?: string;
}

const FILL = { flex: 1 };

export function Screen({
  children,
  background = "surface",
  scroll,
  keyboard,
  statusBar = "auto",
  footer,
  contentStyle,
  testID,
}: ScreenProps) {
  const { colors, scheme } = useTheme();
  const automatic = scheme === "dark" ? "light" : "dark";
  const page = scroll ? (
    <ScrollView
      contentContainerStyle={[{ flexGrow: 1 }, contentStyle]}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
    >
      {children}
    </ScrollView>
  ) : (
    <View style={[FILL, contentStyle]}>{children}</View>
  );
  const content = (
    <>
      {page}
      {footer}
    </>
  );
  return (
    <View testID={testID} style={[FILL, { backgroundColor: colors[background] }]}>
      <StatusBar style={statusBar === "auto" ? automatic : statusBar} />
      {/* Android needs the padding too: the app is drawn edge to edge, so its window doesn't shrink. */}
      {scroll || keyboard ? (
        <KeyboardAvoidingView behavior="padding" style={FILL}>
          {content}
        </KeyboardAvoidingView>
      ) : (
        content
      )}
    </View>
  );
}
