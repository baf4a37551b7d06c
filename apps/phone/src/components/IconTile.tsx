import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { type Tone, toneColors } from "../theme/tokens";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import type { IconName } from "./icons/icons";

interface IconTileProps {
  icon?: IconName;
  /** Shown if there is no icon: initials, for example. */
  text?: string;
  tone?: Tone;
  size?: number;
  iconSize?: number;
  radius?: number;
}

/** A circle in a tone's soft colour, with a glyph or a short text in its strong colour. */
export function IconTile({
  icon,
  text,
  tone = "violet",
  size,
  iconSize = 20,
  radius,
}: IconTileProps) {
  const theme = useTheme();
  const tones = toneColors(theme);
  const { bg, fg, border } = tones[tone] ?? tones.violet;
  const side = size ?? theme.size.tile;
  return (
    <View
      style={{
        width: side,
        height: side,
        borderRadius: radius ?? theme.radius.pill,
        backgroundColor: bg,
        borderColor: border,
        borderWidth: border ? theme.border.hairline : 0,
        alignItems: "center",
        justifyContent: "center",
      }}
    >
      {icon ? (
        <Icon name={icon} size={iconSize} color={fg} />
      ) : (
        <AppText variant="label" weight={700} lines={1} style={{ color: fg }}>
          {text}
        </AppText>
      )}
    </View>
  );
}
