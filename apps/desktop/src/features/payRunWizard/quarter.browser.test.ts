import { payrollApi } from "@quorvex/contracts/api/payroll";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { figuresOf, sendReviewedRun } from "../../../test/payRun.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Answer } from "../../shared/api/client.ts";
import { formatMoney } from "../../shared/formats/money.ts";

/** A client's first quarter, paid through the wizard. The figures are those of the server's road test, worked out by hand. */
import * as demo from "@quorvex/demo";

const [APRIL, MAY, JUNE] = ["2026-04-28", "2026-05-28", "2026-06-26"];
const HMRC_ANSWER = { timeout: 90_000, interval: 1000 };

/** Gross, tax, National Insurance, pension, loans and net. */
const EXPECTED = {
  [APRIL]: {
    "Tom Bailey": [3000, 365.4, 156.16, 124, 49, 2305.44],
    "Isla MacLeod": [2750, 316.46, 136.16, 111.5, 0, 2185.88],
    "Amara Okafor": [5050, 898.86, 0, 183.46, 0, 3917.68],
  },
  [MAY]: {
    "Tom Bailey": [3000, 365.6, 156.16, 124, 49, 2305.24],
    "Isla MacLeod": [2907.16, 347.75, 148.73, 119.36, 8, 2283.32],
    "Priya Nair": [2650, 299, 128.16, 106.5, 18, 2098.34],
    "Amara Okafor": [5050, 898.87, 0, 183.46, 0, 3917.67],
  },
  [JUNE]: {
    "Tom Bailey": [3000, 365.6, 156.16, 124, 49, 2305.24],
    "Priya Nair": [2650, 299.2, 128.16, 106.5, 18, 2098.14],
    "Amara Okafor": [5050, 898.87, 194.4, 183.46, 0, 3723.27],
  },
};

const desktop = setUpDesktop({ data: "empty", today: APRIL });
let client: demo.Client;

async function runs() {
  const path = `/payroll/company/${client.companyId}/batch`;
  return (await client.bureau.call<Answer<typeof payrollApi.listRuns>>("GET", path)).data.batches;
}

async function newestStatus() {
  return (await runs())[0]?.submissionStatus;
}

async function wakeUpOn(day: string): Promise<void> {
  await desktop.system.restart(day);
  client = { ...client, bureau: (await desktop.system.signIn()).api };
}

async function payEverybody(
  payDay: string,
  type?: (app: ClientWindow) => Promise<void>,
): Promise<ClientWindow> {
  const app = await desktop.open(`/payroll/${client.companyId}/new`, {
    as: await desktop.system.signIn(),
  });
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.field("Salary, Tom Bailey").waitFor();
  await type?.(app);
  await app.button("Next").click();
  await app.button("Send to HMRC").waitFor();
  const expected = Object.entries(EXPECTED[payDay] ?? {});
  const shown = await Promise.all(
    expected.map(async ([name]) => {
      const figures = await figuresOf(app, name);
      // The column before the net pay has the adjustments, in runs that have any.
      return [name, [...figures.slice(0, 5), figures.at(-1)]];
    }),
  );
  expect(shown).toEqual(expected.map(([name, figures]) => [name, figures.map(formatMoney)]));
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  return app;
}

async function typeJune(app: ClientWindow): Promise<void> {
  await app.enter({ "Salary, Daniel Price": "1,200", "Overtime, Jack Turner": "£88.40" });
  await app.button("Daniel Price").click();
  await app.button("Add pay item").click();
  await app.page.getByRole("menuitem", { name: "Holiday pay" }).click();
  // The new box waits for the figure.
  await app.page.keyboard.type("240");
  await app.page.locator("summary", { hasText: "Adjustments" }).click();
  await app.button("Add a line").first().click();
  await app.enter({ Description: "Mileage", Amount: "45.50" });
  await app.button("Margaret Firth").click();
  await app.page.locator("summary", { hasText: "Adjustments" }).click();
  await app.enter({ "Payroll giving": "20" });
}

test(
  "twelve people are paid from April to June, and the run that HMRC rejects is sent again",
  { timeout: 600_000 },
  async () => {
    const { system } = desktop;
    client = await demo.addCompany(
      await demo.openBureau(system.apiUrl, system.mailUrl, demo.LOGIN),
    );
    for (const person of demo.staffOf(2026)) await demo.addEmployee(client, person);
    const april = await payEverybody(APRIL);
    await expect.poll(newestStatus, HMRC_ANSWER).toBe("accepted");
    await april.page.close();

    await wakeUpOn(MAY);
    await demo.addEmployee(client, demo.starterOf(2026));
    system.hmrc.next({ errors: [{ number: "7801", text: "Not this time." }] });
    const may = await payEverybody(MAY);
    await expect.poll(newestStatus, HMRC_ANSWER).toBe("rejected");
    await may.button("Check again").click();
    await may.button("Send to HMRC").click();
    await expect.poll(newestStatus, HMRC_ANSWER).toBe("accepted");
    await may.page.close();

    await wakeUpOn(JUNE);
    const leaver = (await demo.payrollRows(client)).find(({ lastName }) => lastName === "Price");
    await client.bureau.call(
      "PUT",
      `/employees/${idText(leaver?._id)}/mark-leaver`,
      demo.leaverOf(2026).form,
    );
    const juneEntries: Record<string, Partial<PayRunEntry>> = {
      Price: {
        salaryDetails: { salaryType: "fixed", fixedSalary: 1200 },
        additionalFields: { holidayPay: 240 },
        adjustments: { nonTaxOrNIC: [{ label: "Mileage", amount: 45.5 }], fromNetPay: [] },
      },
      // Adoption leave from 8 June: the wizard pays 5 of the 22 working days of June.
      Adams: { salaryDetails: { salaryType: "fixed", fixedSalary: 2000, salaryPart: 454.55 } },
      Firth: { adjustments: { payrollGiving: 20 } },
      Turner: { additionalFields: { overtimePay: 88.4 } },
    };
    const withoutScreens = await demo.workOut(
      client,
      JUNE,
      ({ lastName }) => juneEntries[lastName] ?? {},
    );
    await payEverybody(JUNE, typeJune);
    await expect.poll(newestStatus, HMRC_ANSWER).toBe("accepted");

    const stored = await runs();
    expect(stored.map(({ totalEmployees }) => totalEmployees)).toEqual([12, 12, 11]);
    expect(stored[0]?.totalNetAmount).toBe(
      sumPounds(withoutScreens.map(({ calculatedValues }) => Number(calculatedValues?.netSalary))),
    );
    expect(system.hmrc.received().map(({ outcome }) => outcome)).toEqual([
      "accepted",
      "rejected",
      "accepted",
      "accepted",
    ]);
  },
);
