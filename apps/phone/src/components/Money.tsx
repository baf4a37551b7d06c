import { type Amount, isAmount, money, moneyParts } from "../lib/format";
import { useTheme } from "../theme/ThemeProvider";
import type { ColorName } from "../theme/tokens";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import { Row } from "./Stack";

interface MoneyProps {
  value: Amount;
  /** The hero form, with smaller pence. */
  big?: boolean;
  /** For an amount that the person may not see. */
  hidden?: boolean;
  color?: ColorName;
  accessibilityLabel?: string;
  testID?: string;
}

/** Longer amounts don't fit a narrow phone's card in the hero size. */
const MAX_HERO_CHARACTERS = 11;

export function Money({ value, big, hidden, color, accessibilityLabel, testID }: MoneyProps) {
  const { colors } = useTheme();
  const variant = big ? "amount" : "amountRow";
  if (hidden) {
    return (
      <Row gap={3} accessible role="img" aria-label="Hidden — not in your access" testID={testID}>
        <AppText variant={variant} color="text2">
          —
        </AppText>
        <Icon name="lock" size={big ? 20 : 12} strokeWidth={2.4} color={colors.text2} />
      </Row>
    );
  }
  const text = money(value);
  const shared = { color, tabular: true, testID };
  if (!big || !isAmount(value)) {
    return (
      <AppText {...shared} variant={variant} aria-label={accessibilityLabel}>
        {text}
      </AppText>
    );
  }
  const { sign, pounds, pence } = moneyParts(value);
  const isLong = text.length > MAX_HERO_CHARACTERS;
  return (
    <AppText
      {...shared}
      variant={isLong ? "word" : "amount"}
      lines={1}
      adjustsFontSizeToFit
      role="img"
      aria-label={accessibilityLabel ?? text}
    >
      {sign + pounds}
      <AppText variant={isLong ? "greeting" : "amountPence"} color="text2" tabular>
        {pence}
      </AppText>
    </AppText>
  );
}
