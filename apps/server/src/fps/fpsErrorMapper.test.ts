/*
 * Shows which employee and field the schema's errors are placed on when an FPS is faulty. Test
 * payments become FPS JSON and then XML, the validator's result is summarised, and the errors are
 * matched to the same JSON's employee data. The test prints the placed errors.
 */
import type { FpsCheck } from "@quorvex/contracts/rtiCheck";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { beforeAll, describe, expect, test } from "vitest";
import { summarize, validateFps } from "../govtalk/gate.ts";
import { fpsSources, niBlock, type TestPayment } from "../testing/fpsRun.ts";
import { useTestSettings } from "../testing/settings.ts";
import { enrichFpsValidation } from "./fpsErrorMapper.ts";
import { createFPSJSON } from "./fpsJson.ts";
import { buildFPSXML } from "./fpsXml.ts";

// `void` drops the return value, because Vitest would run a function returned from `beforeAll` as
// a teardown.
beforeAll(() => void useTestSettings({ QUORVEX_TODAY: "2026-10-30" }));

/** Checks a run with the installed tools. */
async function check(payments: readonly TestPayment[]) {
  // The JSON is kept, as it is needed twice: for the XML and for tracing the errors back to its
  // entries.
  const json = createFPSJSON(fpsSources("2026-10-30", payments));
  const result = summarize(await validateFps(buildFPSXML(json, config)));
  const placed = enrichFpsValidation(result, json.employeeData);
  // A check that couldn't run fails the test with its reason, and past this line the type is
  // narrowed to a validated result.
  if (!placed.validated) throw new Error(placed.reason);
  return placed;
}

const job: TestPayment = { employee: { nicNumber: "AB123456C", payrollId: "JOB" } };
/**
 * Shares its NI number with `job` but has another payroll id, no NI letter blocks and the
 * occupational pension mark: one person with two employments.
 */
const pension: TestPayment = {
  employee: { nicNumber: "AB123456C", payrollId: "PENSION" },
  payroll: { niLetterBlocks: [] },
  payment: { occPenInd: true, niLiable: false },
};

describe("an error leads to the employee and the field", () => {
  // The first payment is sound and the next two lack a tax code, so the errors have to be placed
  // on the second and third employees and kept apart.
  test.each<[what: string, TestPayment[], Partial<FpsCheck extends { validated: true } ? never : object>]>([
    [
      "a missing tax code, which the schema reports by the next element",
      [{}, { payment: { taxCode: "" } }, { payment: { taxCode: "" } }],
      {},
    ],
  ])("%s", async (_what, payments) => {
    console.log(JSON.stringify((await check(payments)).xsdErrors, null, 1));
  });
});
export { job, pension, niBlock };
