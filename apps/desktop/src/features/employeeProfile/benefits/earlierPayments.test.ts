import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { Day } from "@quorvex/contracts/payPeriod";
import {
  paid,
  payBenefit,
  payEntry,
  payFacts,
  recentPayrollOf,
} from "@quorvex/rules/test/payFacts";
import { describe, expect, test } from "vitest";
import type { Profile } from "../profile.ts";
import { texts } from "../texts.ts";
import type { Benefit } from "./benefitForm.ts";
import {
  earlierPaymentsOf,
  inPayrollText,
  oneOffPaidText,
  staysTaxedText,
} from "./earlierPayments.ts";

type Payslip = Profile["payrolls"][number];
type Status = Payslip["submissionStatus"];

const t = texts.en;
const TODAY = "2026-10-20";
const STAFF = { pensionPayee: false };

const award = payBenefit({
  category: "suggestion_scheme",
  amount: 500,
  paymentFrequency: "one-time",
  effectiveDate: "2026-07-10",
  includeInPayroll: false,
  paidToEmployee: true,
});
const gym = payBenefit({ amount: 57.14 });

/** The payment of a payday, as the profile has it. */
function paymentOf(
  payDay: Day,
  benefits: EmployeeBenefit[],
  submissionStatus: Status = "accepted",
) {
  const { payment } = paid(payFacts({ benefits }), payEntry(payDay, 3_000)).payroll;
  return { payment: JSON.parse(JSON.stringify(payment)) as Payslip["payment"], submissionStatus };
}

/** Before a payment has unticked it. */
const ticked = (benefit: EmployeeBenefit) => ({ ...benefit, includeInPayroll: true });

const asListed = (benefit: EmployeeBenefit) => benefit as unknown as Benefit;

describe("a one-off that was paid", () => {
  const shown = (
    benefit: EmployeeBenefit,
    payments: ReturnType<typeof paymentOf>[],
    today = TODAY,
  ) => {
    const earlier = earlierPaymentsOf(STAFF, payments, today);
    const listed = asListed(benefit);
    return [inPayrollText(listed, earlier, t), oneOffPaidText(listed, earlier, t)];
  };
  const july = paymentOf("2026-07-31", [ticked(award)]);
  const NOTE =
    "£500.00 of it was in an earlier payment. If you tick it again, only the difference is due. For another one-off, add a new benefit.";

  test("says so, and its form names the sum in the same tax year", () => {
    expect(shown(award, [july])).toEqual(["Paid", NOTE]);
    expect(shown({ ...award, includeInPayroll: true }, [july])).toEqual(["Yes", NOTE]);
    expect(shown(award, [july], "2027-04-20")).toEqual(["Paid", null]);
  });

  test("isn't one that no payment has, and after a rejection another one is due", () => {
    expect(shown(award, [paymentOf("2026-07-31", [])])).toEqual(["No", null]);
    expect(shown(award, [{ ...july, submissionStatus: "rejected" }])).toEqual(["Paid", null]);
    const voucher = { ...award, category: "vouchers", paidToEmployee: false } as const;
    expect(shown(voucher, [paymentOf("2026-07-31", [voucher])])).toEqual(["No", null]);
  });
});

describe("whoever unticks or deletes a benefit in kind", () => {
  const TAXED = "£57.14 of it was taxed this tax year, and stays taxed.";
  const BACK =
    "If that was wrong, keep it, tick “Include in the payroll” and enter £0.01 as the amount: the next paydays give it back.";
  const april = paymentOf("2026-04-30", [gym]);
  const march = { ...april, payment: { ...april.payment, paymentDate: "2027-03-31" } };
  const left = { palInfo: { leavingDateReported: true } } as Parameters<
    typeof earlierPaymentsOf
  >[0];

  test.each([
    ["an employee", STAFF, april, `${TAXED} ${BACK}`],
    ["a pensioner", { pensionPayee: true }, april, TAXED],
    ["a leaver after the final payment", left, april, TAXED],
    ["after the tax year's last payday", STAFF, march, TAXED],
    ["what HMRC has rejected", STAFF, { ...april, submissionStatus: "rejected" } as const, null],
  ])("reads what stays taxed: %s", (_name, employee, payment, text) => {
    const earlier = earlierPaymentsOf(employee, [payment], TODAY);
    expect(staysTaxedText(asListed(gym), earlier, t)).toBe(text);
  });

  test("reads nothing of money, or of last tax year", () => {
    const cash = { ...gym, paidToEmployee: true };
    const textOf = (benefit: EmployeeBenefit, today: Day) => {
      const earlier = earlierPaymentsOf(STAFF, [paymentOf("2026-04-30", [benefit])], today);
      return staysTaxedText(asListed(benefit), earlier, t);
    };
    expect([textOf(cash, TODAY), textOf(gym, "2027-04-20")]).toEqual([null, null]);
  });

  test.each(["monthly", "annual", "one-time"] as const)(
    "gets it back with £0.01, as the text says: %s",
    (paymentFrequency) => {
      const benefit = payBenefit({ amount: 100, paymentFrequency });
      const before = payFacts({ benefits: [benefit] });
      const first = paid(before, payEntry("2026-04-30", 3_000));
      let now = { ...before, recentPayrolls: [recentPayrollOf(first)] };
      now = { ...now, benefits: [{ ...benefit, amount: 0.01 }] };
      const days = ["05-29", "06-30", "07-31", "08-28", "09-30", "10-30", "11-30", "12-31"];
      for (const payDay of [
        ...days.map((day) => `2026-${day}`),
        "2027-01-29",
        "2027-02-26",
        "2027-03-31",
      ]) {
        const next = recentPayrollOf(paid(now, payEntry(payDay, 3_000)));
        now = { ...now, recentPayrolls: [...now.recentPayrolls, next] };
      }
      const last = now.recentPayrolls.at(-1)?.figuresToDate.benefitsTaxedViaPayrollYTD;
      expect(last).toBeLessThan(0.35);
    },
  );
});
