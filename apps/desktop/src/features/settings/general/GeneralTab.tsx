/*
 * Puts together the general settings from separate cards, which load and save their own data. The
 * type of the signed-in user decides which cards appear: profile, password, appearance and pop-ups
 * are for everyone, while the last card is for agents or employers only. Language and theme are
 * changed through their shared hooks.
 */
import { Card } from "@quorvex/ui/Card";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Switch } from "@quorvex/ui/Switch";
import { useLanguage, useT } from "../../../shared/i18n/language.tsx";
import { LANGUAGES } from "../../../shared/i18n/languages.ts";
import { useUser } from "../../../shared/session/useSession.ts";
import { useTheme } from "../../../shared/theme/theme.tsx";
import { PayrollNumberingDefaults } from "../../companySettings/PayrollNumberingDefaults.tsx";
import { texts } from "../texts.ts";
import { AgentCodeCard } from "./AgentCodeCard.tsx";
import { ChangePasswordCard } from "./ChangePasswordCard.tsx";
import { EmployerSelfInviteCard } from "./EmployerSelfInviteCard.tsx";
import { PopUpsCard } from "./PopUpsCard.tsx";
import { ProfileCard } from "./ProfileCard.tsx";

export function GeneralTab() {
  const type = useUser()?.type;
  // Without a user there is no type to choose cards by, so nothing is rendered and none of the
  // cards starts a request.
  if (!type) return null;
  return (
    <>
      <ProfileCard />
      <ChangePasswordCard />
      <AppearanceCard />
      <PopUpsCard />
      <PayrollNumberingDefaults isOwner={type !== "team"} />
      {type === "agent" && <AgentCodeCard />}
      {type === "employer" && <EmployerSelfInviteCard />}
    </>
  );
}

/**
 * Has no save button: a choice goes straight to the language or theme hook.
 */
function AppearanceCard() {
  const t = useT(texts);
  // The hook offers a toggle rather than a setter, so the switch must show the current theme for a
  // click to lead to the other one.
  const { theme, toggleTheme } = useTheme();
  const { language, setLanguage } = useLanguage();
  return (
    <Card title={t("settings.appearance.title")}>
      <RadioGroup
        label={t("settings.appearance.language")}
        layout="row"
        options={LANGUAGES}
        value={language}
        onChange={setLanguage}
      />
      <Switch
        label={t("settings.appearance.dark")}
        checked={theme === "dark"}
        onChange={toggleTheme}
      />
    </Card>
  );
}
