import type { ReactNode } from "react";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { ErrorLine } from "./ErrorLine";
import { Icon } from "./Icon";
import { Column, Row } from "./Stack";
import { bottomBarStyle } from "./surfaces";

/** The bar under a thread. It is lower than `BottomActions`, because it stays up with the keyboard. */
export function BottomBar({ children }: { children: ReactNode }) {
  const theme = useTheme();
  const { screenX, scale } = theme.space;
  const paddingBottom = Math.max(useSafeAreaInsets().bottom, scale[16]);
  return (
    <Column
      gap={8}
      style={[
        bottomBarStyle(theme),
        { paddingHorizontal: screenX, paddingTop: scale[16], paddingBottom },
      ]}
    >
      {children}
    </Column>
  );
}

/** Stands in place of the composer, and says why nothing can be written. */
export function ReadonlyStrip({ text, error }: { text: string; error?: string }) {
  const { colors, size } = useTheme();
  return (
    <BottomBar>
      <ErrorLine center text={error} />
      <Row gap={8} style={{ minHeight: size.touch, justifyContent: "center" }}>
        <Icon name="lock" size={18} color={colors.text2} />
        <AppText variant="sub" color="text2" style={{ flexShrink: 1 }}>
          {text}
        </AppText>
      </Row>
    </BottomBar>
  );
}
