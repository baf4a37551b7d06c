/** Hours from files and from the employer's phone. */
import type { UploadResult } from "@quorvex/contracts/api/timesheetImports";
import type { ColumnMapping, ImportApplied } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Employees } from "@quorvex/server/records/workforce/employees";
import type { TestApi } from "@quorvex/server/test/api";
import { uploadHours } from "@quorvex/server/test/hoursFiles";
import type { SignedInOwner } from "@quorvex/server/test/people";
import { savePhoneEntry } from "@quorvex/server/workforce/hoursImport/phoneEntries";
import { phoneImportsOf } from "../../apps/desktop/src/features/payRunWizard/payment/phoneHours.ts";
import * as wizard from "../../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { payrollIdOf } from "./records.ts";
import type { Ask, Staff } from "./staff.ts";
import type { Group, EventOf } from "./story.ts";

const OVERTIME = { target: "hours", kind: "overtime", multiplier: 1.5 } as const;

/** The program asks how often overtime counts. Some clerks leave the column out instead. */
const withOvertime = (mapping: ColumnMapping, isAnswered: boolean): ColumnMapping => ({
  ...mapping,
  columns: [
    ...mapping.columns.filter(({ source }) => source !== "Overtime"),
    ...(isAnswered ? [{ source: "Overtime", ...OVERTIME }] : []),
  ],
});

/** Hours from files and from the employer's phone, as the run takes them. */
export class Hours {
  readonly #api: TestApi;
  readonly #office: SignedInOwner;
  readonly #ask: Ask;
  readonly #staff: Staff;

  constructor(api: TestApi, office: SignedInOwner, ask: Ask, staff: Staff) {
    this.#api = api;
    this.#office = office;
    this.#ask = ask;
    this.#staff = staff;
  }

  get #path(): string {
    return `/timesheet-imports/company/${this.#office.company.id}`;
  }

  async enterOnPhone({ who, payday, hours }: EventOf<"hours">, group: Group): Promise<void> {
    const { company, user } = this.#office;
    const period = { freq: group, ...periodRange(payday, group), arrears: 0 } as const;
    const employee = await Employees.findById(this.#staff.idOf(who)).orFail();
    await savePhoneEntry(
      { companyId: company._id, uploadedBy: user._id, period },
      { employeeId: employee._id, name: "Joan", centi: Math.round(hours * 100) },
    );
  }

  pending = (payday: Day) =>
    this.#ask<Parameters<typeof phoneImportsOf>[0] & object>(
      "GET",
      `${this.#path}/mobile/pending?payDate=${payday}`,
    );

  async #taken(state: wizard.RunState, importId: string, isFromPhone: boolean) {
    const path = `${this.#path}/${importId}/apply`;
    const { rows, skipped } = await this.#ask<ImportApplied>("POST", path, {});
    const fileName = isFromPhone ? "Phone" : "hours.csv";
    return rows.length > 0
      ? wizard.hoursTaken(state, rows, { importId, fileName, isFromPhone, skipped })
      : state;
  }

  /** The employer's file, mapped as the program proposes, with its overtime or without. */
  async ofFile(
    state: wizard.RunState,
    group: Group,
    lines: readonly EventOf<"hours">[],
  ): Promise<wizard.RunState> {
    if (lines.length === 0) return state;
    const hasOvertime = lines.some(({ overtime }) => overtime !== undefined);
    const rows = lines.map(({ who, hours, overtime = 0 }) =>
      [payrollIdOf(who), hours, ...(hasOvertime ? [overtime] : [])].join(","),
    );
    const file = [`Payroll ID,Hours${hasOvertime ? ",Overtime" : ""}`, ...rows, ""].join("\n");
    const { paymentDate: payDate } = state;
    const sent = await uploadHours(this.#api, this.#office, { file, payDate, freq: group });
    const { import: stored, suggestion } = (sent.body as { data: UploadResult }).data;
    const importId = idText(stored._id);
    const { start, end } = periodRange(payDate, group);
    const isMapped = hasOvertime && lines.some(({ source }) => source === "mapped file");
    const mapping = withOvertime(suggestion.mapping, isMapped);
    const input = { mapping, start, end, freq: group };
    await this.#ask("POST", `${this.#path}/${importId}/map`, input);
    return this.#taken(state, importId, false);
  }

  /** What the employer entered for the payday's own period. */
  async ofPhone(state: wizard.RunState): Promise<wizard.RunState> {
    const { items } = await this.pending(state.paymentDate);
    let next = state;
    for (const { importId } of items) next = await this.#taken(next, importId, true);
    return next;
  }
}
