import { Avatar } from "@quorvex/ui/Avatar";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { TableFrame, Td, Th } from "@quorvex/ui/TableParts";
import { Check, Eye, TriangleAlert } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { pageOf, Pager } from "../parts/Pager.tsx";
import { texts } from "../texts.ts";
import type { ReviewedRow } from "./reviewRun.ts";
import { RowBreakdown } from "../parts/RowBreakdown.tsx";
import { FIGURE_OF, type ReviewColumn, type RunTotals } from "../run/runTotals.ts";
import { TotalLabel } from "../parts/TotalLabel.tsx";

export interface RowExtras {
  /** The payslip's publication mark. */
  badgeOf?: (row: ReviewedRow) => { kind: string; label: string } | null | undefined;
  /** Buttons under an open row's breakdown. */
  actionsOf?: (row: ReviewedRow) => ReactNode;
}

interface RowProps extends RowExtras {
  row: ReviewedRow;
  columns: readonly ReviewColumn[];
  /** Marks whoever has a warning. */
  marksWarnings: boolean;
}

function ReviewRow({ row, columns, marksWarnings, badgeOf, actionsOf }: RowProps) {
  const t = useT(texts);
  const [open, setOpen] = useState(false);
  const { summary } = row;
  const warnings = row.warnings?.map(({ text }) => text) ?? [];
  const badge = badgeOf?.(row);
  const Mark = badge?.kind === "seen" ? Eye : Check;
  const actions = open && actionsOf?.(row);
  return (
    <>
      <tr
        onClick={() => setOpen(!open)}
        className={cn("cursor-pointer hover:bg-hover", open && "bg-accent-soft")}
      >
        <Td rowHeader>
          <span className="flex items-center gap-2">
            <button
              type="button"
              aria-expanded={open}
              className="flex items-center gap-2.5 rounded-sm text-left font-medium whitespace-nowrap"
            >
              <Avatar name={row.name} size="sm" square />
              {row.name}
            </button>
            {marksWarnings && warnings.length > 0 && (
              // The sentences stand above the table, and in the open row.
              <span title={t("warnings.marked")} className="text-warning">
                <TriangleAlert />
                <span className="sr-only">{t("warnings.marked")}</span>
              </span>
            )}
            {badge && (
              <span title={badge.label} className="text-success">
                <Mark />
                <span className="sr-only">{badge.label}</span>
              </span>
            )}
          </span>
          {row.refusal && <p className="mt-1 max-w-md text-xs text-danger">{row.refusal}</p>}
          {row.notes && <p className="mt-1 max-w-md text-xs font-normal text-muted">{row.notes}</p>}
        </Td>
        {columns.map((column) => (
          <Td key={column} align="right" className={cn(column === "net" && "font-semibold")}>
            {formatMoney(summary && FIGURE_OF[column](summary))}
          </Td>
        ))}
      </tr>
      {open && (
        <tr>
          <Td colSpan={columns.length + 1} className="bg-sunken py-4">
            {warnings.length > 0 && (
              <div className="mb-4 flex flex-col gap-1.5 text-warning">
                {warnings.map((text) => (
                  <p key={text}>{text}</p>
                ))}
              </div>
            )}
            {summary && (
              <RowBreakdown summary={summary} sickDaysOff={row.sickDaysOff} taxNote={row.taxNote} />
            )}
            {actions && (
              <div className={cn("flex flex-wrap justify-end gap-2", summary && "mt-3")}>
                {actions}
              </div>
            )}
          </Td>
        </tr>
      )}
    </>
  );
}

interface Props extends RowExtras {
  rows: readonly ReviewedRow[];
  totals: RunTotals;
}

export function ReviewTable({ rows, totals, ...rowExtras }: Props) {
  const t = useT(texts);
  const [wantedPage, setPage] = useState(1);
  const { page, items } = pageOf(rows, wantedPage);
  // A mark at everybody would tell nothing.
  const marksWarnings = rows.some(({ warnings = [] }) => warnings.length === 0);
  return (
    <Card flush>
      <TableFrame label={t("createPayrollPage.table.payments")} maxHeight="75vh">
        <thead>
          <tr>
            <Th>{t("createPayrollPage.table.employee")}</Th>
            {totals.columns.map((column) => (
              <Th key={column} align="right">
                {t(`createPayrollPage.table.${column}`)}
              </Th>
            ))}
          </tr>
        </thead>
        <tbody>
          {items.map((row) => (
            <ReviewRow
              key={row.id}
              row={row}
              columns={totals.columns}
              marksWarnings={marksWarnings}
              {...rowExtras}
            />
          ))}
        </tbody>
        <tfoot>
          <tr>
            <Td>
              <TotalLabel refused={totals.refused} />
            </Td>
            {totals.columns.map((column) => (
              <Td key={column} align="right">
                {formatMoney(totals[column])}
              </Td>
            ))}
          </tr>
        </tfoot>
      </TableFrame>
      <Pager total={rows.length} page={page} onPage={setPage} />
    </Card>
  );
}
