/*
 * Draws one choice of the look picker: a miniature home screen in the colours of that look, with
 * its name below. LookCard resolves a full theme from its mode and accent and hands it to
 * HomePreview. Two themes are therefore in play: the current one gives the measures and the card's
 * own frame, the resolved one the preview's ground and gradient. The parent says whether the card
 * is selected.
 */
import { View } from "react-native";
import { AppText } from "../../components/AppText";
import { GradientBackground } from "../../components/GradientBackground";
import { Icon } from "../../components/Icon";
import { Row } from "../../components/Stack";
import { choiceBorder } from "../../components/surfaces";
import { Touchable } from "../../components/Touchable";
import { useT } from "../../i18n/language";
import { money } from "../../lib/format";
import { useTheme } from "../../theme/ThemeProvider";
import { type Accent, resolveTheme, type Scheme, type Theme } from "../../theme/tokens";
import { ACCENT_LABELS } from "./parts";

/**
 * Fixed values, so the preview needs neither a session nor a request.
 */
const SAMPLE = { company: "Harbour Bakery", name: "Alex", pay: 2418.6 };

/**
 * Ground, gradient and the texts of the lower box take their colours from look; with the current
 * ones the cards would look alike. It is hidden from screen readers, because the label of LookCard
 * already names the choice.
 */
function HomePreview({ look }: { look: Theme }) {
  const { radius, space } = useTheme();
  const { colors } = look;
  const t = useT();
  // The box is 120 high and clips what runs over, so the texts stay on one line and don't grow
  // with the system's font size.
  const fixedSize = { lines: 1, maxFontSizeMultiplier: 1 };
  return (
    <View
      aria-hidden
      style={{
        height: 120,
        borderRadius: radius.input,
        overflow: "hidden",
        backgroundColor: colors.bg,
      }}
    >
      <GradientBackground
        gradient={look.gradient}
        style={{ padding: space.scale[8], paddingBottom: space.scale[16] }}
      >
        <AppText {...fixedSize} variant="tab" color="onAccent" style={{ opacity: 0.85 }}>
          {SAMPLE.company}
        </AppText>
        <AppText {...fixedSize} variant="bodySmallBold" color="onAccent">
          {t("payslips.hello", { name: SAMPLE.name })}
        </AppText>
      </GradientBackground>
      <View
        style={{
          marginTop: -space.scale[12],
          marginHorizontal: space.scale[6],
          padding: space.scale[8],
          borderRadius: radius.seg,
          backgroundColor: colors.surface,
        }}
      >
        <AppText {...fixedSize} variant="tab" style={{ color: colors.text2 }}>
          {t("payslips.takeHome", { month: "Oct" })}
        </AppText>
        <AppText {...fixedSize} variant="sheetTitle" style={{ color: colors.text1 }}>
          {money(SAMPLE.pay)}
        </AppText>
        <AppText
          {...fixedSize}
          variant="tab"
          style={{ color: colors.accent }}
        >{`${t("payslips.viewPayslip")} ›`}</AppText>
      </View>
    </View>
  );
}

interface LookCardProps {
  mode: Scheme;
  accent: Accent;
  isSelected: boolean;
  onPress: () => void;
}

export function LookCard({ mode, accent, isSelected, onPress }: LookCardProps) {
  const theme = useTheme();
  const { radius, space, colors } = theme;
  const t = useT();
  // The scheme is given as the mode and again as the last argument, so a dark card is dark even
  // while the app is light.
  const look = resolveTheme(mode, accent, mode);
  // Serves as the visible name and the spoken one: "dark" with "teal" joins the texts of
  // "profile.dark" and "profile.green".
  const label = `${t(`profile.${mode}`)} · ${t(ACCENT_LABELS[accent])}`;
  // If the spacing were 8, a border of 1 would leave a padding of 7 and a border of 2 one of 6:
  // the content starts 8 from the edge either way.
  const outline = choiceBorder(theme, isSelected);
  // The padding makes up for the thicker border, so that selecting a card moves nothing.
  const padding = space.scale[8] - outline.borderWidth;
  return (
    <Touchable
      role="radio"
      aria-label={label}
      aria-checked={isSelected}
      onPress={onPress}
      style={{
        ...outline,
        padding,
        flexGrow: 1,
        flexBasis: "46%",
        gap: space.scale[8],
        borderRadius: radius.card,
        backgroundColor: colors.surface,
      }}
    >
      <HomePreview look={look} />
      <Row gap={4} style={{ paddingHorizontal: space.scale[4], paddingBottom: space.scale[2] }}>
        <GradientBackground
          gradient={look.gradient}
          radius={radius.pill}
          style={{ width: 14, height: 14 }}
        />
        <AppText variant="bodySmall" weight={600} lines={1} style={{ flex: 1 }}>
          {label}
        </AppText>
        {isSelected && <Icon name="check" size={14} strokeWidth={2.6} color={colors.accent} />}
      </Row>
    </Touchable>
  );
}
