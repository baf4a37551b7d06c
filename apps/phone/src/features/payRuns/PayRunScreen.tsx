/*
 * Shows one pay run of the active company: its net pay, totals and employees, with actions at the
 * foot. The run is loaded by link and batch and feeds both the Summary at the top and the
 * searchable list of people. Two conditions shape the screen: a draft shows no amounts, and a run
 * without rows shows a note about hidden pay in place of the search box and offers no download.
 */
import type { PayRunDetail, PayRunPerson } from "@quorvex/contracts/api/mobile/employerViews";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { router } from "expo-router";
import { useState } from "react";
import { getPayrun } from "../../api/employer";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { HeroSurface } from "../../components/HeroSurface";
import { KeyValueRow } from "../../components/KeyValueRow";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { Loaded } from "../../components/Loaded";
import { Money } from "../../components/Money";
import { Note } from "../../components/Note";
import { Screen } from "../../components/Screen";
import { SearchBox } from "../../components/SearchBox";
import { SectionLabel } from "../../components/SectionLabel";
import { Column, Row } from "../../components/Stack";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { money } from "../../lib/format";
import { initials } from "../../lib/initials";
import { goBack, useParam } from "../../lib/navigation";
import { payDateLine } from "../../lib/payPeriod";
import { PATHS } from "../../lib/paths";
import { matchesSearch } from "../../lib/search";
import { PayHiddenNote } from "../staff/PayHiddenNote";
import { runTitle } from "./runTitle";
import { StatusBadge } from "./StatusBadge";

/**
 * The rows appear in this order. Each name is both a key of the figures and the end of a
 * translation key, so a new one needs both.
 */
const TOTALS = [
  "gross",
  "tax",
  "employeeNI",
  "employerNI",
  "employeePension",
  "employerPension",
  "studentLoans",
  "adjustments",
  "net",
  "employerCost",
] as const;

/** What changes the net pay only, such as expenses and court orders: with it, the lines add up. */
function adjustmentsOf({ totals }: PayRunDetail): number {
  // Net pay is gross less the four deductions plus the adjustments, solved here for the last. With
  // gross 2000, tax 200, employee NI 100, pension 80, no student loan and net 1650, the result is
  // 30, an addition to pay; a negative result is a further deduction. The employer's own NI and
  // pension are left out because they don't reduce net pay.
  const { gross, tax, employeeNI, employeePension, studentLoans, net } = totals;
  return sumPounds([net, -gross, tax, employeeNI, employeePension, studentLoans]);
}

/**
 * For a draft the words "not final" take the place of the amount, and the status badge is dropped.
 */
function Hero({ run: { totals, hmrc, payDate } }: { run: PayRunDetail }) {
  const t = useT();
  const isDraft = hmrc === "draft";
  return (
    <Card lift>
      <Column gap={8}>
        <AppText variant="sub" color="text2">
          {totals.employees === 1
            ? t("employer.netPayOfOne")
            : t("employer.netPayOf", { n: totals.employees })}
        </AppText>
        {isDraft ? (
          <AppText variant="title">{t("employer.notFinal")}</AppText>
        ) : (
          <Money big value={totals.net} />
        )}
        <Row gap={8}>
          {payDate && <Footnote>{payDateLine(payDate, t, { isDraft: hmrc === "draft" })}</Footnote>}
          {!isDraft && <StatusBadge hmrc={hmrc} />}
        </Row>
      </Column>
    </Card>
  );
}

function Summary({ run }: { run: PayRunDetail }) {
  const t = useT();
  const figures = { ...run.totals, adjustments: adjustmentsOf(run) };
  // The adjustments row appears only when there is something to explain; the other rows stay even
  // at zero. An exact comparison with 0 depends on sumPounds, since plain floating-point addition
  // of pence can leave a tiny remainder.
  const shown = TOTALS.filter((name) => name !== "adjustments" || figures.adjustments !== 0);
  return (
    <>
      <Hero run={run} />
      {run.hmrc === "rejected" && (
        <Note
          tone="rose"
          icon="alert"
          title={t("employer.rejectedTitle")}
          text={t("employer.rejectedBody")}
        />
      )}
      {run.hmrc !== "draft" && (
        <>
          <SectionLabel>{t("employer.totals")}</SectionLabel>
          <Card>
            {shown.map((name) => (
              <KeyValueRow
                key={name}
                strong={name === "employerCost"}
                label={t(`employer.${name}`)}
                value={money(figures[name])}
              />
            ))}
          </Card>
        </>
      )}
      <SectionLabel>{t("employer.tabEmployees")}</SectionLabel>
    </>
  );
}

/**
 * The person's net pay is withheld while the run is a draft, but the row still leads to the
 * employee.
 */
function PersonRow({ person, isDraft }: { person: PayRunPerson; isDraft: boolean }) {
  return (
    <ListItem
      chevron
      wrapTitle
      leadingText={initials(person.name)}
      title={person.name}
      right={!isDraft && <Money value={person.net} />}
      onPress={() => router.push(`${PATHS.employees}/${person.employeeId}`)}
    />
  );
}

/**
 * Reporting a problem depends on the user's permission for requests, and the download on the run
 * having come with rows. The two are independent, so either, both or neither may show.
 */
function Actions({ run: { batchId, rows } }: { run: PayRunDetail }) {
  const t = useT();
  const { canRequests } = useEmployer();
  return (
    <>
      {canRequests && (
        <Button
          variant="soft"
          icon="alert"
          label={t("employer.reportProblem")}
          onPress={() => router.push(`${PATHS.requests}/new?kind=correction&batchId=${batchId}`)}
        />
      )}
      {rows && (
        <Button
          variant="soft"
          icon="download"
          label={t("employer.downloadSummary")}
          onPress={() => router.push(`${PATHS.payruns}/${batchId}/summary`)}
        />
      )}
    </>
  );
}

export function PayRunScreen() {
  const t = useT();
  const active = useEmployer();
  const { linkId } = active;
  const batchId = useParam("batchId");
  const [search, setSearch] = useState("");
  // Link and batch are both in the key, so a run cached for one company can't be shown for
  // another.
  const query = useLinkQuery(linkId, `er:${linkId}:payrun:${batchId}`, (id) =>
    getPayrun(id, batchId),
  );
  // After an error, data from an earlier read is dropped here. The title, list, search box and
  // actions all read this value, so they can't show an old run next to the error.
  const run = query.error ? undefined : query.data;
  return (
    <Screen background="bg" statusBar="light" keyboard>
      <HeroSurface
        title={runTitle(run?.period.month, t)}
        onBack={goBack}
        query={query}
        list={{
          items: run?.rows?.filter(({ name }) => matchesSearch(name, search)) ?? [],
          // The employee's id identifies the row, as two people in a run can have the same name.
          keyOf: (person) => person.employeeId,
          renderItem: (person) => <PersonRow person={person} isDraft={run?.hmrc === "draft"} />,
          footer: run && <Actions run={run} />,
        }}
      >
        <LinkGate state={active}>
          <Loaded query={query}>{(loaded) => <Summary run={loaded} />}</Loaded>
        </LinkGate>
        {run?.rows && (
          <SearchBox
            value={search}
            onChangeText={setSearch}
            placeholder={t("employer.searchRun")}
          />
        )}
        {run && !run.rows && <PayHiddenNote />}
      </HeroSurface>
    </Screen>
  );
}
