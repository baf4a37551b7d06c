/*
 * Lists a viewer's permissions as read-only rows: a tick for the granted ones, a lock for the
 * others, then the things that viewers never get. The rows come from PERMISSION_KEYS and NEVER,
 * not from the link, so permissions that weren't granted show as well. Nothing is drawn for a user
 * who is a viewer nowhere.
 */
import { PERMISSION_KEYS } from "@quorvex/contracts/phoneAccess";
import { Footnote } from "../../components/Footnote";
import { ListItem } from "../../components/ListItem";
import { SectionLabel } from "../../components/SectionLabel";
import { useEmployer } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { NEVER, permissionTexts } from "../team/permissions";

/** What an Owner has granted to a Viewer: in the active company, else in the first where they are one. */
export function YourAccess() {
  const t = useT();
  const { me, link: active } = useEmployer();
  // Putting the active link first gives it priority, as find stops at the first match. It may be
  // undefined, hence the optional role.
  const link = [active, ...(me?.links ?? [])].find((one) => one?.role === "viewer");
  if (!link) return null;
  return (
    <>
      <SectionLabel>{t("profile.yourAccess", { company: link.company.name })}</SectionLabel>
      {PERMISSION_KEYS.map((key) => {
        // A link without a permissions list counts as granting nothing, since undefined is falsy.
        const isGranted = link.permissions?.includes(key);
        return (
          <ListItem
            key={key}
            testID={`m13.access.${key}`}
            leadingIcon={isGranted ? "check" : "lock"}
            tone={isGranted ? "green" : "muted"}
            title={t(permissionTexts(key).label)}
            subtitle={t(isGranted ? "profile.yes" : "profile.no")}
          />
        );
      })}
      {NEVER.map((label) => (
        <ListItem
          key={label}
          leadingIcon="lock"
          tone="muted"
          title={t(label)}
          subtitle={t("profile.neverForViewers")}
        />
      ))}
      <Footnote>{t("profile.accessNote")}</Footnote>
    </>
  );
}
