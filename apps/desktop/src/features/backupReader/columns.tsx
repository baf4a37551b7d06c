/*
 * Defines the table columns for submissions and for FPS employees. Most go through one helper that
 * looks up the header, reads a text from the row, puts a placeholder where there is none and
 * shortens what is too long. The two column functions only say which field to read and how to
 * format it.
 */
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import type { Column } from "@quorvex/ui/Table";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../shared/formats/money.ts";
import type { en } from "./en.ts";
import type { Submission } from "./reader/govTalk.ts";
import type { FpsEmployee } from "./reader/rtiBodies.ts";
import type { T } from "./texts.ts";

const MAX_CELL = 120;

/**
 * A text of 130 characters becomes its first 120 and an ellipsis; one of exactly 120 is unchanged.
 */
export function clipped(text: string): string {
  return text.length > MAX_CELL ? `${text.slice(0, MAX_CELL)}…` : text;
}

export function textColumn<Row>(
  key: keyof typeof en.backup.columns,
  t: T,
  read: (row: Row) => string | undefined,
  align?: "right",
): Column<Row> {
  const header = t(`backup.columns.${key}`);
  // An empty string counts as missing here, not only undefined. The submissions table relies on
  // it: a count of 0 employees becomes an empty string and then the placeholder.
  return { key, header, align, cell: (row) => clipped(read(row) || NO_VALUE) };
}

/**
 * A missing or empty amount passes through unformatted, so the column shows its placeholder. The
 * text "0" is truthy and is formatted as an amount.
 */
const money = (text?: string) => text && formatMoney(Number(text));

export const numberOf = ({ id }: Submission) => id.replace("submission_", "");

export function submissionColumns(t: T, onShow: (row: Submission) => void): Column<Submission>[] {
  return [
    textColumn("number", t, numberOf),
    {
      key: "type",
      header: t("backup.columns.type"),
      // HMRC_PAYE_RTI is the parser's fallback for a message with neither an FPS nor an EPS body,
      // so it gets a translated label.
      cell: ({ type, isPartial }) => (
        <span className="flex items-center gap-2 font-semibold">
          {type === "HMRC_PAYE_RTI" ? t("backup.otherMessage") : type}
          {isPartial && <Badge tone="warning">{t("backup.partial")}</Badge>}
        </span>
      ),
    },
    textColumn("payeRef", t, ({ metadata }) =>
      metadata.govTalkDetails?.keys.map(({ value }) => value).join("/"),
    ),
    textColumn("periodEnd", t, ({ metadata }) => formatDate(metadata.irHeader?.periodEnd)),
    textColumn("employees", t, ({ employees }) => String(employees.length || ""), "right"),
    {
      key: "xml",
      header: t("backup.showXml"),
      hideHeader: true,
      align: "right",
      cell: (row) => (
        <Button variant="link" size="sm" onClick={() => onShow(row)}>
          {t("backup.showXml")}
        </Button>
      ),
    },
  ];
}

export function employeeColumns(t: T): Column<FpsEmployee>[] {
  return [
    textColumn("name", t, ({ name }) => name),
    textColumn("nino", t, ({ details }) => details.nino),
    textColumn("payId", t, ({ details }) => details.employment?.payId),
    textColumn("payday", t, ({ details }) => formatDate(details.employment?.pmtDate)),
    textColumn("taxCode", t, ({ details }) => details.employment?.taxCode),
    textColumn("pay", t, ({ details }) => money(details.employment?.taxablePay), "right"),
    textColumn("payToDate", t, ({ details }) => money(details.figuresToDate?.taxablePay), "right"),
    textColumn("taxToDate", t, ({ details }) => money(details.figuresToDate?.totalTax), "right"),
  ];
}
