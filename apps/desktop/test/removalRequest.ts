import { addCompany, addEmployee, type Client } from "@quorvex/demo";
import type { Session } from "@quorvex/server/test/wholeSystem/system";
import { personOf } from "./accounts.ts";
import type { Desktop } from "./desktop.ts";

/** Adds a starter whom HMRC hasn't heard of. The member asks to remove them. Returns the starter's id. */
export async function requestRemoval(
  client: Client,
  member: Session,
  number: number,
  name: string,
) {
  const [firstName, lastName] = name.split(" ");
  const starter = { source: "checklist", declaration: "A" };
  const person = personOf(number, { firstName, lastName, dateStarted: "2026-10-05", starter });
  const employeeId = await addEmployee(client, person);
  await member.api.call("DELETE", `/employees/${employeeId}`, {});
  return employeeId;
}

/** A client company without employees, and the team member who looks after it. */
export async function addTeamClient(desktop: Desktop) {
  const company = { companyName: "Aire Valley Print Ltd", payeReference2: "AV77" };
  const client = await addCompany((await desktop.session()).api, company);
  const member = await desktop.activate(await desktop.addMember("Zoe", "Marsh", client.companyId));
  return { client, member };
}
