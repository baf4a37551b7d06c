/** Creates pay runs as the desktop does: loads the rows, calculates each payment, and posts the figures. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry, SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import { calculatePayment } from "@quorvex/rules/pay/calculatePayment";
import { idText } from "@quorvex/rules/rti/fieldText";
import { currentRates } from "../src/core/taxYears/taxYearRates.ts";
import type { Answer, TestApi } from "./api.ts";
import type { SignedInOwner } from "./people.ts";

export interface WizardEntry extends Partial<PayRunEntry> {
  /** Pounds for the period, unless `salaryDetails` are given. */
  salary?: number;
}

export interface Wizard {
  /** By employee id. */
  rows(): Promise<Map<string, PayrollCreateRow>>;
  /** What the desktop sends for these people; a payment that a rule refuses is sent without figures. */
  entries(payDay: Day, people: Readonly<Record<string, WizardEntry>>): Promise<SentPayRunEntry[]>;
  send(payDay: Day, employees: readonly unknown[], run?: object): Promise<Answer>;
  /** Builds the `entries` and posts them as a pay run. */
  pay(payDay: Day, people: Readonly<Record<string, WizardEntry>>, run?: object): Promise<Answer>;
}

function sentEntry(facts: PayrollCreateRow, entry: PayRunEntry): SentPayRunEntry {
  const result = calculatePayment(facts, entry, currentRates());
  return result.ok ? { ...entry, ...result.figures } : entry;
}

export function payRunWizard(
  api: Pick<TestApi, "call">,
  { token, company }: Pick<SignedInOwner, "token" | "company">,
): Wizard {
  const wizard: Wizard = {
    async rows() {
      const path = `/employees/company/${company.id}/payroll-create`;
      const { body } = await api.call("GET", path, { token });
      return new Map((body.data as PayrollCreateRow[]).map((row) => [idText(row._id), row]));
    },
    async entries(payDay, people) {
      const rows = await wizard.rows();
      return Object.entries(people).map(([employeeId, { salary = 3_000, ...entry }]) => {
        const facts = rows.get(employeeId);
        if (!facts) throw new Error(`the wizard doesn't know ${employeeId}`);
        const salaryDetails = { salaryType: "fixed", fixedSalary: salary };
        return sentEntry(facts, { employeeId, paymentDate: payDay, salaryDetails, ...entry });
      });
    },
    send(payDay, employees, run = {}) {
      const body = { employees, paymentDate: payDay, multi: employees.length > 1, ...run };
      return api.call("POST", `/payroll/company/${company.id}/multi`, { token, body });
    },
    async pay(payDay, people, run) {
      return wizard.send(payDay, await wizard.entries(payDay, people), run);
    },
  };
  return wizard;
}
