/**
 * The payslip as self-contained English HTML. It has inline styles only, so that the server's sanitiser
 * keeps it whole, and it is laid out with tables, so that a PDF, an image and a link's page look alike.
 */
import { escapeHtml } from "../mail/escapeHtml.ts";
import { lineName } from "./lineName.ts";
import { type PayslipFigures, payslipFigures } from "./payslipFigures.ts";
import { amountText, changeText, isAmount, signedPounds } from "./payslipFormats.ts";
import { PAYSLIP_LABELS as LABELS } from "./payslipLabels.ts";
import type { PayslipLine, PayslipSource } from "./payslipSource.ts";

const INK = "#16202e";
const MUTED = "#566274";
const ACCENT = "#1f3d7a";
const RULE = "1px solid #dde2ea";
const CAPTION = `font-size:11px;font-weight:700;letter-spacing:0.06em;text-transform:uppercase;color:${MUTED}`;

/**
 * For a figure or text that is missing. The paler dash below, with its tooltip, is for a figure
 * that doesn't apply.
 */
const MISSING = `<span style="color:#8a94a3;font-weight:400">—</span>`;
const NOT_APPLICABLE = `<span title="Does not apply" style="color:#b4bcc8;font-weight:400">—</span>`;

/**
 * Neither this nor cell escapes its content, so texts must go through textHtml or escapeHtml
 * before they get here.
 */
const div = (style: string, html: string) => `<div style="${style}">${html}</div>`;
const cell = (style: string, html: string) => `<td style="${style}">${html}</td>`;

/** A PDF repeats `head` on each of its pages. */
function table(rows: readonly string[], style = "", head = ""): string {
  const body = rows.map((cells) => `<tr>${cells}</tr>`).join("");
  // An empty head yields an empty string, so no thead is written.
  const above = head && `<thead style="break-inside:avoid"><tr>${head}</tr></thead>`;
  return `<table style="width:100%;border-collapse:collapse;font-size:inherit;${style}">${above}<tbody>${body}</tbody></table>`;
}

/**
 * Null and undefined must stay apart up to this point, as they give different dashes. NaN and
 * infinite values count as missing.
 */
function money(amount: number | null | undefined): string {
  if (amount === null) return NOT_APPLICABLE;
  return isAmount(amount) ? signedPounds(amount) : MISSING;
}

/** The longest words, in characters, that are never broken. */
const LONGEST_WORD = { heading: 30, column: 13 };

/** Longer words may break, or they would cover the text beside them. */
function textHtml(text: string, longest = LONGEST_WORD.column): string {
  // The capturing group keeps the white space among the pieces, so joining them restores the text.
  const words = text.split(/(\s+)/u).map((word) => {
    // With the limit of 13, a word of 24 characters is cut into pieces of 10, 10 and 4, while one
    // of 13 stays whole.
    const parts = word.length > longest ? (word.match(/.{1,10}/gu) ?? []) : [word];
    // Escaping comes after the cutting. The other way round, a cut could fall inside an entity
    // such as &amp; and the wbr tags would be escaped too.
    return parts.map(escapeHtml).join("<wbr>");
  });
  return words.join("");
}

/**
 * Empty text gives empty HTML, which is falsy, so the dash takes its place.
 */
function valOr(text: string, longest?: number): string {
  return textHtml(text, longest) || MISSING;
}

/**
 * Both arguments are inserted as HTML and must already be escaped.
 */
function row(labelHtml: string, valueHtml: string, valueStyle = ""): string {
  const shared = "padding:4px 0;vertical-align:top";
  return (
    cell(`${shared};color:${MUTED}`, labelHtml) +
    cell(`${shared};padding-left:10px;text-align:right;font-weight:600;${valueStyle}`, valueHtml)
  );
}

/**
 * The amount is drawn by money unless the caller passes its own HTML, as the adjustments do to
 * show a plus sign.
 */
function lineRow(line: PayslipLine, amountHtml = money(line.amount)): string {
  const { detail } = line;
  const below = detail ? div("font-size:11px", textHtml(detail)) : "";
  // The amount never wraps; the label beside it gives way instead, since textHtml lets its long
  // words break.
  return row(textHtml(lineName(line)) + below, amountHtml, "white-space:nowrap");
}

function block(title: string, rows: readonly string[]): string {
  return div("padding-bottom:12px", div(`${CAPTION};padding-bottom:4px`, title) + table(rows));
}

function linesBlock(title: string, lines: readonly PayslipLine[]): string {
  return block(
    title,
    lines.map((line) => lineRow(line)),
  );
}

