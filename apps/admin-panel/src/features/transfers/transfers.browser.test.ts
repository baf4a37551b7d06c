/*
 * Drives the transfer pages in a browser against a running main API. Fixtures create each case
 * through that API, the test then acts as an administrator would, and the outcome is read back
 * through the API and not just from the page. The tests share one panel, so the last one has to
 * restart what it stops.
 */
import {
  ambiguousClaim,
  awaitHmrc,
  CONCERN,
  disputedTransfer,
} from "@quorvex/server/test/casework";
import { dataOf } from "@quorvex/server/test/transfers";
import { expect, onTestFinished, test } from "vitest";
import { withFixtures } from "../../../test/cases.ts";
import { setUpPanel } from "../../../test/panel.ts";

const panel = setUpPanel({ data: "empty" });
/**
 * The label of the reason field, which is the same in each dialog used here.
 */
const REASON = "Reason (kept in the transfer history and the audit log)";

test("a disputed transfer is found in the queue and decided, and its agents see the outcome", async () => {
  const { id, ref, y } = await withFixtures(panel, disputedTransfer);
  const viewer = await panel.open(`/transfers/${id}`, { as: "viewer" });
  await viewer.sees(CONCERN);
  // A viewer can read the concern, but the only button in the main area is the one that leads back
  // to the list.
  expect(await viewer.page.getByRole("main").getByRole("button").allInnerTexts()).toEqual([
    "Transfers",
  ]);

  const tab = await panel.open("/transfers", { as: "admin" });
  await tab.page.getByRole("link", { name: /Transfers.*1/u }).waitFor();
  // The count is part of the button's name, so this also checks that exactly one transfer needs a
  // decision.
  await tab.button(/^Need a decision\s*1$/u).click();
  await tab.settle();
  await tab.row(ref).getByText("Current agent raised a concern").click();
  await tab.button("Resolve the concern").click();
  await tab.field(REASON).waitFor();
  // The first click opened the dialog and this one submits it, as both buttons have the same name.
  // Nothing is filled in yet, so both required fields must complain.
  await tab.button("Resolve the concern").click();
  await tab.sees("Outcome is required");
  await tab.sees("A reason is required");
  await tab.choose("Outcome", "Close the transfer");
  // The markup is deliberate: the history must show the tags as plain characters, and the filter
  // below looks for them literally.
  await tab.enter({ [REASON]: "The director withdrew <b>by letter</b>" });
  await tab.button("Resolve the concern").click();
  await tab.page
    .getByRole("listitem")
    .filter({ hasText: "The director withdrew <b>by letter</b>" })
    .waitFor();
  // Read as one of the agents: closing a dispute ends the transfer as rejected, and the stated
  // cause is just "Quorvex", not the administrator's reason.
  expect(dataOf(await y.get(`/${id}`)).transfer).toMatchObject({
    status: "rejected",
    closedReason: "Quorvex",
  });

  // The queue filter survives the visit to the transfer, and the decided case has left the queue.
  await tab.button("Transfers").click();
  await tab.sees("No transfer matches.");
  expect(new URL(tab.page.url()).search).toBe("?adminQueue=true");
});

test("an ambiguous claim gets its company, a blocked completion says why, and the claimant is banned", async () => {
  // Leaves the claimed company with an unanswered HMRC submission, which is what later blocks the
  // completion.
  const { id } = await withFixtures(panel, async (mainApi) => {
    const claim = await ambiguousClaim(mainApi);
    await awaitHmrc(claim.company);
    return claim;
  });
  // The forced completion is meant to be refused, so its 409 is declared as expected.
  const tab = await panel.open(`/transfers/${id}`, { allow: [/409 POST/u] });
  await tab.button("Choose the company").click();
  await tab.choose("Company", "Moving Ltd — Old Office");
  await tab.enter({ [REASON]: "The client named its agent" });
  await tab.button("Choose the company").click();

  await tab.button("Force completion").click();
  await tab.enter({ Evidence: "Letter of 2 October", [REASON]: "No answer" });
  await tab.button("Force completion").click();
  await tab.sees("Open payroll work blocks the transfer (OPEN_HMRC_RESPONSE)");
  // Leaves the dialog only; the action that ends a transfer is labelled "Cancel transfer".
  await tab.button("Cancel").click();

  await tab.button("Ban claims").click();
  await tab.enter({ Days: "5", [REASON]: "Guessing references" });
  await tab.button("Ban claims").click();
  await tab.sees("New Office can't claim companies until");
  // No cancel action was used: the ban itself cancelled the agent's open claim.
  expect((await panel.admins.call("GET", `/transfers/${id}`)).status).toBe("cancelled");
});

test("with the main API stopped both pages say so, and the administrator stays signed in", async () => {
  await panel.system.stopProcesses();
  // Registered as a hook so that the processes come back even when an assertion below fails.
  onTestFinished(() => panel.system.restart());
  const tab = await panel.open("/transfers", { allow: [/502 GET/u] });
  await tab.sees("Main API unreachable");
  await tab.menu("Mobile access");
  await tab.sees("Owner verification queue");
  await tab.sees("Main API unreachable");
  await tab.menu("Support");
  await tab.sees("No tickets yet.");
  // Reaching this page shows that the failed requests did not sign the administrator out.
  expect(tab.path()).toBe("/support");
});
