import type { ReactNode } from "react";
import { useTheme } from "../theme/ThemeProvider";
import type { Tone } from "../theme/tokens";
import { AppText } from "./AppText";
import type { IconName } from "./icons/icons";
import { IconTile } from "./IconTile";
import { Column, Row } from "./Stack";
import { cardStyle } from "./surfaces";

interface NoteProps {
  tone: Tone;
  icon: IconName;
  title: string;
  text?: string;
  children?: ReactNode;
  testID?: string;
}

/** An inline message. A rose one is announced as an alert. */
export function Note({ tone, icon, title, text, children, testID }: NoteProps) {
  const theme = useTheme();
  const { scale } = theme.space;
  return (
    <Row
      testID={testID}
      role={tone === "rose" ? "alert" : undefined}
      gap={12}
      style={[cardStyle(theme), { paddingVertical: scale[12], paddingHorizontal: scale[16] }]}
    >
      <IconTile icon={icon} tone={tone} />
      <Column fill gap={2}>
        <AppText variant="bodyBold">{title}</AppText>
        {Boolean(text) && (
          <AppText variant="bodySmall" color="text2">
            {text}
          </AppText>
        )}
        {children}
      </Column>
    </Row>
  );
}
