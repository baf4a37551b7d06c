/*
 * Draws the two rows of the home header: company, bell and profile above, greeting and role below.
 * What it shows about the person comes in through `HomeHeaderProps`, and presses go back out
 * through its callbacks; no state is kept. `HomeHeaderRows` passes its whole props on to
 * `CompanyPill`, which picks the few it needs.
 */
import { View } from "react-native";
import { useT } from "../i18n/language";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Icon } from "./Icon";
import { Column, Row } from "./Stack";
import { Touchable } from "./Touchable";

export interface HomeHeaderProps {
  /**
   * Missing or empty, there is no pill.
   */
  companyName?: string;
  companyInitials?: string;
  /** The person has several companies, so the pill opens the switcher. */
  many?: boolean;
  greeting?: string;
  /**
   * Left out, there is no chip; an empty string would still draw one.
   */
  roleChip?: string;
  /** The person's initials. */
  avatar?: string;
  /**
   * Counts as 0 when missing, which draws no badge.
   */
  unread?: number;
  /**
   * Has no effect unless `many` is set.
   */
  onSwitch?: () => void;
  onBell?: () => void;
  onProfile?: () => void;
}

/**
 * Shared by the pill's height and the two round buttons, so that the top row lines up.
 */
const CONTROL_SIZE = 40;
const BADGE_SIZE = 28;
const CENTRED = { alignItems: "center", justifyContent: "center" } as const;

/**
 * `flexShrink` on the wrapper and on the name lets a long name be cut to one line instead of
 * pushing the bell and profile buttons off the row.
 */
function CompanyPill({ companyName = "", companyInitials, many, onSwitch }: HomeHeaderProps) {
  const { brand, radius, space, colors } = useTheme();
  const t = useT();
  // Built once and wrapped below in either a plain view or a button, so both look the same but for
  // the chevron.
  const pill = (
    <Row
      gap={8}
      style={{
        height: CONTROL_SIZE,
        paddingLeft: space.scale[6],
        paddingRight: space.scale[12],
        borderRadius: radius.pill,
        backgroundColor: brand.pillFill,
      }}
    >
      <View
        style={[
          CENTRED,
          {
            width: BADGE_SIZE,
            height: BADGE_SIZE,
            borderRadius: radius.cobadge,
            backgroundColor: brand.logoTile,
          },
        ]}
      >
        <AppText variant="tab" weight={800} color="b1" lines={1}>
          {companyInitials}
        </AppText>
      </View>
      <AppText variant="link" color="onAccent" lines={1} style={{ flexShrink: 1 }}>
        {companyName}
      </AppText>
      {many && <Icon name="chevD" size={16} strokeWidth={2.2} color={colors.onAccent} />}
    </Row>
  );
  // With a single company there is nothing to switch to, so the pill is not pressable.
  if (!many) return <View style={{ flexShrink: 1 }}>{pill}</View>;
  return (
    <Touchable
      testID="shell.company"
      accessibilityHint={t("common.switchCompany")}
      onPress={onSwitch}
      style={{ flexShrink: 1 }}
    >
      {pill}
    </Touchable>
  );
}

export function HomeHeaderRows(props: HomeHeaderProps) {
  const { greeting, roleChip, avatar, unread = 0, onBell, onProfile } = props;
  const { brand, radius, space, colors } = useTheme();
  const t = useT();
  const circle = [
    CENTRED,
    {
      width: CONTROL_SIZE,
      height: CONTROL_SIZE,
      borderRadius: radius.pill,
      backgroundColor: brand.pillFill,
    },
  ];
  // Caps the number to keep the badge small: 9 stays 9, 10 becomes "9+". The spoken label uses the
  // same value.
  const count = unread > 9 ? "9+" : unread;
  // The button's own label takes the place of the text inside it, so it has to include the count.
  const bellLabel =
    unread > 0 ? t("common.unreadNotifications", { count }) : t("common.notifications");
  // The pill's row fills the free width even when it is empty, which keeps the bell and profile at
  // the far end.
  return (
    <Column gap={16}>
      <Row gap={8}>
        <Row fill>{Boolean(props.companyName) && <CompanyPill {...props} />}</Row>
        <Touchable
          testID="shell.bell"
          aria-label={bellLabel}
          hitSlop={space.scale[2]}
          onPress={onBell}
          style={circle}
        >
          <Icon name="bell" size={20} color={colors.onAccent} />
          {unread > 0 && (
            <View
              style={{
                position: "absolute",
                top: -space.scale[2],
                right: -space.scale[2],
                minWidth: space.scale[18],
                paddingHorizontal: space.scale[4],
                paddingVertical: space.scale[2],
                borderRadius: radius.pill,
                backgroundColor: colors.err,
              }}
            >
              <AppText variant="tab" weight={800} color="onFill" center>
                {count}
              </AppText>
            </View>
          )}
        </Touchable>
        <Touchable
          testID="shell.profile"
          aria-label={`${t("common.profile")}, ${avatar}`}
          hitSlop={space.scale[2]}
          onPress={onProfile}
          style={circle}
        >
          <AppText variant="bodySmallBold" color="onAccent" lines={1}>
            {avatar}
          </AppText>
        </Touchable>
      </Row>
      <Row gap={8}>
        <AppText
          role="heading"
          variant="title"
          color="onAccent"
          lines={1}
          style={{ flexShrink: 1 }}
        >
          {greeting}
        </AppText>
        {roleChip !== undefined && (
          <View
            style={{
              paddingHorizontal: space.scale[10],
              paddingVertical: space.scale[4],
              borderRadius: radius.pill,
              backgroundColor: brand.pillFill,
            }}
          >
            <AppText variant="status" weight={700} color="onAccent">
              {roleChip}
            </AppText>
          </View>
        )}
      </Row>
    </Column>
  );
}
