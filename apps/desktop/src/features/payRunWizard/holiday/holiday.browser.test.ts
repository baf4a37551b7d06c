/*
 * Drives the holiday part of the pay run through the real screens, from choosing employees to the
 * reviewed run, and checks amounts, questions and stored working days. Each test makes its own
 * company, so none relies on the data of another. Expected sums are written out as text. Where
 * something must be absent, the test first waits for a sign that the screen is up to date, because
 * count() doesn't wait.
 */
import { employeesApi } from "@quorvex/contracts/api/employees";
import { workingDaysBetween } from "@quorvex/rules/calendar/workingDays";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../../test/desktop.ts";
import { companyWith, figuresOf, hourly, sendReviewedRun } from "../../../../test/payRun.ts";
import type { Answer } from "../../../shared/api/client.ts";
import { formatDate } from "../../../shared/formats/dates.ts";

const desktop = setUpDesktop();

// The three employees cover different cases: Ben gets days and then a second holiday, Cal has
// rolled-up pay that follows the hours, and Dee has few hours whose spread over the week must be
// asked for. The expected sums agree with £14 an hour.
test("a first holiday asks on which days somebody works, and rolled-up pay is added by itself", async () => {
  const { companyId, bureau, ids } = await companyWith(desktop, [
    { ...hourly("Ben", "Ash"), hoursTotal: 97.5 },
    { ...hourly("Cal", "Birch"), hoursTotal: 86, holidayBasis: "rolledUp" },
    { ...hourly("Dee", "Elm"), hoursTotal: 43.33 },
  ]);
  // The request that is aborted further down makes the browser report ERR_FAILED, so that error
  // has to be allowed.
  const app = await desktop.open(`/payroll/${companyId}/new`, { allow: [/ERR_FAILED/u] });
  await app.button("Select all").click();
  await app.button("Next").click();
  // 86 hours at £14 are £1,204, and 12.07% of that is £145.32.
  await app.page.getByText("Holiday pay £145.32").waitFor();
  await app.enter({ "Hours, Cal Birch": "100" });
  // 100 hours give £1,400 and £168.98 of holiday pay on top. Polling gives the figures time to
  // follow the new hours.
  await expect.poll(async () => (await figuresOf(app, "Cal Birch"))[0]).toBe("£1,568.98");

  await app.button("Ben Ash").click();
  await app.button("Holiday").click();
  await app.page.getByRole("radio", { name: "Days" }).check();
  await app.page.getByRole("textbox", { name: "Days" }).fill("3");
  // Less than 30 hours a week can be any days.
  for (const day of ["Mon", "Tue", "Wed"]) await app.field(day).check();
  // 97.5 hours a month are 22.5 a week (97.5 × 12 / 52), so 7.5 on each of three days. Three days
  // are 22.5 hours, or £315.00.
  await app.page.getByText("£315.00").waitFor();

  // The record can be corrected from here, and what was typed stays.
  const tooMany = app.page.getByText("for 3 days a week the law gives 16.8");
  // 3 days a week times 5.6 weeks is 16.8 days.
  await tooMany.waitFor();
  await app.page.getByRole("dialog").getByRole("button", { name: "Edit", exact: true }).click();
  await app.enter({ "Holiday days a year": "16.8" });
  await app.button("Finish").click();
  await tooMany.waitFor({ state: "detached" });
  await app.page.getByText("£315.00").waitFor();
  // Only the first save of the working days fails. The form must then show an error and stay open,
  // so that the second press can succeed.
  await app.page.route("**/statutory-sick-pay", (route) => route.abort(), { times: 1 });
  await app.button("Add to the payment").click();
  await app.page.locator("[data-form-error]").waitFor();
  await app.button("Add to the payment").click();
  await expect.poll(() => app.field("Holiday pay").inputValue()).toBe("315.00");
  const workingWeekOf = async (id: string | undefined) => {
    type Found = Answer<typeof employeesApi.get>;
    const { data } = await bureau.call<Found>("GET", `/employees/${id}`);
    return data.employee.statutorySickPay;
  };
  // Weekdays count from 0 for Sunday, so Monday to Wednesday are 1 to 3.
  expect(await workingWeekOf(ids[0])).toMatchObject({ qualifyingDays: [1, 2, 3], absences: [] });

  // A second holiday isn't paid in place of the first one without a word.
  await app.button("Change the holiday").click();
  await app.field("Hours in a working day").waitFor();
  expect(await app.field("Wed").isChecked()).toBe(true);
  await app.page.getByRole("radio", { name: "Dates" }).check();
  const period = await app.page.getByText("This payment is for").textContent();
  // Turns the first date on the screen, day first, into year-month-day, the form in which the
  // calendar rules take their days.
  const start = /[\d/]+/u
    .exec(period ?? "")?.[0]
    .split("/")
    .toReversed()
    .join("-");
  // The pattern [1] keeps Mondays only, so the first result is the first Monday on or after the
  // start. The far end date only has to lie beyond it.
  const [first] = workingDaysBetween(start, "2099-12-31", [1]);
  const monday = formatDate(first);
  await app.enter({ "First day": monday, "Last day": monday });
  // The first holiday was entered as days and has no dates to compare, so the form offers the sum
  // of both: 3 + 1 = 4 days.
  await app.button("Pay both: 4 days").click();
  await app.page.getByText("Holiday pay, in place of £315.00").waitFor();
  // The button on the row has the same name, so the search is limited to the dialog. Four days of
  // 7.5 hours at £14 make £420.00.
  await app.page.getByRole("dialog").getByRole("button", { name: "Change the holiday" }).click();
  await expect.poll(() => app.field("Holiday pay").inputValue()).toBe("420.00");

  // Ten hours a week can be one long day or five short ones.
  await app.button("Dee Elm").click();
  await app.button("Holiday").click();
  await app.page.getByRole("radio", { name: "Days" }).check();
  await app.page.getByRole("textbox", { name: "Days" }).fill("1");
  await app.button("Add to the payment").click();
  await app.page.getByText("Tick the days normally worked.").waitFor();
  for (const day of ["Mon", "Tue", "Wed", "Thu", "Fri"]) await app.field(day).check();
  // 43.33 hours a month are about 10 a week, so 2 a day over five days, and one day is £28.00.
  await app.page.getByText("£28.00").waitFor();
  await app.button("Add to the payment").click();
  // Nothing before this waits for the save to finish, so the stored days are polled.
  await expect.poll(() => workingWeekOf(ids[2])).toMatchObject({ qualifyingDays: [1, 2, 3, 4, 5] });

  await app.button("Next").click();
  await sendReviewedRun(app);
});

