import type { ReactNode } from "react";
import { type StyleProp, useWindowDimensions, View, type ViewStyle } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import type { Tone } from "../theme/tokens";
import { AppText, MAX_FONT_SCALE } from "./AppText";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";
import { IconTile } from "./IconTile";
import { Column, Row } from "./Stack";
import { cardStyle } from "./surfaces";
import { Touchable } from "./Touchable";

interface ListItemProps {
  title: string;
  /** For a name or a date beside an amount: on a narrow phone it takes two lines instead of being cut. */
  wrapTitle?: boolean;
  subtitle?: string;
  wrapSubtitle?: boolean;
  /** Under the subtitle: a third line, or a badge that would leave the title too little room. */
  detail?: ReactNode;
  leading?: ReactNode;
  leadingIcon?: IconName;
  leadingText?: string;
  tone?: Tone;
  /** An amount, a badge or a count. */
  right?: ReactNode;
  /** A button at the right end. It stands beside the row's own press area, since buttons can't be nested. */
  action?: ReactNode;
  chevron?: boolean;
  onPress?: () => void;
  onLongPress?: () => void;
  testID?: string;
}

/** The least room for a row's text beside its right end, at the normal text size. */
const MIN_TEXT_WIDTH = 96;

export function ListItem({
  title,
  wrapTitle,
  subtitle,
  wrapSubtitle,
  detail,
  leading,
  leadingIcon,
  leadingText,
  tone,
  right,
  action,
  chevron,
  onPress,
  onLongPress,
  testID,
}: ListItemProps) {
  const theme = useTheme();
  const { scale } = theme.space;
  const style: StyleProp<ViewStyle> = [
    {
      flexDirection: "row",
      alignItems: "center",
      gap: scale[12],
      minHeight: scale[72],
      paddingVertical: scale[12],
      paddingHorizontal: scale[16],
    },
    action ? { flex: 1, paddingRight: scale[4] } : cardStyle(theme),
  ];
  const fontScale = Math.min(useWindowDimensions().fontScale, MAX_FONT_SCALE);
  // Large system text would leave a name beside an amount a few letters: the amount goes below it.
  const isWrapping = fontScale > 1;
  const hasTile = Boolean(leadingIcon ?? leadingText);
  const content = (
    <>
      {leading ?? (hasTile && <IconTile icon={leadingIcon} text={leadingText} tone={tone} />)}
      <Row fill gap={12} style={isWrapping && { flexWrap: "wrap", rowGap: scale[4] }}>
        <Column fill gap={2} style={isWrapping && { flexBasis: MIN_TEXT_WIDTH * fontScale }}>
          <AppText variant="bodyBold" wrapsWhenLarge lines={wrapTitle ? 2 : 1}>
            {/* A long e-mail address breaks before its @, not at any letter. */}
            {wrapTitle ? title.replace("@", "\u200b@") : title}
          </AppText>
          {Boolean(subtitle) && (
            <AppText variant="bodySmall" color="text2" wrapsWhenLarge lines={wrapSubtitle ? 3 : 1}>
              {subtitle}
            </AppText>
          )}
          {detail}
        </Column>
        {Boolean(right) && <View style={isWrapping && { marginLeft: "auto" }}>{right}</View>}
      </Row>
      {chevron && <Icon name="chevR" size={20} color={theme.colors.text2} />}
    </>
  );
  const row = onPress ? (
    <Touchable testID={testID} onPress={() => onPress()} onLongPress={onLongPress} style={style}>
      {content}
    </Touchable>
  ) : (
    <View testID={testID} style={style}>
      {content}
    </View>
  );
  if (!action) return row;
  return (
    <View
      style={[
        cardStyle(theme),
        { flexDirection: "row", alignItems: "center", paddingRight: scale[8] },
      ]}
    >
      {row}
      {action}
    </View>
  );
}