function heading({ employer, name, period }: PayslipFigures): string {
  // The caption goes in as HTML but the text is escaped here, which is why the period passes
  // through valOr first and the name does not.
  const side = (caption: string, text: string, align: string) =>
    cell(
      `padding:14px 20px;text-align:${align};vertical-align:top`,
      div("font-size:13px;color:#d5def2;white-space:nowrap", caption) +
        div("font-size:21px;font-weight:700", valOr(text, LONGEST_WORD.heading)),
    );
  const sides = side(LABELS.title, employer, "left") + side(valOr(period), name, "right");
  return table([sides], `background:${ACCENT};color:#ffffff`);
}

function note(text: string): string {
  return div(`font-size:11px;color:${MUTED};padding-bottom:12px`, text);
}

function paymentsBlock({ payments, hoursPeriod }: PayslipFigures): string {
  const hours = LABELS.hoursPeriod.replace("{period}", hoursPeriod);
  // An empty hoursPeriod short-circuits to "", so no note appears.
  return linesBlock(LABELS.payments, payments) + (hoursPeriod && note(hours));
}

function adjustmentsBlock({ adjustments, dednsFromNetPay }: PayslipFigures): string {
  if (adjustments.length === 0) return "";
  // These amounts are changes to the pay, so a positive one shows its plus: "+£45.00".
  const rows = adjustments.map((line) => lineRow(line, changeText(line.amount ?? 0)));
  const total = LABELS.dednsFromNetPay.replace("{amount}", amountText(dednsFromNetPay));
  // The reported total is noted only above 0; the adjustment lines appear either way.
  return block(LABELS.adjustments, rows) + (dednsFromNetPay > 0 ? note(total) : "");
}

/** The columns, and the totals, which never break between two pages of a PDF. */
function columns(figures: PayslipFigures): string[] {
  const details = figures.details.map(({ label, text }) => row(LABELS[label], valOr(text)));
  // One entry for each of the four columns, which is what their width of 25% relies on.
  const contents = [
    block(LABELS.details, details),
    paymentsBlock(figures) + linesBlock(LABELS.paidByEmployer, figures.employerLines),
    linesBlock(LABELS.deductions, figures.deductions) + adjustmentsBlock(figures),
    linesBlock(LABELS.yearToDate, figures.yearToDate),
  ];
  // The rule is a left border, so the first column goes without it.
  const column = (html: string, index: number) =>
    cell(
      `width:25%;padding:16px 20px 4px;vertical-align:top;${index > 0 ? `border-left:${RULE}` : ""}`,
      html,
    );
  const total = (label: string, amount: string, style = "") =>
    cell(
      `padding:12px 20px;text-align:right;border-top:${RULE};background:#f4f6fa;${style}`,
      div(CAPTION, label) + div("font-size:20px;font-weight:700", amount),
    );
  const isAdjusted = figures.adjustments.length > 0;
  // Always four cells, to line up with the columns above. Without adjustments a blank cell leads
  // and the net pay stays last; with them the blank gives way to the adjustments total.
  const totals = [
    isAdjusted ? "" : cell(`width:25%;border-top:${RULE};background:#f4f6fa`, ""),
    total(LABELS.grossPay, money(figures.gross)),
    total(LABELS.totalDeductions, money(figures.totalDeductions)),
    isAdjusted ? total(LABELS.totalAdjustments, changeText(figures.totalAdjustments)) : "",
    total(LABELS.netPay, money(figures.net), `background:#e4ebfa;color:${ACCENT}`),
  ];
  // Two tables, because only the totals carry break-inside:avoid. The columns may be long and must
  // be free to run over several pages.
  return [
    table([contents.map(column).join("")], "table-layout:fixed"),
    table([totals.join("")], "table-layout:fixed;break-inside:avoid"),
  ];
}

export function generatePayslipHtmlString(source: PayslipSource): string {
  const figures = payslipFigures(source);
  // Each table from columns gets a row of its own. The heading is passed as the table's head, so
  // that it returns on every page of a PDF.
  const sheet = div(
    `border:${RULE};border-radius:8px;overflow:hidden`,
    table(
      columns(figures).map((html) => cell("padding:0", html)),
      "table-layout:fixed",
      cell("padding:0", heading(figures)),
    ),
  );
  // The font is set once here and inherited; the tables ask for font-size:inherit to take part in
  // that.
  const page = `box-sizing:border-box;padding:12px 16px;background:#ffffff;color:${INK};font-family:Helvetica,Arial,sans-serif;font-size:13px;line-height:1.35`;
  return div(page, sheet);
}
