import type { ReactNode } from "react";
import { type StyleProp, View, type ViewStyle } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import type { Tone } from "../theme/tokens";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";
import { IconTile } from "./IconTile";
import { Column } from "./Stack";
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
  const hasTile = Boolean(leadingIcon ?? leadingText);
  const content = (
    <>
      {leading ?? (hasTile && <IconTile icon={leadingIcon} text={leadingText} tone={tone} />)}
      <Column fill gap={2}>
        <AppText variant="bodyBold" lines={wrapTitle ? 2 : 1}>
          {title}
        </AppText>
        {Boolean(subtitle) && (
          <AppText variant="bodySmall" color="text2" lines={wrapSubtitle ? 3 : 1}>
            {subtitle}
          </AppText>
        )}
        {detail}
      </Column>
      {Boolean(right) && <View>{right}</View>}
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
