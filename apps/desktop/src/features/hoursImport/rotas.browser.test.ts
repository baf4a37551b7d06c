/** Exports of rota programs, which keep the planned hours of whoever was off sick. */
import { createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { companyWith, figuresOf, hourly, uploadCsv } from "../../../test/payRun.ts";

const desktop = setUpDesktop();

const WEEKS = [12, 13, 14, 15, 16, 19, 20, 21, 22, 23];

test.each(["Client", "Shift type"])(
  "sick days below “%s” get sick pay, and both weeks of one export are paid",
  async (heading) => {
    const weekly = { payrollType: "W1", hoursTotal: 40 };
    const client = await companyWith(desktop, [
      { ...hourly("Ann", "Lowe"), ...weekly },
      { ...hourly("Tom", "Hall"), ...weekly },
    ]);
    const { companyId } = client;
    const payday = "2026-10-19";
    await sendPayRun(client, await createPayRun(client, payday, await workOut(client, payday)));
    const rota = [
      `Payroll ID,Name,Date,${heading},Hours`,
      ...WEEKS.flatMap((day) => [
        `T01,Ann Lowe,${day}/10/2026,${day === 20 || day === 21 ? "Sickness" : "Care"},8`,
        `T02,Tom Hall,${day}/10/2026,Care,8`,
      ]),
    ];
    const app = await desktop.open(`/payroll/${companyId}/new`);
    const addWeek = async (changes: Record<string, string> = {}) => {
      await app.button("Import hours").click();
      await uploadCsv(app, rota);
      await app.enter(changes);
      await app.button("Check the hours").click();
    };
    await addWeek();
    await app.page.getByText(/but 16 hours of that time are paid as work/u).waitFor();
    await app.button("Add the absence").click();
    await app.field("Enter the average earnings myself").check();
    await app.enter({ "Average weekly earnings": "560" });
    await app.button("Save").click();
    await app.button("Add the absence").waitFor({ state: "detached" });
    await app.button("Add to the pay run").click();
    await app.button("Done").click();
    await addWeek({ "Worked from": "12/10/2026", "Worked to": "18/10/2026" });
    await app.button("Add to the pay run").click();
    await app.page.getByText(/\(19\/10–25\/10\) are replaced by .*\(12\/10–18\/10\)/u).waitFor();
    await app.button("Done").click();
    await app.field("Pay both").check();
    await app.button("Next").click();
    // Tom has 80 hours at £14, and Ann 64 and two days of SSP at £123.25 a week.
    await expect.poll(async () => (await figuresOf(app, "Tom Hall"))[0]).toBe("£1,120.00");
    await expect.poll(async () => (await figuresOf(app, "Ann Lowe"))[0]).toBe("£945.30");
    await app.button("Next").click();
    await app.button("Send to HMRC").waitFor();
    expect(await app.page.getByText(/before you send/u).count()).toBe(0);
  },
);
