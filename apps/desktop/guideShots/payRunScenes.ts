/** The small companies in the screenshots of pay runs, submissions and the year end. */
import {
  addCompany,
  addEmployee,
  type Client,
  createPayRun,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import { personOf } from "../test/accounts.ts";
import type { Desktop } from "../test/desktop.ts";
import { hourly } from "../test/payRun.ts";
import type { Stop } from "../test/stop.ts";
import type { ClientWindow } from "../test/window.ts";

const STAFF = [
  { firstName: "Hannah", lastName: "Reed", gender: "female", fixedSalary: 36_000 },
  hourly("Ben", "Ashworth"),
  { ...hourly("Carys", "Birch", 15.5), gender: "female" },
];

let companies = 0;

export async function pay(client: Client, payDay: string): Promise<string> {
  return createPayRun(client, payDay, await workOut(client, payDay));
}

/** A stop's `prepare`: a company of three, with a sent run for each of `paidOn`. */
export function scene(
  companyName: string,
  paidOn: string[],
  more?: (client: Client, desktop: Desktop) => Promise<unknown>,
): NonNullable<Stop["prepare"]> {
  return async (desktop) => {
    const number = ++companies;
    const { api } = await desktop.session();
    const client = await addCompany(api, { companyName, payeReference2: `GB${number}04` });
    for (const [index, details] of STAFF.entries()) {
      const nicNumber = `AB70${number}00${index}A`;
      await addEmployee(client, personOf(index + 1, { nicNumber, ...details }));
    }
    for (const payDay of paidOn) await sendPayRun(client, await pay(client, payDay));
    await more?.(client, desktop);
    return { params: { companyId: client.companyId } };
  };
}

/** Takes everybody to the wizard's second step, and opens one payment. */
export async function toPayments(app: ClientWindow, openName?: string): Promise<void> {
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.field("Salary, Hannah Reed").waitFor();
  if (openName) await app.button(openName).click();
}

export const select = (app: ClientWindow, name: string) =>
  app.page.getByRole("combobox", { name, exact: true });

export const checkbox = (app: ClientWindow, name: string | RegExp) =>
  app.page.getByRole("checkbox", { name });
