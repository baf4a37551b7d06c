/*
 * Stacks its children in a bar with the shared bottom bar look, inset from the screen edges by
 * theme spacing.
 */
import type { ReactNode } from "react";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTheme } from "../theme/ThemeProvider";
import { Column } from "./Stack";
import { bottomBarStyle } from "./surfaces";

/** Pins a screen's primary action below its scroll area. */
export function BottomActions({ children }: { children: ReactNode }) {
  const theme = useTheme();
  const { space } = theme;
  // The larger of the two counts, not their sum, so the buttons clear the system inset and keep a
  // minimum gap without one.
  const paddingBottom = Math.max(useSafeAreaInsets().bottom, space.scale[32]);
  return (
    <Column
      gap={8}
      style={[
        bottomBarStyle(theme),
        { paddingHorizontal: space.screenX, paddingTop: space.cardPad, paddingBottom },
      ]}
    >
      {children}
    </Column>
  );
}
