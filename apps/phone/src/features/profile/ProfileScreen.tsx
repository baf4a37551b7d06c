/*
 * Builds the profile page: who the user is, links to the account and security screens, the
 * language row, the granted access, help and sign-out. The page itself doesn't branch on a query;
 * Person reads the account and copes with its absence. Help and SignOut keep their own small
 * states, so an error or an open sheet in one doesn't touch the rest. Rows that only lead to
 * another screen go through LinkRow, with paths taken from PATHS.
 */
import { router } from "expo-router";
import { useState } from "react";
import { Linking, Platform } from "react-native";
import { APP_VERSION, PRIVACY_URL, SUPPORT_EMAIL } from "../../api/buildConfig";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { ErrorLine } from "../../components/ErrorLine";
import { HeroSurface } from "../../components/HeroSurface";
import type { IconName } from "../../components/icons/icons";
import { IconTile } from "../../components/IconTile";
import { ListItem } from "../../components/ListItem";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { Column, Row } from "../../components/Stack";
import { useMe } from "../../hooks/useActiveLink";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import type { TextKey } from "../../i18n/translate";
import { initials } from "../../lib/initials";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { signOut } from "../../session/nav";
import { useTheme } from "../../theme/ThemeProvider";
import { LanguageRow } from "./LanguageRow";
import { YourAccess } from "./YourAccess";

/**
 * With no account yet, or with no link that has an employee, the card falls back to a general
 * title and a user icon. The email line stays empty until the account arrives.
 */
function Person() {
  const t = useT();
  const { size } = useTheme();
  const me = useMe().data;
  // The name comes from the first link with an employee record, whichever link is active.
  const employee = me?.links.find((link) => link.employee)?.employee;
  // Trimming drops the space left by an empty part: "Ada" and "" give "Ada". Two empty parts give
  // "", which is falsy and so brings the fallback title and icon.
  const name = employee ? `${employee.firstName} ${employee.lastName}`.trim() : "";
  return (
    <Card lift>
      <Row gap={12}>
        <IconTile icon={name ? undefined : "user"} text={initials(name)} size={size.button} />
        <Column fill gap={2}>
          <AppText variant="sheetTitle" wrapsWhenLarge lines={1}>
            {name || t("profile.yourAccount")}
          </AppText>
          <AppText variant="sub" color="text2" wrapsWhenLarge lines={1}>
            {me?.account.email}
          </AppText>
        </Column>
      </Row>
    </Card>
  );
}

/**
 * The title and the line are text keys, translated inside LinkRow, so callers pass no finished
 * text.
 */
interface LinkRowProps {
  icon: IconName;
  title: TextKey;
  line?: TextKey;
  to: string;
}

/**
 * Without a line the subtitle is undefined, and t isn't called for it. A push keeps the profile in
 * the stack, so going back returns here.
 */
function LinkRow({ icon, title, line, to }: LinkRowProps) {
  const t = useT();
  return (
    <ListItem
      chevron
      leadingIcon={icon}
      title={t(title)}
      subtitle={line && t(line)}
      onPress={() => router.push(to)}
    />
  );
}

function Help() {
  const t = useT();
  const [error, setError] = useState("");
  // The failure text comes in ready translated, since the two rows differ: a general message for
  // the notice, and for mail one that is given the support address.
  function open(url: string, failure: string): void {
    // Clears the message of an earlier try, which would otherwise remain after a successful one.
    setError("");
    // The promise rejects when the URL can't be opened, for example a mailto: on a phone with no
    // mail app. The catch turns that into the line under the rows.
    Linking.openURL(url).catch(() => setError(failure));
  }
  // Encoded because a URL can't hold plain spaces: version 1.2.0 on iOS gives
  // Quorvex%201.2.0%20(ios).
  const subject = encodeURIComponent(`Quorvex ${APP_VERSION} (${Platform.OS})`);
  return (
    <>
      <SectionLabel>{t("profile.help")}</SectionLabel>
      <ListItem
        chevron
        leadingIcon="info"
        tone="muted"
        title={t("profile.privacyNotice")}
        onPress={() => open(PRIVACY_URL, t("common.somethingWrong"))}
      />
      <ListItem
        chevron
        leadingIcon="help"
        tone="muted"
        title={t("profile.reportProblem")}
        onPress={() =>
          open(
            `mailto:${SUPPORT_EMAIL}?subject=${subject}`,
            t("profile.noMailApp", { email: SUPPORT_EMAIL }),
          )
        }
      />
      <ErrorLine text={error} />
    </>
  );
}

/**
 * Signing out takes two steps: the button only opens the sheet, and signOut runs when the sheet is
 * confirmed.
 */
function SignOut() {
  const t = useT();
  const [isAsking, setIsAsking] = useState(false);
  // The busy flag belongs to the run of signOut and is handed to the sheet. Confirming doesn't
  // reset isAsking here; only onClose does.
  const [isBusy, run] = useBusy();
  return (
    <>
      <Button
        variant="danger"
        icon="out"
        label={t("auth.signOut")}
        onPress={() => setIsAsking(true)}
      />
      <ConfirmSheet
        destructive
        visible={isAsking}
        title={t("profile.signOutTitle")}
        body={t("profile.signOutBody")}
        confirmLabel={t("auth.signOut")}
        busy={isBusy}
        onConfirm={() => run(signOut)}
        onClose={() => setIsAsking(false)}
      />
    </>
  );
}

/** It has no loading or failed state, so that Sign out can always be reached. */
export function ProfileScreen() {
  const t = useT();
  return (
    <Screen background="bg" statusBar="light">
      <HeroSurface title={t("profile.profileTitle")} onBack={goBack}>
        <Person />
        <SectionLabel>{t("profile.account")}</SectionLabel>
        <LinkRow icon="building" title="profile.yourCompanies" to={PATHS.companies} />
        <LinkRow
          icon="mail"
          title="profile.changeEmail"
          line="profile.changeEmailSub"
          to={PATHS.changeEmail}
        />
        <LanguageRow />
        <LinkRow icon="eye" title="profile.appearanceTitle" to={PATHS.appearance} />
        <LinkRow
          icon="bell"
          title="profile.notifications"
          line="profile.notificationsSub"
          to={PATHS.notificationPrefs}
        />
        <YourAccess />
        <SectionLabel>{t("profile.securityAndData")}</SectionLabel>
        <LinkRow
          icon="shield"
          title="profile.security"
          line="profile.securitySub"
          to={PATHS.security}
        />
        <LinkRow icon="phone" title="profile.devicesTitle" to={PATHS.devices} />
        <LinkRow
          icon="download"
          title="payslips.myDataTitle"
          line="profile.myDataSub"
          to={PATHS.myData}
        />
        <Help />
        <SignOut />
        <AppText variant="bodySmall" color="text2" center>
          {t("profile.version", { version: APP_VERSION })}
        </AppText>
      </HeroSurface>
    </Screen>
  );
}
