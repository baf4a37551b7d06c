import type { IconName } from "../../components/icons/icons";
import { CompanySwitcher } from "../companies/CompanySwitcher";
import { router } from "expo-router";
import { useState } from "react";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Screen } from "../../components/Screen";
import { ShellHeader } from "../../components/ShellHeader";
import { WaitingState } from "../../components/WaitingState";
import { useEmployer } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { isWaiting } from "../../lib/activeLink";
import { initials } from "../../lib/initials";
import { PATHS } from "../../lib/paths";

interface LinkRowProps {
  icon: IconName;
  title: string;
  subtitle?: string;
  to: string;
}

function LinkRow({ icon, to, ...texts }: LinkRowProps) {
  const tone = icon === "userplus" ? "green" : "violet";
  return (
    <ListItem chevron leadingIcon={icon} tone={tone} {...texts} onPress={() => router.push(to)} />
  );
}

function Areas() {
  const t = useT();
  const { canStaffChanges, canChat } = useEmployer();
  return (
    <>
      {canStaffChanges && (
        <LinkRow
          icon="userplus"
          title={t("employer.staffChanges")}
          subtitle={t("employer.startersLeavers")}
          to={PATHS.staff}
        />
      )}
      <LinkRow
        icon="inbox"
        title={t("employer.requests")}
        subtitle={t("employer.moreRequestsSub")}
        to={`${PATHS.requests}?pushed=1`}
      />
      {canChat && (
        <LinkRow
          icon="chat"
          title={t("employer.chat")}
          subtitle={t("employer.moreChatSub")}
          to={`${PATHS.chat}?pushed=1`}
        />
      )}
      <LinkRow
        icon="folder"
        title={t("employer.files")}
        subtitle={t("employer.moreFilesSub")}
        to={PATHS.companyFiles}
      />
      <LinkRow
        icon="users"
        title={t("employer.companyTeam")}
        subtitle={t("employer.moreTeamSub")}
        to={PATHS.team}
      />
      <LinkRow icon="building" title={t("employer.payrollAgent")} to={PATHS.transfers} />
    </>
  );
}

/** The employer's areas that have no tab of their own. */
export function MoreScreen() {
  const t = useT();
  const { me, linkId, company, companies } = useEmployer();
  const [isSwitching, setIsSwitching] = useState(false);
  const count = companies.length;
  const header = (
    <ShellHeader
      flat
      title={t("employer.more")}
      companyName={company?.name}
      companyInitials={initials(company?.name)}
    />
  );
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface header={header}>
        {!linkId && me?.links.some(isWaiting) ? <WaitingState /> : <Areas />}
        <ListItem
          chevron
          leadingIcon="swap"
          title={t("employer.yourCompanies")}
          subtitle={
            count === 1 ? t("employer.moreCompanySub") : t("employer.moreCompaniesSub", { count })
          }
          onPress={() => setIsSwitching(true)}
        />
        <LinkRow icon="user" title={t("profile.profileTitle")} to={PATHS.profile} />
      </ListSurface>
      <CompanySwitcher
        visible={isSwitching}
        onClose={() => setIsSwitching(false)}
        companies={companies}
        activeLinkId={linkId}
      />
    </Screen>
  );
}
