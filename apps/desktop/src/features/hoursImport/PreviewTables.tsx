import type { ImportPage } from "@quorvex/contracts/api/timesheetImports";
import type { MatchedRow } from "@quorvex/contracts/hoursImport";
import { newSalaryIn } from "@quorvex/rules/hoursImport/totals/buildApply";
import { penceOf } from "@quorvex/rules/money/pounds";
import { Banner } from "@quorvex/ui/Banner";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Pagination } from "@quorvex/ui/Pagination";
import { type Column, Table } from "@quorvex/ui/Table";
import { Users } from "lucide-react";
import { type ReactNode, useState } from "react";
import { timesheetImportsAPI } from "../../shared/api/services/hours.ts";
import { formatPence, NO_VALUE } from "../../shared/formats/money.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { dataOf } from "../../shared/state/lists.ts";
import type { PreviewedImport } from "./stageTypes.ts";
import { asSentence, errorText, issueText } from "./importTexts.ts";
import { Issues } from "./Issues.tsx";
import {
  amountsOf,
  fileIssues,
  hasRoundedMinutes,
  hoursOf,
  issuesOfColumns,
  issuesOfRow,
  lacksPayment,
  type PreviewEmployee,
  runIssues,
  shownIssues,
} from "./preview.ts";
import { texts } from "./texts.ts";

const LIMIT = 100;

interface ListProps {
  companyId: string;
  previewed: PreviewedImport;
}

/** One page of a list of the import. It loads again whenever the mapping has run again. */
function usePage<Item>(
  key: unknown[],
  { summary, mappedAt }: PreviewedImport,
  load: (query: { page: number; limit: number }) => Promise<{ data: ImportPage<Item> }>,
  choices: object = {},
) {
  const [page, setPage] = useState(1);
  const list = useLoad(() => dataOf(load({ page, limit: LIMIT })), key, {
    view: { page, summary, mappedAt, ...choices },
  });
  const total = list.data?.total ?? 0;
  return {
    list,
    pager: (
      <Pagination
        className="border-t px-5 py-2.5"
        currentPage={page}
        totalItems={total}
        pageSize={LIMIT}
        onPageChange={setPage}
      />
    ),
  };
}

interface EmployeesProps extends ListProps {
  useFileRates: boolean;
  useHolidayRates: boolean;
  /** Ids of those who join the run for their salary alone. */
  salaries: readonly string[];
  salaryOf: (id: string, newSalary?: number) => number;
  /** Why the pay run can't add somebody, by the employee's id. */
  notAdded: ReadonlyMap<string, string>;
  withHours: ReadonlySet<string>;
  /** Lists only the employees whose errors keep them out of the run. */
  onlyBlocked: boolean;
  /** The links after an employee's problems. */
  actionsOf: (employee: PreviewEmployee) => ReactNode;
}

