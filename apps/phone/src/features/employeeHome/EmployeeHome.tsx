import type { EmployeeHome as Home, TransferNotice } from "@quorvex/contracts/api/mobile/employee";
import type { AccountLink } from "@quorvex/contracts/api/mobile/me";
import { ukToday } from "@quorvex/rules/calendar/days";
import { router } from "expo-router";
import { useState } from "react";
import { getHome, markNoticeSeen } from "../../api/employee";
import { Badge } from "../../components/Badge";
import { ListItem } from "../../components/ListItem";
import { Note } from "../../components/Note";
import { SectionLabel } from "../../components/SectionLabel";
import { TextLink } from "../../components/TextLink";
import { useEmployment } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { hasLeft, hasRequestsClosed, isFormer } from "../../lib/activeLink";
import { formatDate } from "../../lib/format";
import { PATHS } from "../../lib/paths";
import { invalidate } from "../../lib/queryCache";
import { useNewJob } from "../newJob/useNewJob";
import { HomeFrame } from "../shell/HomeFrame";
import { EmploymentPending } from "./EmploymentPending";
import { LatestPayslip } from "./LatestPayslip";

const homeKey = (linkId: string | null): string => `emp:${linkId}:home`;
const openDocuments = (): void => router.replace(PATHS.documents);

function NewTeamNote({ notice, linkId }: { notice: TransferNotice; linkId: string }) {
  const t = useT();
  const [isDismissed, setIsDismissed] = useState(false);
  const { run } = useWrite();
  if (isDismissed) return null;
  function dismiss(): void {
    setIsDismissed(true);
    // After a failure the notice comes back on the next visit.
    run({
      send: () => markNoticeSeen(linkId, notice.id),
      onDone: () => invalidate(homeKey(linkId)),
    });
  }
  const name = notice.toAgentName;
  return (
    <Note
      tone="blue"
      icon="users"
      title={t("payslips.newTeamTitle")}
      text={name ? t("payslips.newTeamBody", { name }) : t("payslips.newTeamUnnamed")}
    >
      <TextLink align="flex-start" label={t("common.ok")} onPress={dismiss} />
    </Note>
  );
}

function ForYou({ home: { p60Ready, openRequests, unreadChat } }: { home: Home }) {
  const t = useT();
  const { candidate } = useNewJob();
  if (!p60Ready && !candidate && openRequests + unreadChat === 0) return null;
  return (
    <>
      <SectionLabel>{t("payslips.forYou")}</SectionLabel>
      {p60Ready && (
        <ListItem
          chevron
          leadingIcon="doc"
          tone="green"
          title={t("payslips.p60Ready")}
          onPress={openDocuments}
        />
      )}
      {openRequests > 0 && (
        <ListItem
          chevron
          leadingIcon="tray"
          tone="amber"
          title={t(openRequests === 1 ? "payslips.openRequestOne" : "payslips.openRequestMany", {
            n: openRequests,
          })}
          right={<Badge tone="amber" label={t("payslips.yourTurn")} />}
          onPress={() => router.push(`${PATHS.requests}?pushed=1`)}
        />
      )}
      {unreadChat > 0 && (
        <ListItem
          chevron
          leadingIcon="chat"
          title={t(unreadChat === 1 ? "payslips.unreadOne" : "payslips.unreadMany", {
            n: unreadChat,
          })}
          onPress={() => router.push(`${PATHS.chat}?pushed=1`)}
        />
      )}
      {candidate && (
        <ListItem
          chevron
          leadingIcon="building"
          tone="blue"
          title={t("payslips.newJobTitle")}
          subtitle={candidate.companyName}
          onPress={() => router.push(PATHS.newJob)}
        />
      )}
    </>
  );
}

function FormerEmployment({ link }: { link: AccountLink | null }) {
  const t = useT();
  const date = formatDate(link?.employee?.end);
  const left = date && t("payslips.leftOn", { date });
  const isReadOnly = isFormer(link) || hasRequestsClosed(link, ukToday());
  const stays = t("payslips.formerDocuments");
  return (
    <>
      {isReadOnly ? (
        <Note
          tone="muted"
          icon="lock"
          title={t("payslips.readOnly")}
          text={left ? `${left}. ${stays}` : stays}
        />
      ) : (
        <Note tone="muted" icon="info" title={left} text={t("requests.formerBody")} />
      )}
      <SectionLabel>{t("payslips.documentsTitle")}</SectionLabel>
      <ListItem
        chevron
        leadingIcon="doc"
        title={t("payslips.p45")}
        subtitle={t("payslips.p45Sub")}
        onPress={openDocuments}
      />
      <ListItem
        chevron
        leadingIcon="doc"
        title={t("payslips.p60sTitle")}
        subtitle={t("payslips.p60sSub")}
        onPress={openDocuments}
      />
    </>
  );
}

export function EmployeeHome() {
  const t = useT();
  const active = useEmployment();
  const { link, linkId, former } = active;
  const name = link?.employee?.firstName;
  const query = useLinkQuery(linkId, homeKey(linkId), getHome);
  const home = query.error ? undefined : query.data;
  const notice = home?.transferNotice;
  return (
    <HomeFrame
      home="employee"
      active={active}
      greeting={name ? t("payslips.hello", { name }) : t("common.home")}
      query={query}
    >
      {home && linkId ? (
        <>
          <LatestPayslip payslip={home.latestPayslip} />
          {notice && <NewTeamNote key={notice.id} notice={notice} linkId={linkId} />}
          {(former || hasLeft(link, ukToday())) && <FormerEmployment link={link} />}
          <ForYou home={home} />
        </>
      ) : (
        <EmploymentPending error={query.error} onRetry={query.refetch} />
      )}
    </HomeFrame>
  );
}
