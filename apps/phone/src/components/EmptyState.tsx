/*
 * Fills an empty area with an icon, a heading and, if given, a text and an action, stacked and
 * centred. It holds no state; the caller decides when to show it.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import type { Tone } from "../theme/tokens";
import { AppText } from "./AppText";
import type { IconName } from "./icons/icons";
import { IconTile } from "./IconTile";
import { Column } from "./Stack";

export interface EmptyStateProps {
  icon: IconName;
  title: string;
  /**
   * An empty string counts as no text. `Boolean` keeps the bare string from being rendered outside
   * a text element, which React Native does not allow.
   */
  text?: string;
  tone?: Tone;
  /** An action under the text. */
  children?: ReactNode;
  testID?: string;
}

/**
 * The action area stretches to the column's width, unlike the centred parts above it.
 */
export function EmptyState({ icon, title, text, tone, children, testID }: EmptyStateProps) {
  const { space, size } = useTheme();
  return (
    <Column
      testID={testID}
      gap={8}
      center
      style={{ paddingVertical: space.scale[48], paddingHorizontal: space.scale[8] }}
    >
      <View style={{ marginBottom: space.scale[8] }}>
        <IconTile icon={icon} tone={tone} size={size.logoMd} iconSize={28} />
      </View>
      <AppText role="heading" aria-level={2} variant="greeting" center>
        {title}
      </AppText>
      {Boolean(text) && (
        <AppText color="text2" center>
          {text}
        </AppText>
      )}
      {Boolean(children) && (
        <Column gap={12} style={{ alignSelf: "stretch", marginTop: space.scale[16] }}>
          {children}
        </Column>
      )}
    </Column>
  );
}
