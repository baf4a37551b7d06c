import {
  createContext,
  type ReactNode,
  use,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";
import { KeyboardAvoidingView, Modal, Platform, Pressable, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { startClosing, untilNoSheetIsClosing } from "./sheetQueue";
import { Column } from "./Stack";
import { roundedTop } from "./surfaces";

export interface BottomSheetProps {
  visible: boolean;
  /** The person dismissed the sheet. It stays until the caller clears `visible`. */
  onClose: () => void;
  /** The sheet has left the screen: a camera or a share sheet may open now. */
  onClosed?: () => void;
  title?: string;
  /** The spoken name of a sheet without a title. */
  label?: string;
  dismissable?: boolean;
  /** Content that can grow beyond 84% of the screen brings its own scroll view. */
  children: ReactNode;
  testID?: string;
}

/** Drawn over every open sheet. A sheet is a window of its own, which the app's privacy cover doesn't reach. */
export const SheetCoverContext = createContext<ReactNode>(null);

const HANDLE_WIDTH = 36;

function useSheetTurn(visible: boolean, onClosed: (() => void) | undefined) {
  const [hasTurn, setHasTurn] = useState(false);
  const finishClosing = useRef<() => void>(undefined);
  const reportClosed = useEffectEvent(() => onClosed?.());

  useEffect(() => {
    if (!visible) return undefined;
    let state: "waiting" | "shown" | "cancelled" = "waiting";
    void untilNoSheetIsClosing().finally(() => {
      if (state === "cancelled") return;
      state = "shown";
      setHasTurn(true);
    });
    return () => {
      if (state === "shown") {
        setHasTurn(false);
        finishClosing.current = startClosing(reportClosed);
        // Android doesn't report a dismissal, and doesn't need the wait.
        if (Platform.OS === "android") finishClosing.current();
      }
      state = "cancelled";
    };
  }, [visible]);

  return { isShown: visible && hasTurn, onDismiss: () => finishClosing.current?.() };
}

/** The app's only modal layer. */
export function BottomSheet({
  visible,
  onClose,
  onClosed,
  title,
  label,
  dismissable = true,
  children,
  testID,
}: BottomSheetProps) {
  const theme = useTheme();
  const { space, colors, brand, size, radius } = theme;
  const paddingBottom = Math.max(useSafeAreaInsets().bottom, space.scale[24]);
  const { isShown, onDismiss } = useSheetTurn(visible, onClosed);
  const cover = use(SheetCoverContext);
  const dismiss = (): void => {
    if (dismissable) onClose();
  };
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      animationType="slide"
      aria-label={title ?? label}
      visible={isShown}
      onRequestClose={dismiss}
      onDismiss={onDismiss}
    >
      <KeyboardAvoidingView behavior="padding" style={{ flex: 1, justifyContent: "flex-end" }}>
        <Pressable
          role="button"
          aria-label="Close"
          onPress={dismiss}
          style={[StyleSheet.absoluteFill, { backgroundColor: brand.shade }]}
        />
        <Column
          testID={testID}
          gap={8}
          style={[
            roundedTop(theme),
            {
              maxHeight: "84%",
              backgroundColor: colors.surface,
              paddingTop: space.scale[8],
              paddingHorizontal: space.scale[16],
              paddingBottom,
            },
          ]}
        >
          <View
            style={{
              alignSelf: "center",
              width: HANDLE_WIDTH,
              height: size.navDot,
              borderRadius: radius.pill,
              backgroundColor: colors.line,
            }}
          />
          {title !== undefined && (
            <AppText role="heading" variant="sheetTitle" lines={1} style={{ flexShrink: 0 }}>
              {title}
            </AppText>
          )}
          {children}
        </Column>
      </KeyboardAvoidingView>
      {cover}
    </Modal>
  );
}
