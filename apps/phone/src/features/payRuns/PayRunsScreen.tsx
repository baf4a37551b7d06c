/*
 * Lists the active company's pay runs for the current or the previous UK tax year. The chosen year
 * is part of the query, and its answer is tagged with that year so that runs of the other one are
 * never shown under the wrong heading. The header with the year switch stays in place throughout;
 * below it come either the runs or, when there are none to show, what NoRows makes of the query.
 * Pressing a run opens its own screen.
 */
import type { PayRunRow } from "@quorvex/contracts/api/mobile/employerViews";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { router } from "expo-router";
import { useState } from "react";
import { getPayruns } from "../../api/employer";
import { Footnote } from "../../components/Footnote";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Money } from "../../components/Money";
import { NoRows } from "../../components/NoRows";
import { RightColumn } from "../../components/RightColumn";
import { Screen } from "../../components/Screen";
import { Segment } from "../../components/Segment";
import { ShellHeader } from "../../components/ShellHeader";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { payDateLine } from "../../lib/payPeriod";
import { PATHS } from "../../lib/paths";
import { runTitle } from "./runTitle";
import { StatusBadge } from "./StatusBadge";

const TILE_TONES = {
  rejected: "rose",
  draft: "muted",
  sent: "violet",
  accepted: "violet",
} as const;

/**
 * A start year of 2025 gives the key "2025" and the label "2025/26"; 2099 would give "2099/00".
 */
const yearOption = (start: number) => ({
  key: String(start),
  label: `${start}/${String(start + 1).slice(2)}`,
});

function RunRow({ run }: { run: PayRunRow }) {
  const t = useT();
  // A draft shows neither its net amount nor a chevron, yet pressing it still opens the run.
  const isDraft = run.hmrc === "draft";
  return (
    <ListItem
      wrapSubtitle
      leadingIcon="run"
      tone={TILE_TONES[run.hmrc]}
      title={runTitle(run.period.month, t)}
      subtitle={payDateLine(run.payDate, t, { isDraft: run.hmrc === "draft" })}
      right={
        <RightColumn>
          {!isDraft && <Money value={run.net} />}
          <StatusBadge hmrc={run.hmrc} />
        </RightColumn>
      }
      chevron={!isDraft}
      onPress={() => router.push(`${PATHS.payruns}/${run.batchId}`)}
    />
  );
}

export function PayRunsScreen() {
  const t = useT();
  const active = useEmployer();
  const { linkId, company } = active;
  // The UK tax year starts on 6 April, so on 1 April 2026 this is still 2025.
  const thisYear = taxYearOf(ukToday()).startYear;
  const [year, setYear] = useState(String(thisYear));
  // The year is added to the answer because the answer alone wouldn't tell which request it
  // belongs to. The check below compares it with the year now selected.
  const latest = useLinkQuery(linkId, `er:${linkId}:payruns:${year}`, async (id) => ({
    ...(await getPayruns(id, year)),
    year,
  }));
  // The query keeps the other year's runs until this year's have arrived.
  const query = latest.data?.year === year ? latest : { ...latest, data: undefined };
  // Empty in three cases: an error, a year still loading, and a year without runs. NoRows gets the
  // same query, with any other year's data removed, to tell them apart.
  const runs = query.error ? [] : (query.data?.items ?? []);
  const header = (
    <ShellHeader flat title={t("employer.payruns")} companyName={company?.name}>
      <Segment options={[thisYear, thisYear - 1].map(yearOption)} value={year} onChange={setYear} />
    </ShellHeader>
  );
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={header}
        query={query}
        list={{
          items: runs,
          // The batch id is also what the row's route is built from.
          keyOf: (run) => run.batchId,
          renderItem: (run) => <RunRow run={run} />,
          footer: runs.length > 0 && <Footnote>{t("employer.amountsAreNet")}</Footnote>,
        }}
      >
        {runs.length === 0 && (
          <LinkGate state={active}>
            <NoRows
              query={query}
              message={t("employer.loadError")}
              icon="run"
              title={t("employer.noPayrunsTitle")}
              text={t("employer.noPayrunsBody")}
            />
          </LinkGate>
        )}
      </ListSurface>
    </Screen>
  );
}
