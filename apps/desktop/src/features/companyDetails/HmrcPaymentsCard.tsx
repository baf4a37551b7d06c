import type { HmrcFrequency } from "@quorvex/contracts/company";
import type { HmrcLiability, LiabilityMonth } from "@quorvex/contracts/hmrcLiability";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxMonthEnd, taxMonthStart } from "@quorvex/rules/calendar/taxCalendar";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { taxYearStartOf, yearPaidNext } from "@quorvex/rules/rti/epsCalendar";
import { stateOn } from "@quorvex/rules/rti/paymentState";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { type Column, Table } from "@quorvex/ui/Table";
import { toast } from "@quorvex/ui/toast.ts";
import { ChevronDown, ChevronRight, Landmark } from "lucide-react";
import { useRef, useState } from "react";
import { Link } from "react-router";
import type { Failure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { epsAPI } from "../../shared/api/services/payroll.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../shared/formats/money.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { NoticeState } from "../../shared/notices/noticeTarget.ts";
import { ratesTaxYears } from "../../shared/taxConfig/taxConfig.ts";
import { isAllowanceUsedUp } from "./allowanceLeft.ts";
import { needsEpsInTime } from "./recoveredPay.ts";
import { type T, texts } from "./texts.ts";

const FREQUENCIES = ["monthly", "quarterly"] as const;
const CHARGES = ["tax", "eeNI", "erNI", "class1A", "studentLoan", "pgLoan", "levy"] as const;
const RELIEFS = ["statutoryRecovered", "employmentAllowance", "cis"] as const;

/** The sum of a quarter's rows, beside its last one. */
function quarterSumAt({ months }: HmrcLiability, row: LiabilityMonth): number | null {
  const ofPayment = months.filter(({ dueDate }) => dueDate === row.dueDate);
  return ofPayment.length > 1 && ofPayment.at(-1) === row
    ? sumPounds(ofPayment.map(({ amount }) => amount))
    : null;
}

function columnsOf(view: HmrcLiability, t: T): Column<LiabilityMonth>[] {
  const { taxYear, months, frequency } = view;
  const isYearOver = taxMonthEnd(taxYear, 12) < ukToday();
  const stateCell = (row: LiabilityMonth) => {
    const state = stateOn(ukToday(), { taxYear, frequency, ...row });
    return (
      <Badge tone={state === "final" ? "success" : "warning"}>{t(`hmrcPayments.${state}`)}</Badge>
    );
  };
  const monthCell = ({ month }: LiabilityMonth) => (
    <>
      <span className="mr-2 font-medium">{t("hmrcPayments.monthNumber", { month })}</span>
      <span className="hidden text-muted @5xl:inline">
        {formatDate(taxMonthStart(taxYear, month))} – {formatDate(taxMonthEnd(taxYear, month))}
      </span>
    </>
  );
  const amountCell = (row: LiabilityMonth) => {
    const quarterSum = quarterSumAt(view, row);
    const isCreditLeft = row.carried < 0 && row === months.at(-1) && isYearOver;
    const notes = [
      row.alsoReportedBefore && t("hmrcPayments.alsoReportedBefore"),
      needsEpsInTime(row, months, ukToday()) && t("hmrcPayments.recoveredNote"),
      isCreditLeft && t("hmrcPayments.creditLeft", { amount: formatMoney(-row.carried) }),
    ].flatMap((note) => note || []);
    return (
      <>
        {formatMoney(row.amount)}
        {quarterSum !== null && (
          <span className="block text-sm">
            {t("hmrcPayments.quarterSum", { amount: formatMoney(quarterSum) })}
          </span>
        )}
        {notes.map((note) => (
          <span
            key={note}
            className="block min-w-44 text-sm font-normal text-balance whitespace-normal text-muted @3xl:min-w-64"
          >
            {note}
          </span>
        ))}
      </>
    );
  };
  return [
    {
      key: "month",
      header: t("hmrcPayments.month"),
      cell: monthCell,
      footer: t("common.total"),
      className: "whitespace-nowrap",
    },
    {
      key: "state",
      header: t("hmrcPayments.state"),
      cell: stateCell,
    },
    { key: "due", header: t("hmrcPayments.dueDate"), cell: (row) => formatDate(row.dueDate) },
    {
      key: "reference",
      header: t("hmrcPayments.reference"),
      cell: (row) => <span className="select-all">{row.reference || NO_VALUE}</span>,
    },
    {
      key: "amount",
      header: t("hmrcPayments.amount"),
      align: "right",
      className: "font-semibold",
      cell: amountCell,
      footer: formatMoney(months.reduce((sum, { amount }) => sum + amount, 0)),
    },
  ];
}

function Breakdown({ month: { breakdown, credit } }: { month: LiabilityMonth }) {
  const t = useT(texts);
  const lines = [
    ...CHARGES.map((key) => ({
      label: t(`hmrcPayments.breakdown.${key}`),
      amount: breakdown[key],
    })),
    ...RELIEFS.map((key) => ({
      label: t(`hmrcPayments.breakdown.${key}`),
      amount: -breakdown[key],
    })),
    { label: t(`hmrcPayments.${credit > 0 ? "creditKept" : "creditUsed"}`), amount: credit },
  ];
  const items = lines
    .filter(({ amount }, index) => amount !== 0 || index === 0)
    .map(({ label, amount }) => ({ label, value: formatMoney(amount) }));
  return (
    // The figures end under the amounts: the margin is the column of the arrows.
    <div className="mr-13 ml-auto max-w-sm">
      <DescriptionList items={items} />
    </div>
  );
}

function MonthTable({ view }: { view: HmrcLiability }) {
  const t = useT(texts);
  const [openMonth, setOpenMonth] = useState<number>();
  const toggle = ({ month }: LiabilityMonth) =>
    setOpenMonth(month === openMonth ? undefined : month);
  const toggleCell = (row: LiabilityMonth) => (
    <IconButton
      icon={row.month === openMonth ? ChevronDown : ChevronRight}
      size="sm"
      variant="ghost"
      label={t("hmrcPayments.breakdownOf", { month: row.month })}
      aria-expanded={row.month === openMonth}
      onClick={() => toggle(row)}
    />
  );
  const breakdownOf = (row: LiabilityMonth) => row.month === openMonth && <Breakdown month={row} />;
  return (
    <Table
      label={t("hmrcPayments.title")}
      rows={view.months}
      rowKey={(row) => String(row.month)}
      columns={[
        ...columnsOf(view, t),
        {
          key: "breakdown",
          header: t("hmrcPayments.breakdownTitle"),
          hideHeader: true,
          align: "right",
          className: "w-px",
          cell: toggleCell,
        },
      ]}
      onRowClick={toggle}
      detail={breakdownOf}
    />
  );
}

/** Without a chosen year, the one whose payment is due next. */
async function readPayments(companyId: string, chosenYear?: number): Promise<HmrcLiability> {
  const read = async (taxYear: number) =>
    (await companiesAPI.getHmrcPayments(companyId, { taxYear })).data;
  const today = ukToday();
  const view = await read(chosenYear ?? yearPaidNext(today));
  const isFromYearBefore = chosenYear === undefined && view.taxYear !== taxYearStartOf(today);
  // Whoever began in April owes nothing for the year before.
  return isFromYearBefore && view.months.length === 0 ? read(taxYearStartOf(today)) : view;
}

export function HmrcPaymentsCard({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const [taxYear, setTaxYear] = useState<number>();
  /** The choice that is being saved. */
  const chosen = useRef<HmrcFrequency>(undefined);
  /** True if the saved choice holds from the next quarter. */
  const [isWaiting, setIsWaiting] = useState(false);
  const view = useLoad(
    async () => {
      const data = await readPayments(companyId, taxYear);
      return { ...data, frequency: chosen.current ?? data.frequency };
    },
    [companyId],
    { view: taxYear },
  );
  const refusalText = (failure: Failure) =>
    [404, 501].includes(failure.statusCode)
      ? t("hmrcPayments.notReady")
      : serverErrorText(failure, t);
  const saveFrequency = useAction(
    async () => {
      // Another choice may come while one is being saved.
      for (let saved: HmrcFrequency | undefined; saved !== chosen.current;) {
        saved = chosen.current;
        if (!saved) return;
        const { data } = await epsAPI.saveSettings(companyId, { payePaymentFrequency: saved });
        const { frequencyChanges = [] } = data.rtiSettings;
        setIsWaiting(frequencyChanges.some((from) => from > ukToday()));
      }
      chosen.current = undefined;
      toast.success(t("common.saved"));
      view.reload();
    },
    {
      onError: (failure) => {
        chosen.current = undefined;
        toast.error(refusalText(failure));
        view.reload();
      },
    },
  );
  function changeFrequency(frequency: HmrcFrequency) {
    chosen.current = frequency;
    view.setData((data) => ({ ...data, frequency }));
    saveFrequency.run();
  }
  const isQuarterly = view.data?.frequency === "quarterly";
  const newest = view.data?.months.at(-1);
  const isPaidMonthly = newest?.frequency === "monthly" && newest.dueDate >= ukToday();
  const frequencyNotes = [
    isQuarterly && t("hmrcPayments.quarterlyOnly"),
    isQuarterly && (isWaiting || isPaidMonthly) && t("hmrcPayments.frequencyFrom"),
  ].filter(Boolean);
  const controls = view.data && (
    <>
      <span aria-hidden className="text-sm text-muted">
        {t("hmrcPayments.frequency")}
      </span>
      <SegmentedControl
        size="sm"
        label={t("hmrcPayments.frequency")}
        options={FREQUENCIES.map((value) => ({ value, label: t(`hmrcPayments.${value}`) }))}
        value={view.data.frequency}
        onChange={changeFrequency}
      />
      <CustomSelect
        size="sm"
        hideLabel
        label={t("hmrcPayments.taxYear")}
        className="w-28"
        options={[...new Set([...ratesTaxYears(), view.data.taxYear])].map((year) => ({
          value: String(year),
          label: formatTaxYear(year),
        }))}
        value={String(taxYear ?? view.data.taxYear)}
        onChange={(year) => setTaxYear(Number(year))}
      />
      {frequencyNotes.length > 0 && (
        <p className="w-0 min-w-full text-sm text-muted">{frequencyNotes.join(" ")}</p>
      )}
    </>
  );
  return (
    <Card
      flush
      title={t("hmrcPayments.title")}
      description={
        <>
          {t("hmrcPayments.description")}
          {view.data?.mayClaimAllowance && (
            <span className="block">
              {t("hmrcPayments.mayClaimAllowance")}{" "}
              <Link
                className="link"
                to={`/eps/${companyId}`}
                state={{ taxYear: formatTaxYear(view.data.taxYear) } satisfies NoticeState}
              >
                {t("hmrcPayments.claimAllowance")}
              </Link>
            </span>
          )}
        </>
      }
      actions={controls}
    >
      <DataView
        data={view.data}
        error={serverErrorText(view.error, t)}
        onRetry={view.reload}
        isEmpty={({ months }) => months.length === 0}
        empty={
          <EmptyState
            icon={Landmark}
            title={t("hmrcPayments.noneTitle")}
            description={t("hmrcPayments.noneText")}
          />
        }
      >
        {(shown) => (
          <>
            {shown.recoveryRatesOf && (
              <Banner tone="warning" className="mx-5 my-4">
                {t("hmrcPayments.ratesUnknown", {
                  year: formatTaxYear(shown.taxYear),
                  ratesOf: formatTaxYear(shown.recoveryRatesOf),
                })}
              </Banner>
            )}
            {shown.isCisSetOffOpen && (
              <Banner tone="warning" className="mx-5 my-4">
                {t("hmrcPayments.cisSetOffOpen")}
              </Banner>
            )}
            {isAllowanceUsedUp(shown, ukToday()) && (
              <Banner className="mx-5 my-4">
                {t("hmrcPayments.allowanceEnds", {
                  amount: formatMoney(shown.allowanceUsedBefore),
                })}
              </Banner>
            )}
            {shown.creditBefore && (
              <Banner className="mx-5 my-4">
                {t("hmrcPayments.creditBefore", { amount: formatMoney(shown.creditBefore) })}
              </Banner>
            )}
            <MonthTable key={shown.taxYear} view={shown} />
          </>
        )}
      </DataView>
    </Card>
  );
}
