import { useTheme } from "../theme/ThemeProvider";
import type { Tone } from "../theme/tokens";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";
import { IconTile } from "./IconTile";
import { Column } from "./Stack";
import { cardStyle, choiceBorder } from "./surfaces";
import { Touchable } from "./Touchable";

interface RadioCardProps {
  icon: IconName;
  tone?: Tone;
  title: string;
  subtitle?: string;
  selected?: boolean;
  onPress?: () => void;
  testID?: string;
}

export function RadioCard({ icon, tone, title, subtitle, ...press }: RadioCardProps) {
  const theme = useTheme();
  const { radius, colors } = theme;
  const { scale } = theme.space;
  return (
    <Touchable
      {...press}
      style={[
        cardStyle(theme),
        {
          flexDirection: "row",
          alignItems: "center",
          gap: scale[12],
          minHeight: scale[64],
          paddingVertical: scale[14],
          paddingHorizontal: scale[16],
          borderRadius: radius.row,
        },
        press.selected && choiceBorder(theme, true),
      ]}
    >
      <IconTile icon={icon} tone={tone} size={36} iconSize={18} radius={radius.key} />
      <Column fill gap={4}>
        <AppText variant="bodyBold" wrapsWhenLarge lines={1}>
          {title}
        </AppText>
        {Boolean(subtitle) && (
          <AppText variant="bodySmall" color="text2" lines={2}>
            {subtitle}
          </AppText>
        )}
      </Column>
      <Icon name="chevR" size={18} color={colors.text2} />
    </Touchable>
  );
}