test("an hourly holiday up to a Sunday asks about that day once", async () => {
  const { companyId } = await companyWith(desktop, [hourly("Gil", "Hay")]);
  const app = await desktop.open(`/payroll/${companyId}/new`);
  await app.enter({ "Payment date": "30/10/2026" });
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Holiday").click();
  // These dates run from a Monday to a Sunday.
  await app.enter({ "First day": "19/10/2026", "Last day": "25/10/2026" });
  const question = app.page.getByText("Sun isn't ticked, so it doesn't count.");
  await question.waitFor();
  await app.button("Add to the payment").click();
  // It is a day off, so nothing was ticked, and that is the answer.
  await app.button("Change the holiday").click();
  // The same last day is entered again, which would bring the question back if the earlier answer
  // were forgotten. The price is awaited before the count.
  await app.enter({ "Last day": "25/10/2026" });
  await app.page.getByText("Holiday pay, in place of").waitFor();
  expect(await question.count()).toBe(0);
});

test("a salaried leaver's holiday is taken, or owed on top of the salary", async () => {
  const { companyId, bureau, ids } = await companyWith(desktop, [
    { firstName: "Eve", lastName: "Fir", fixedSalary: 28_800 },
  ]);
  // The leaving date is before the payment date, which makes this the last payment of a salary.
  // Only then does the form ask for the kind of holiday.
  const leaver = { dateOfLeaving: "2026-10-23", reasonForLeaving: "RES" };
  await bureau.call("PUT", `/employees/${ids[0]}/mark-leaver`, leaver);
  const app = await desktop.open(`/payroll/${companyId}/new`);
  await app.enter({ "Payment date": "30/10/2026" });
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Holiday").click();
  await app.button("Add to the payment").click();
  await app.page.getByText("Choose whether this holiday was taken.").waitFor();
  // Holiday that is owed has no dates, so this choice also switches the form from dates to days.
  await app.page.getByRole("radio", { name: "No, it is owed on leaving" }).check();
  const days = app.page.getByRole("textbox", { name: "Days" });
  await days.fill("1.29");
  // £28,800 over 260 working days is £110.77 a day, and 1.29 days of that are £142.89.
  await app.page.getByText("£142.89").waitFor();
  await app.button("Add to the payment").click();
  await expect.poll(() => app.field("Holiday pay").inputValue()).toBe("142.89");

  await app.button("Change the holiday").click();
  await app.page.getByRole("radio", { name: "Yes" }).check();
  // The 1.29 days belonged to the owed holiday, so withKind clears them when the kind changes.
  // Cancel then leaves the payment as it was.
  expect(await days.inputValue()).toBe("");
  await app.button("Cancel").click();
  await app.button("Next").click();
  await sendReviewedRun(app);
});

