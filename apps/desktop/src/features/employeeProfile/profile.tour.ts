/*
 * Lists the stops of a tour through the employee page, each of which opens a tab, may press
 * buttons there, and may need its own data first. `stop` builds the common part, and entries in
 * `stops` spread its result to add `prepare` or `hasFilterFirst`. The prepare functions create a
 * company with one employee and return that employee's id as the route parameter.
 */
import { createPayRun, workOut } from "@quorvex/demo";
import type { Desktop } from "../../../test/desktop.ts";
import { companyWith } from "../../../test/payRun.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

/**
 * The parameter name has to match the key in the `params` that the prepare functions return.
 */
const route = "/employee/:employeeId";

/** Opens a tab, and then presses the buttons with these text keys. */
function stop(name: string, tab: string, ...buttons: string[]): Stop {
  return {
    name,
    route,
    async act(app, language) {
      // A key without a text in this language stands in for itself, so the locator then searches
      // for the raw key.
      const text = (key: string) => texts[language].find(key) ?? key;
      await app.page.getByRole("tab", { name: text(`employeeProfile.tabs.${tab}`) }).click();
      // The order of the keys matters, as a later button may exist only once an earlier one has
      // opened its dialog. `first()` settles the case of several buttons with one name.
      for (const key of buttons) await app.button(text(key)).first().click();
    },
  };
}

async function pensionPayee(desktop: Desktop) {
  const payee = { firstName: "Edith", lastName: "Moss", pensionPayee: true };
  const [employeeId = ""] = (await companyWith(desktop, [payee])).ids;
  return { params: { employeeId } };
}

/** October's payment has the first week of a longer holiday. */
async function onHoliday(desktop: Desktop) {
  const client = await companyWith(desktop, [{ firstName: "Fay", lastName: "Moss" }]);
  // Five days at 7.5 hours give the 37.5. The payment covers 26 to 30 October only, while
  // `plannedTo` runs two weeks further.
  const week = { from: "2026-10-26", to: "2026-10-30", days: 5, hours: 37.5, salaryShare: 500 };
  const holiday = { ...week, plannedTo: "2026-11-13", method: "salaryContinues" };
  const payday = "2026-10-30";
  // The run is worked out with the holiday before it is created, because the creation takes the
  // worked-out result.
  await createPayRun(client, payday, await workOut(client, payday, () => ({ holiday })));
  const [employeeId = ""] = client.ids;
  return { params: { employeeId } };
}

async function father(desktop: Desktop) {
  // Both end days count: 12 to 18 October is seven days, hence one week.
  const leave = { status: true, startDate: "2026-10-12", endDate: "2026-10-18", totalWeeks: 1 };
  const statutoryPaternityPay = { ...leave, relevantDate: "2026-10-01", manualAwe: 500 };
  const [employeeId = ""] = (
    await companyWith(desktop, [
      {
        firstName: "Sam",
        lastName: "Moss",
        records: [["statutory-paternity-pay", { statutoryPaternityPay }]],
      },
    ])
  ).ids;
  return { params: { employeeId } };
}

const STATUTORY = "employeeProfile.statutorySettings.title";

export const stops: Stop[] = [
  ...["details", "payslips", "benefits", "pension", "files", "history"].map((tab) =>
    stop(tab, tab),
  ),
  { ...stop("holiday", "holiday"), prepare: onHoliday },
  {
    ...stop("holiday-plan", "holiday", "employeeProfile.holiday.plan.change"),
    prepare: onHoliday,
  },
  stop("holiday-weekdays", "holiday", "employeeProfile.holiday.weekdays.title"),
  stop("statutory", "details", STATUTORY),
  stop("shared-parental", "details", STATUTORY, "employeeProfile.configure.cards.shpp"),
  {
    ...stop("paternity", "details", STATUTORY, "employeeProfile.configure.cards.spp"),
    prepare: father,
  },
  { ...stop("car", "benefits", "carBenefits.title"), hasFilterFirst: true },
  stop("van", "benefits", "vanBenefits.title"),
  stop("add-benefit", "benefits", "benefits.add"),
  stop("pension-settings", "pension", "employeeProfile.pension.settings.title"),
  stop("batch-payment", "pension", "employeeProfile.pension.batchPaymentModal.title"),
  stop("mark-as-paid", "pension", "employeeProfile.pension.markAsPaidModal.title"),
  {
    ...stop("lump-sum", "pension", "employeeProfile.trivialCommutationPayments.title"),
    prepare: pensionPayee,
  },
  {
    ...stop("flexible", "pension", "employeeProfile.flexiblePensionPayments.title"),
    prepare: pensionPayee,
  },
];
