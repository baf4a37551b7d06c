/*
 * Shows the settings as tabs and keeps the chosen one in local state, starting with the general
 * tab. The list of tabs depends on the type of user, and the same values select both the label and
 * the content.
 */
import { Page, PageHeader } from "@quorvex/ui/Page";
import { KeptTab, Tabs } from "@quorvex/ui/Tabs";
import { Info, Mail, Server, UserCog } from "lucide-react";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { About } from "../support/About.tsx";
import { GeneralTab } from "./general/GeneralTab.tsx";
import { SmtpTab } from "./SmtpTab.tsx";
import { EmailTab } from "./templates/EmailTab.tsx";
import { texts } from "./texts.ts";

/**
 * The values also end the text keys, as in settings.tabs.smtp, so a new tab needs a text as well
 * as a branch in the JSX below.
 */
const TABS = [
  { value: "general", icon: UserCog, ownerOnly: false },
  { value: "email", icon: Mail, ownerOnly: false },
  { value: "smtp", icon: Server, ownerOnly: true },
  { value: "about", icon: Info, ownerOnly: false },
] as const;

export default function SettingsPage() {
  const t = useT(texts);
  // Any type but "team" counts as an owner here, "agent" and "employer" among them.
  const isOwner = useUser()?.type !== "team";
  const [tab, setTab] = useState<(typeof TABS)[number]["value"]>("general");
  // A tab that is withheld leaves false in its place instead of shortening the list.
  const tabs = TABS.map(
    ({ value, icon, ownerOnly }) =>
      (isOwner || !ownerOnly) && { value, icon, label: t(`settings.tabs.${value}`) },
  );
  // The email and about contents are mounted only while chosen, so their state starts afresh on
  // each visit. The other two go through KeptTab, which is told by isShown which one is current.
  return (
    <Page width="narrow">
      <PageHeader title={t("settings.title")} />
      <Tabs label={t("settings.title")} tabs={tabs} value={tab} onChange={setTab}>
        <KeptTab isShown={tab === "general"}>
          <GeneralTab />
        </KeptTab>
        {tab === "email" && <EmailTab />}
        <KeptTab isShown={tab === "smtp"}>
          <SmtpTab />
        </KeptTab>
        {tab === "about" && <About />}
      </Tabs>
    </Page>
  );
}
