/*
 * Lists the notification switches for the roles the account has, and security alerts as a fixed
 * row without a switch. The account query supplies the roles and the stored preferences;
 * useNotificationPrefs lays unsaved changes over them and returns the value and the setter behind
 * the toggles. While there is no account, the query's own state is shown in place of the sections.
 */
import { Fragment } from "react";
import { ErrorNote } from "../../components/ErrorNote";
import { Footnote } from "../../components/Footnote";
import { ListItem } from "../../components/ListItem";
import { Loaded } from "../../components/Loaded";
import { SectionLabel } from "../../components/SectionLabel";
import { SubPage } from "../../components/SubPage";
import { Toggle } from "../../components/Toggle";
import { useMe } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { goBack } from "../../lib/navigation";
import { PREFS } from "./notificationPrefs";
import { useNotificationPrefs } from "./useNotificationPrefs";

/**
 * The role indexes both account.roles and PREFS, so its values must match the keys there. An
 * account with both roles gets both sections, employee first.
 */
const SECTIONS = [
  { role: "employee", label: "profile.notifEmployee" },
  { role: "employer", label: "profile.notifEmployer" },
] as const;

export function NotificationPrefsScreen() {
  const t = useT();
  const me = useMe();
  const account = me.data?.account;
  // Called before the account is known, as hooks must run on every render. It then gets undefined,
  // and a switch counts as on unless false is stored.
  const { isOn, set, error } = useNotificationPrefs(account?.notificationPrefs);
  return (
    <SubPage title={t("profile.notificationsTitle")} onBack={goBack}>
      <ErrorNote text={error ? errorText(error, t) : ""} />
      {!account && <Loaded query={me} />}
      {SECTIONS.filter(({ role }) => account?.roles[role]).map(({ role, label }) => (
        <Fragment key={role}>
          <SectionLabel>{t(label)}</SectionLabel>
          {PREFS[role].map((row) => (
            <ListItem
              key={row.id}
              wrapTitle
              leadingIcon={row.icon}
              title={t(row.label)}
              right={
                <Toggle
                  testID={`notif.${row.id}`}
                  accessibilityLabel={t(row.label)}
                  value={isOn(row)}
                  onValueChange={(value) => set(row, value)}
                />
              }
            />
          ))}
        </Fragment>
      ))}
      <ListItem
        wrapTitle
        leadingIcon="shield"
        title={t("profile.securityAlerts")}
        right={<Footnote>{t("profile.alwaysOn")}</Footnote>}
      />
    </SubPage>
  );
}