export function PreviewEmployees({
  companyId,
  previewed,
  useFileRates,
  useHolidayRates,
  salaries,
  salaryOf,
  notAdded,
  withHours,
  onlyBlocked,
  actionsOf,
}: EmployeesProps) {
  const t = useT(texts);
  const choices = { useFileRates, useHolidayRates };
  const { list, pager } = usePage(
    [previewed.importId],
    previewed,
    (query) =>
      timesheetImportsAPI.employees(companyId, previewed.importId, {
        ...query,
        ...choices,
        ...(onlyBlocked && { applicable: false }),
      }),
    choices,
  );
  /** The pay, and what it has. A sum that is all of the pay stands above already, so only its kind is named. */
  function payTexts(employee: PreviewEmployee): string[] {
    const { employeeId, paidPence, hasSalary } = employee;
    const amounts = amountsOf(employee);
    const partsOf = (total?: number) =>
      amounts.map(({ kind, pence }) => {
        const name = t(`timesheetImport.mapping.kinds.${kind}`);
        const amount = formatPence(pence);
        return pence === total
          ? name
          : t("timesheetImport.preview.included", { kind: name, amount });
      });
    if (paidPence === null || lacksPayment(employee, salaries)) return [NO_VALUE, ...partsOf()];
    if (!hasSalary) return [formatPence(paidPence), ...partsOf(paidPence)];
    const withSalary = (pence: number) =>
      t(`timesheetImport.preview.${pence > 0 ? "onTop" : "salary"}`, {
        amount: formatPence(pence),
      });
    const newSalary = useFileRates ? newSalaryIn(employee.issues) : undefined;
    const salaryPence = penceOf(salaryOf(employeeId, newSalary));
    if (salaryPence === 0) return [withSalary(paidPence), ...partsOf(paidPence)];
    const hoursPence = amounts.reduce((rest, { pence }) => rest - pence, paidPence);
    return [formatPence(salaryPence + paidPence), withSalary(hoursPence), ...partsOf()];
  }
  function payCell(employee: PreviewEmployee) {
    const [pay, ...parts] = payTexts(employee);
    return (
      <>
        <span className="font-semibold whitespace-nowrap">{pay}</span>
        {parts.map((part) => (
          <p key={part} className="text-2xs whitespace-nowrap text-muted">
            {part}
          </p>
        ))}
      </>
    );
  }
  const shared = issuesOfColumns(list.data?.items ?? []);
  const sharedTexts = new Set(shared.map((issue) => issueText(t, issue)));
  const notesCell = (employee: PreviewEmployee) => (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <Issues
        list={shownIssues(
          [...fileIssues(employee, withHours), ...runIssues(employee, salaries, notAdded)],
          choices,
        ).filter((issue) => !sharedTexts.has(issueText(t, issue)))}
      />
      {actionsOf(employee)}
    </div>
  );
  const columns: Column<PreviewEmployee>[] = [
    {
      key: "name",
      header: t("timesheetImport.preview.employee"),
      className: "font-medium whitespace-nowrap",
      cell: ({ name }) => name,
    },
    {
      key: "payrollId",
      header: t("timesheetImport.mapping.targets.payrollId"),
      cell: ({ payrollId }) => payrollId ?? NO_VALUE,
    },
    ...(["normal", "overtime", "holiday"] as const).map((kind): Column<PreviewEmployee> => ({
      key: kind,
      header: t(`timesheetImport.mapping.kinds.${kind}`),
      align: "right",
      cell: (employee) => hoursOf(employee, kind).toFixed(2),
    })),
    { key: "pay", header: t("timesheetImport.preview.pay"), align: "right", cell: payCell },
    {
      key: "issues",
      header: t("timesheetImport.preview.notes"),
      cell: notesCell,
    },
  ];
  // The server lists everybody who gets no row, and a salary needs none.
  const items = list.data?.items.filter(
    ({ employeeId }) => !onlyBlocked || !salaries.includes(employeeId),
  );
  return (
    <Card flush>
      {shared.length > 0 && (
        <Banner tone="warning" className="m-4">
          {[...sharedTexts].map((text) => (
            <p key={text}>{asSentence(text)}</p>
          ))}
        </Banner>
      )}
      <DataView
        data={items}
        error={errorText(t, list.error)}
        onRetry={list.reload}
        empty={
          <EmptyState
            compact
            icon={Users}
            title={t(`timesheetImport.preview.${onlyBlocked ? "noneBlocked" : "none"}`)}
          />
        }
      >
        {(rows) => (
          <Table
            label={t("timesheetImport.preview.employees")}
            rows={rows}
            rowKey={({ employeeId }) => employeeId}
            columns={columns}
          />
        )}
      </DataView>
      {hasRoundedMinutes(list.data?.items ?? []) && (
        <p className="border-t px-5 py-2.5 text-xs text-muted">
          {t("timesheetImport.preview.twoDecimals")}
        </p>
      )}
      {pager}
    </Card>
  );
}

function RowsWith({ companyId, previewed, status }: ListProps & { status: "error" | "unmatched" }) {
  const t = useT(texts);
  const { list, pager } = usePage([previewed.importId, status], previewed, (query) =>
    timesheetImportsAPI.rows(companyId, previewed.importId, { ...query, status }),
  );
  const title = t(`timesheetImport.preview.${status}Rows`);
  if (list.error) return <Banner tone="danger">{errorText(t, list.error)}</Banner>;
  if (!list.data?.total) return null;
  const issuesCell = ({ issues }: Pick<MatchedRow, "issues">) => (
    <div className="flex flex-wrap gap-1">
      <Issues list={issuesOfRow(issues)} />
    </div>
  );
  return (
    <Card flush title={title}>
      <Table
        label={title}
        rows={list.data.items}
        rowKey={({ rowNo }) => String(rowNo)}
        columns={[
          { key: "row", header: t("timesheetImport.preview.row"), cell: ({ rowNo }) => rowNo },
          {
            key: "who",
            header: t("timesheetImport.preview.employee"),
            cell: (row) =>
              [row.displayName, row.payrollId ?? row.nino].filter(Boolean).join(" · ") || NO_VALUE,
          },
          {
            key: "issues",
            header: t("timesheetImport.preview.notes"),
            cell: issuesCell,
          },
        ]}
      />
      {pager}
    </Card>
  );
}

/** The file's rows that are left out, because they have an error or match nobody. */
export function ProblemRows(props: ListProps) {
  return (["error", "unmatched"] as const).map((status) => (
    <RowsWith key={status} {...props} status={status} />
  ));
}
