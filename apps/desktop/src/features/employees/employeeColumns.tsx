import type { Company } from "@quorvex/contracts/company";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxCodeText } from "@quorvex/rules/paye/basisMark";
import { Avatar } from "@quorvex/ui/Avatar";
import type { Column } from "@quorvex/ui/Table";
import { formatDate } from "../../shared/formats/dates.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { fullName } from "../../shared/formats/names.ts";
import { healthOf } from "../employeeHealth/healthOf.ts";
import { type EmployeeRow, standingOf } from "./employeeList.ts";
import { EmployeeMenu, type RowAction } from "./EmployeeMenu.tsx";
import { HealthBadge } from "./HealthBadge.tsx";
import { frequencyText, payText } from "./payText.ts";
import { StandingBadges } from "./StandingBadges.tsx";
import type { T } from "./texts.ts";

export type OnRowAction = (employee: EmployeeRow, action: RowAction) => void;

export function employeeColumns(t: T, company: Company, onAction: OnRowAction) {
  const columns: Column<EmployeeRow>[] = [
    {
      key: "name",
      header: t("employees.columns.name"),
      sortBy: (row) => `${row.lastName} ${row.firstName}`,
      cell: (row) => (
        <div className="flex items-center gap-3">
          <Avatar name={fullName(row)} size="sm" />
          <div className="min-w-0">
            <p className="w-max max-w-64 font-medium wrap-break-word">{fullName(row)}</p>
            {row.jobTitle && <p className="max-w-64 text-xs text-muted">{row.jobTitle}</p>}
          </div>
          <HealthBadge issues={healthOf(row, company)} />
        </div>
      ),
    },
    {
      key: "payrollId",
      header: t("employees.columns.payrollId"),
      sortBy: (row) => row.payrollId ?? "",
      cell: (row) => row.payrollId || NO_VALUE,
      className: "tabular-nums",
    },
    {
      key: "taxCode",
      header: t("employees.columns.taxCode"),
      cell: (row) => taxCodeText(row, ukToday()) || NO_VALUE,
    },
    {
      key: "pay",
      header: t("employees.columns.pay"),
      align: "right",
      cell: (row) => (
        <>
          <p className="whitespace-nowrap">{payText(row, t.language)}</p>
          <p className="text-xs text-muted">{frequencyText(row.payrollType, t.language)}</p>
        </>
      ),
    },
    {
      key: "started",
      header: t("employees.columns.started"),
      sortBy: (row) => row.dateStarted ?? "",
      cell: (row) => formatDate(row.dateStarted),
      className: "tabular-nums",
    },
    {
      key: "status",
      header: t("employees.columns.status"),
      sortBy: standingOf,
      cell: (row) => <StandingBadges employee={row} />,
    },
    {
      key: "actions",
      header: t("employees.columns.actions"),
      hideHeader: true,
      pinned: true,
      align: "right",
      cell: (row) => <EmployeeMenu employee={row} onAction={(action) => onAction(row, action)} />,
    },
  ];
  return columns;
}
