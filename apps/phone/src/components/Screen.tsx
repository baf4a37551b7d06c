import { StatusBar } from "expo-status-bar";
import { type ReactNode, useRef } from "react";
import {
  KeyboardAvoidingView,
  type LayoutChangeEvent,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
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

/**
 * A refusal makes the footer higher, and would cover the field to correct: the page moves up by as much. It doesn't move back when the
 * refusal goes, because somebody is typing then. So the next refusal finds it moved already.
 */
function useRisingFooter() {
  const pageRef = useRef<ScrollView>(null);
  const scrolled = useRef(0);
  const height = useRef(Infinity);
  const moved = useRef({ to: NaN, height: 0 });
  return {
    page: {
      ref: pageRef,
      scrollEventThrottle: 16,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>): void {
        scrolled.current = nativeEvent.contentOffset.y;
      },
    },
    footer: {
      onLayout({ nativeEvent }: LayoutChangeEvent): void {
        const now = nativeEvent.layout.height;
        const isStillThere = Math.abs(scrolled.current - moved.current.to) < 1;
        const risen = now - Math.max(height.current, isStillThere ? moved.current.height : 0);
        height.current = now;
        if (risen <= 0) return;
        moved.current = { to: scrolled.current + risen, height: now };
        pageRef.current?.scrollTo({ y: moved.current.to });
      },
    },
  };
}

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
  const rising = useRisingFooter();
  const page = scroll ? (
    <ScrollView
      {...rising.page}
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
      {Boolean(footer) && <View {...rising.footer}>{footer}</View>}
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
