/*
 * Lays out a single row with a back button, a centred title, an optional home button and a slot
 * for one more action. `BackButton` is exported too, for headers that build their own row.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { IconButton } from "./IconButton";
import { Row } from "./Stack";

export interface TitleRowProps {
  title?: string;
  onBack?: () => void;
  rightAction?: ReactNode;
  /**
   * Shows the home button by itself; without `onHome` a press on it does nothing.
   */
  showHome?: boolean;
  onHome?: () => void;
}

export function BackButton({ onPress, testID }: { onPress: () => void; testID?: string }) {
  return (
    <IconButton icon="back" label="Back" iconSize={24} onPress={() => onPress()} testID={testID} />
  );
}

/** The navigation row on the brand band. Its empty slots keep their width, so that the title stays centred. */
export function TitleRow({ title, onBack, rightAction, showHome, onHome }: TitleRowProps) {
  const { size, space } = useTheme();
  // The left slot has a fixed width, while the right one may grow with a wider action. Without a
  // title the text still fills the middle, but loses its heading role so that no empty heading is
  // announced.
  return (
    <Row style={{ height: size.topbar, marginHorizontal: -space.topbarMarginX }}>
      <View style={{ width: size.iconBtn }}>{onBack && <BackButton onPress={onBack} />}</View>
      <AppText
        role={title ? "heading" : undefined}
        variant="bodyBold"
        color="onAccent"
        lines={1}
        center
        style={{ flex: 1 }}
      >
        {title}
      </AppText>
      {showHome && <IconButton icon="home" label="Home" onPress={() => onHome?.()} />}
      <View style={{ minWidth: size.iconBtn, alignItems: "center" }}>{rightAction}</View>
    </Row>
  );
}
