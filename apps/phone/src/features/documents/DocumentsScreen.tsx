import type { P45State, P60Item, SharedDocument } from "@quorvex/contracts/api/mobile/employee";
import { ukToday } from "@quorvex/rules/calendar/days";
import { router } from "expo-router";
import { getP45, getP60s, getSharedDocuments, getSharedDocumentUrl } from "../../api/employee";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { Card } from "../../components/Card";
import { ErrorLine } from "../../components/ErrorLine";
import { Icon } from "../../components/Icon";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { ShellHeader } from "../../components/ShellHeader";
import { useEmployment } from "../../hooks/useActiveLink";
import { useOpenFile } from "../../hooks/useOpenFile";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { formatDate } from "../../lib/format";
import { PATHS } from "../../lib/paths";
import { taxYearWithSlash } from "../../lib/payPeriod";
import { useTheme } from "../../theme/ThemeProvider";
import { EmploymentPending } from "../employeeHome/EmploymentPending";
import { missingP60, sharedFileTitle } from "./documentRows";

function DownloadIcon() {
  return <Icon name="download" size={20} color={useTheme().colors.accent} />;
}

function ReadyRow(params: { kind: "p60" | "p45"; title: string; taxYear?: string }) {
  return (
    <ListItem
      leadingIcon="doc"
      tone="green"
      title={params.title}
      right={<DownloadIcon />}
      onPress={() => router.push({ pathname: `${PATHS.documents}/preview`, params })}
    />
  );
}

function P60Row({ item }: { item: P60Item }) {
  const t = useT();
  const title = t("payslips.p60Year", { year: taxYearWithSlash(item.taxYear) });
  const missing = missingP60(item, ukToday());
  if (!missing) return <ReadyRow kind="p60" title={title} taxYear={item.taxYear.slice(0, 4)} />;
  const [line, badge] = missing;
  return (
    <ListItem
      wrapSubtitle
      leadingIcon="doc"
      tone="muted"
      title={title}
      subtitle={t(line, { date: formatDate(item.dueBy) })}
      right={<Badge label={t(badge)} />}
    />
  );
}

function P45Section({ state }: { state: P45State["state"] | undefined }) {
  const t = useT();
  if (state !== "ready" && state !== "not_ready") return null;
  return (
    <>
      <SectionLabel>{t("payslips.p45SectionTitle")}</SectionLabel>
      {state === "ready" ? (
        <ReadyRow kind="p45" title={t("payslips.p45")} />
      ) : (
        <ListItem
          leadingIcon="doc"
          tone="muted"
          title={t("payslips.p45")}
          subtitle={t("payslips.beingPrepared")}
          right={<Badge tone="amber" label={t("payslips.preparing")} />}
        />
      )}
    </>
  );
}

function SharedRow({ file, linkId }: { file: SharedDocument; linkId: string }) {
  const t = useT();
  const { open, error } = useOpenFile();
  return (
    <>
      <ListItem
        leadingIcon="file"
        tone="muted"
        title={sharedFileTitle(file.name)}
        subtitle={t("payslips.sharedOn", { date: formatDate(file.sharedAt) })}
        right={<DownloadIcon />}
        onPress={() => open(() => getSharedDocumentUrl(linkId, file.id))}
      />
      <ErrorLine text={error} />
    </>
  );
}

/** Each section is drawn from its own answer. */
export function DocumentsScreen() {
  const t = useT();
  const { linkId, company } = useEmployment();
  const p60s = useLinkQuery(linkId, `emp:${linkId}:p60`, getP60s);
  const p45 = useLinkQuery(linkId, `emp:${linkId}:p45`, getP45);
  const shared = useLinkQuery(linkId, `emp:${linkId}:shared`, getSharedDocuments);
  const queries = [p60s, p45, shared];
  const hasAnswer = queries.some(({ data }) => data);
  const error = queries.find((query) => query.error)?.error;
  const reloadError = queries.find((query) => query.reloadError)?.reloadError;
  async function refetch(): Promise<void> {
    await Promise.all(queries.map((query) => query.refetch()));
  }
  const files = shared.data?.items ?? [];
  const footer = hasAnswer && (
    <AppText variant="bodySmall" color="text2" center>
      {t("payslips.documentsNote")}
    </AppText>
  );
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={
          <ShellHeader flat title={t("payslips.documentsTitle")} companyName={company?.name} />
        }
        query={{ refetch, reloadError }}
        list={{
          items: files,
          keyOf: (file) => file.id,
          renderItem: (file) => <SharedRow file={file} linkId={linkId ?? ""} />,
          footer,
        }}
      >
        {hasAnswer ? (
          <>
            <ErrorLine text={error ? errorText(error, t) : null} />
            <SectionLabel>{t("payslips.p60SectionTitle")}</SectionLabel>
            {p60s.data?.items.map((item) => (
              <P60Row key={item.taxYear} item={item} />
            ))}
            <P45Section state={p45.data?.state} />
            <SectionLabel>{t("payslips.sharedSectionTitle")}</SectionLabel>
            {files.length === 0 && !shared.loading && (
              <Card>
                <AppText color="text2">{t("payslips.noSharedFiles")}</AppText>
              </Card>
            )}
          </>
        ) : (
          <EmploymentPending error={error} onRetry={refetch} />
        )}
      </ListSurface>
    </Screen>
  );
}