test("a planned holiday that isn't taken is removed on the profile", async () => {
  const { companyId, ids } = await companyWith(desktop, [hourly("Fay", "Gorse")]);
  const app = await desktop.open(`/payroll/${companyId}/new`);
  const startRun = async (payday: string) => {
    await app.enter({ "Payment date": payday });
    await app.button("Select all").click();
    await app.button("Next").click();
  };
  await startRun("30/10/2026");
  await app.button("Holiday").click();
  // The pay period ends on 5 November, with the tax month. The working days after it, 6 and 9 to
  // 13 November, are the 6 planned days that the profile shows later.
  await app.enter({ "First day": "26/10/2026", "Last day": "13/11/2026" });
  await app.button("Add to the payment").click();
  await app.page.getByRole("button", { name: /^Reduce to/u }).click();
  await app.button("Next").click();
  await sendReviewedRun(app);

  // Opens a fresh run up to the review and never sends it, so it can be called before and after
  // the plan is removed. It returns the locator once the review is ready, and the caller checks
  // for presence or absence.
  const reviewOfNovember = async () => {
    const review = await desktop.open(`/payroll/${companyId}/new`);
    await review.enter({ "Payment date": "30/11/2026" });
    await review.button("Select all").click();
    await review.button("Next").click();
    await review.button("Next").click();
    await review.button("Send to HMRC").waitFor();
    return review.page.getByText("If it isn't taken, remove it on the employee's profile.");
  };
  await (await reviewOfNovember()).first().waitFor();

  const profile = await desktop.open(`/employee/${ids[0]}`);
  await profile.page.getByRole("tab", { name: "Holiday" }).click();
  await profile.page.getByText("6 days up to 13/11/2026").waitFor();
  await profile.button("Change the plan").click();
  await profile.button("Remove the plan").click();
  await profile.page.getByText("6 days up to 13/11/2026").waitFor({ state: "detached" });
  expect(await (await reviewOfNovember()).count()).toBe(0);
  await profile.button("Days normally worked").click();
  await profile.field("Fri").uncheck();
  await profile.button("Save").click();
  await profile.page.getByText("Mon, Tue, Wed, Thu", { exact: true }).waitFor();

  // Without Friday there are 4 days a week, and 4 × 5.6 is 22.4.
  const tooMany = profile.page.getByText("for 4 days a week the law gives 22.4");
  await tooMany.waitFor();
  await profile.button("Edit").click();
  // The loop only needs two presses of Next; the names say which steps are passed.
  for (const _step of ["info", "accounting"]) await profile.button("Next").click();
  await profile.enter({ "Holiday days a year": "22.4" });
  await profile.button("Finish").click();
  await tooMany.waitFor({ state: "detached" });
  await profile.page.getByText("22.4 days").first().waitFor();
});

test("whoever is left out during a planned holiday is added in the review", async () => {
  // Without usual hours, as where hours come from a file.
  const casual = (firstName: string) => ({ ...hourly(firstName, "Ivy"), hoursTotal: undefined });
  const { companyId } = await companyWith(desktop, [casual("Ann"), casual("Fay")]);
  const app = await desktop.open(`/payroll/${companyId}/new`);
  await app.enter({ "Payment date": "30/10/2026" });
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.enter({ "Hours, Ann Ivy": "100", "Hours, Fay Ivy": "100" });
  await app.button("Fay Ivy").click();
  await app.button("Holiday").click();
  // 2 to 5 November fall in this payment, and the rest becomes the plan that the next run finds.
  await app.enter({ "First day": "02/11/2026", "Last day": "20/11/2026" });
  await app.enter({ "Hours in a working day": "5" });
  await app.button("Add to the payment").click();
  await app.button("Next").click();
  await sendReviewedRun(app);

  const next = await desktop.open(`/payroll/${companyId}/new`);
  await next.enter({ "Payment date": "30/11/2026" });
  // Only Ann is ticked, so Fay is left out although her holiday goes on in this period.
  await next.page.getByRole("checkbox", { name: /Ann Ivy/u }).check();
  await next.button("Next").click();
  await next.button("Next").click();
  await next.page.getByText("To pay them now, add them.").waitFor();
  await next.button("Add 1 person").click();
  await next.page.getByText("A holiday is planned for").first().waitFor();
  // Once Fay is in the run, nobody is left to add, so the button must be gone.
  expect(await next.button("Add 1 person").count()).toBe(0);
});
