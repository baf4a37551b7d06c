/** Searches what the processes have printed for the secrets that the run has used. */
import { expect } from "vitest";
import { Employees } from "../../src/records/workforce/employees.ts";
import { PASSWORD } from "../people.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

export async function logFindings(system: TroubledSystem): Promise<string[]> {
  const { secrets, processes } = system;
  secrets.add("NI number", ...(await Employees.distinct("nicNumber")));
  for (const mail of system.deliveredMails()) secrets.addFromMail(mail);

  // The search proves nothing unless it has secrets, logs to read, and can find a leak.
  expect([...secrets.kinds()]).toEqual(
    expect.arrayContaining(["password", "session token", "mailed code", "NI number", "server key"]),
  );
  expect(processes.map((process) => process.log())).not.toContain("");
  expect(secrets.foundIn(`GET /?p=${encodeURIComponent(PASSWORD)}`)).toHaveLength(1);

  return processes.flatMap((process) =>
    secrets.foundIn(process.log()).map((line) => `${process.name}: ${line}`),
  );
}
