/** Extra demo data that only `./dev start` adds. Tests start from a simpler bureau. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Api } from "./api.ts";
import { createPayRun, sendPayRun, workOut } from "./payRun.ts";

export async function switchOnModules(bureau: Api): Promise<void> {
  const { data } = await bureau.call<{ data: { _id: string }[] }>("GET", "/modules");
  const preferences = data.map(({ _id }) => ({ moduleId: _id, isActive: true }));
  await bureau.call("PUT", "/users/me/modules", { preferences });
}

/** Creates a run that the HMRC stand-in rejects, for a client that has no pay run yet. */
export async function addRejectedRun(
  bureau: Api,
  { companyName, today, hmrcUrl }: { companyName: string; today: Day; hmrcUrl: string },
): Promise<void> {
  const search = `/companies?search=${encodeURIComponent(companyName)}`;
  const [company] = (await bureau.call<{ data: { _id: string }[] }>("GET", search)).data;
  if (!company) return;
  type Runs = { data: { batches: unknown[] } };
  const runs = await bureau.call<Runs>("GET", `/payroll/company/${company._id}/batch`);
  if (runs.data.batches.length > 0) return;

  const client = { bureau, companyId: company._id };
  const runId = await createPayRun(client, today, await workOut(client, today));
  const text = "The Accounts Office reference does not match the employer's PAYE reference.";
  await fetch(`${hmrcUrl}/next`, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ errors: [{ number: "7801", text }] }),
  });
  await sendPayRun(client, runId);
}
