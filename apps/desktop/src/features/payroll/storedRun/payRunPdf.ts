/** The summary page of a pay run: the server prints it as a PDF, and shows it behind a link. */
import type { PayRunDetail } from "@quorvex/contracts/payRunViews";
import { ukToday } from "@quorvex/rules/calendar/days";
import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../../shared/formats/money.ts";
import { finalChoiceLabel } from "../../fpsMessages/finalChoice.ts";
import { SUBMISSION_STATUS_META } from "../../fpsMessages/submissionStatus.ts";
import { dayPeriodText } from "../../payRunWizard/payment/periodText.ts";
import type { ReviewRun } from "../../payRunWizard/review/reviewRun.ts";
import { FIGURE_OF, runTotals, type RunTotals } from "../../payRunWizard/run/runTotals.ts";
import type { T } from "../texts.ts";
import { STYLE } from "./payRunPdfStyle.ts";
import { storedRun } from "./storedRun.ts";

type Pair = readonly [label: string, value: string];

interface Summary {
  run: ReviewRun;
  company: Pick<PayRunDetail["company"], "companyName" | "payeRef">;
  periods: readonly string[];
}

const element = (tag: string, className: string, html: string) =>
  `<${tag}${className && ` class="${className}"`}>${html}</${tag}>`;
const div = (className: string, ...html: string[]) => element("div", className, html.join(""));
const text = (className: string, content: string) => div(className, escapeHtml(content));
const heading = (content: string) => element("h2", "", escapeHtml(content));
const keyed = ([label, value]: Pair, className = "") =>
  div(className, text("prs-key", label), text("", value || NO_VALUE));

function band({ run, company, periods }: Summary, t: T): string {
  const meta: Pair[] = [
    [t("payRun.pdf.payeRef"), company.payeRef],
    [t("payRun.pdf.period"), periods.join(", ")],
    [t("payRun.pdf.payDate"), formatDate(run.paymentDate)],
    [t("payRun.pdf.employees"), String(run.payrollDetails.length)],
    [t("payRun.pdf.fps"), SUBMISSION_STATUS_META[run.fpsStatus ?? "draft"][t.language]],
  ];
  const title = div(
    "",
    text("prs-key", t("payRun.pdf.heading")),
    text("prs-company", company.companyName ?? ""),
  );
  return div(
    "prs-band",
    div("prs-top", title, text("prs-pill", "Quorvex")),
    div("prs-meta", ...meta.map((pair) => keyed(pair))),
  );
}

function employeesTable(run: ReviewRun, totals: RunTotals, t: T): string {
  const row = (tag: string, cells: readonly string[], className = "") =>
    element("tr", className, cells.map((cell) => element(tag, "", escapeHtml(cell))).join(""));
  const head = row(
    "th",
    (["employee", ...totals.columns] as const).map((column) =>
      t(`createPayrollPage.table.${column}`),
    ),
  );
  const people = run.payrollDetails.map(({ name, summary }) =>
    row("td", [
      name,
      ...totals.columns.map((column) => formatMoney(summary && FIGURE_OF[column](summary))),
    ]),
  );
  const total = row(
    "td",
    [
      t("createPayrollPage.table.total"),
      ...totals.columns.map((column) => formatMoney(totals[column])),
    ],
    "prs-total",
  );
  return (
    heading(t("payRun.pdf.employeesTitle")) +
    element(
      "table",
      "prs-people",
      element("thead", "", head) + element("tbody", "", people.join("") + total),
    )
  );
}

function box(title: string, lines: readonly Pair[]): string {
  return div(
    "prs-box",
    heading(title),
    ...lines.map(([label, value]) => div("prs-line", text("", label), text("", value))),
  );
}

function figures(run: ReviewRun, totals: RunTotals, t: T): string {
  const ofEmployer = (amount: number) => (totals.employerMissing ? NO_VALUE : formatMoney(amount));
  const employerPension = sumPounds(
    run.payrollDetails.map(({ summary }) => summary?.employerPension),
  );
  const otherCosts = totals.employerMissing
    ? 0
    : sumPounds([totals.cost, -totals.gross, -totals.employerNi, -employerPension]);
  const gross: Pair = [t("createPayrollPage.kpi.gross"), formatMoney(totals.gross)];
  const net: Pair = [t("createPayrollPage.kpi.net"), formatMoney(totals.net)];
  const hmrc: Pair = [t("createPayrollPage.kpi.hmrc"), ofEmployer(totals.hmrc)];
  const cost: Pair = [t("payRun.pdf.totalCost"), ofEmployer(totals.cost)];
  const employerNi: Pair = [t("payRun.pdf.employerNi"), ofEmployer(totals.employerNi)];
  const cards = [gross, net, hmrc, cost].map((pair) =>
    keyed(pair, pair === net || pair === cost ? "prs-card prs-strong" : "prs-card"),
  );
  const boxes = [
    box(t("payRun.pdf.employerTitle"), [
      gross,
      employerNi,
      [t("payRun.pdf.employerPension"), formatMoney(employerPension)],
      ...(otherCosts === 0 ? [] : [[t("payRun.pdf.otherCosts"), formatMoney(otherCosts)] as const]),
      cost,
    ]),
    box(t("payRun.pdf.hmrcTitle"), [
      [t("payRun.pdf.payeTax"), formatMoney(totals.tax)],
      [t("payRun.pdf.employeeNi"), formatMoney(totals.niAmount)],
      employerNi,
      ...(totals.class1A === 0
        ? []
        : [[t("payRun.pdf.class1A"), formatMoney(totals.class1A)] as const]),
      [t("payRun.pdf.studentLoans"), formatMoney(totals.loans)],
      hmrc,
    ]),
  ];
  return [
    div("prs-cards", ...cards),
    employeesTable(run, totals, t),
    div("prs-split", ...boxes),
    text("prs-small", t("payRun.pdf.hmrcNote")),
  ].join("");
}

export function payRunPdfHtml(summary: Summary, t: T): string {
  const { run } = summary;
  const totals = runTotals(run.payrollDetails.map((row) => row.summary));
  const final = `${finalChoiceLabel("title", t.language)}: ${finalChoiceLabel(run.finalChoice, t.language)}`;
  const page = div(
    "prs",
    band(summary, t),
    figures(run, totals, t),
    totals.employerMissing ? text("prs-note", t("payRun.pdf.employerMissing")) : "",
    run.finalChoice === "none" ? "" : text("prs-note", final),
    text("prs-end", t("payRun.pdf.generatedOn", { date: formatDate(ukToday()) })),
  );
  const head = `<meta charset="utf-8"><title>${escapeHtml(t("payRun.pdf.heading"))}</title>`;
  return `<!doctype html><html lang="${t.language}"><head>${head}</head><body><style>${STYLE(t)}</style>${page}</body></html>`;
}

export function payRunPdfFromDetail(data: PayRunDetail, t: T): { html: string; run: ReviewRun } {
  const run = storedRun(data);
  const periods = data.payrolls.map(({ payment }) =>
    dayPeriodText(
      run.paymentDate ?? payment.paymentDate,
      payment.payFreq,
      t.language,
      payment.periodsCovered,
    ),
  );
  return {
    run,
    html: payRunPdfHtml(
      { run, company: data.company, periods: [...new Set(periods)].filter(Boolean) },
      t,
    ),
  };
}
