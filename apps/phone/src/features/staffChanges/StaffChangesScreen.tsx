import type { ClientRequestRow } from "@quorvex/contracts/serviceRequest";
import { router } from "expo-router";
import { Footnote } from "../../components/Footnote";
import { Header } from "../../components/Header";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { NoRows } from "../../components/NoRows";
import { RadioCard } from "../../components/RadioCard";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { useEmployer } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { useRequestList } from "../requests/requestData";
import { aboutOf, kindLook, titleOf } from "../requests/requestLook";
import { StatusBadge } from "../requests/StatusBadge";
import { changeSubtitle, sentChanges } from "./sentChanges";

const FORMS = [
  { kind: "starter", icon: "userplus", tone: "green", title: "staff.newStarter" },
  { kind: "leaver", icon: "userminus", tone: "rose", title: "staff.someoneLeaving" },
  { kind: "change", icon: "edit", tone: "violet", title: "staff.otherChange" },
] as const;

function SentRow({ request }: { request: ClientRequestRow }) {
  const t = useT();
  return (
    <ListItem
      chevron
      wrapSubtitle
      testID={`w08.req.${request.id}`}
      leadingIcon={kindLook(request.kind).icon}
      title={titleOf(request, t)}
      subtitle={aboutOf(request)}
      detail={<Footnote>{changeSubtitle(request, t)}</Footnote>}
      right={<StatusBadge status={request.status} />}
      onPress={() => router.push(`${PATHS.requests}/${request.id}`)}
    />
  );
}

export function StaffChangesScreen() {
  const t = useT();
  const employer = useEmployer();
  const linkId = employer.canStaffChanges ? employer.linkId : null;
  const open = useRequestList(linkId, "open");
  const closed = useRequestList(linkId, "closed");
  const rows = sentChanges([...(open.data?.items ?? []), ...(closed.data?.items ?? [])]);
  const both = {
    data: open.data && closed.data,
    error: open.error ?? closed.error,
    reloadError: open.reloadError ?? closed.reloadError,
    loading: open.loading || closed.loading,
    async refetch(): Promise<void> {
      await Promise.all([open.refetch(), closed.refetch()]);
    },
  };
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<Header flat title={t("staff.title")} onBack={() => goBack()} />}
        query={both}
        list={{
          items: linkId ? rows : [],
          keyOf: ({ id }) => id,
          renderItem: (row) => <SentRow request={row} />,
        }}
      >
        <LinkGate state={employer} isAllowed={employer.canStaffChanges}>
          {FORMS.map(({ kind, icon, tone, title }) => (
            <RadioCard
              key={kind}
              testID={`w08.${kind}`}
              icon={icon}
              tone={tone}
              title={t(title)}
              subtitle={t(`${title}Sub`)}
              onPress={() => router.push(`${PATHS.staff}/${kind}`)}
            />
          ))}
          <Footnote>{t("staff.staffHint")}</Footnote>
          <SectionLabel>{t("staff.submitted")}</SectionLabel>
          {rows.length === 0 && (
            <NoRows
              query={both}
              icon="userplus"
              title={t("staff.noneTitle")}
              text={t("staff.noneBody")}
            />
          )}
        </LinkGate>
      </ListSurface>
    </Screen>
  );
}
