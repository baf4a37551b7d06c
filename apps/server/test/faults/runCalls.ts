/** Requests about one pay run of an office's company. */
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Answer, Caller } from "../httpCaller.ts";
import type { SignedInOwner } from "../people.ts";
import type { Run } from "./audit.ts";

/** An action is what follows the run in the path, "/submit". */
export type RunCaller = (
  run: Pick<Run, "_id">,
  method: string,
  action?: string,
  body?: object,
) => Promise<Answer>;

export function runCaller({ token, company }: SignedInOwner, call: Caller): RunCaller {
  return ({ _id }, method, action = "", body = {}) =>
    call(method, `/payroll/company/${company.id}/batch/${idText(_id)}${action}`, {
      token,
      ...(method !== "GET" && { body }),
    });
}
