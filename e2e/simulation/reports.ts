/** What HMRC and the employees are told, read from the FPS and the P60. Amounts are pence. */
import type { P60Figures } from "@quorvex/contracts/p60";
import { penceOf } from "@quorvex/rules/money/pounds";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { buildFPSXML } from "@quorvex/server/hmrc/fps/fpsXml";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import type { Payslip, YearFigures } from "./judgement.ts";

/** Thrown when the server refuses what the story or the wizard sends, or can't report it. */
export class Refused extends Error {}

/**
 * Adds up, in pence, the text of each element with this name. The pattern matches only a bare
 * opening tag with no attributes and no tags nested inside. A name that isn't there gives 0, so a
 * missing element and a reported zero look alike to the caller.
 */
const sumOf = (xml: string, name: string): number =>
  [...xml.matchAll(new RegExp(`<${name}>([^<]*)</${name}>`, "gu"))].reduce(
    (sum, [, pounds]) => sum + penceOf(Number(pounds)),
    0,
  );

const LEAVE_PAY = ["SMPYTD", "SAPYTD", "SPPYTD", "ShPPYTD", "SPBPYTD", "SNCPYTD"];

/**
 * Takes the text from the first such opening tag to the closing tag after it. A missing element
 * gives "", which sumOf then counts as 0.
 */
const partOf = (xml: string, name: string): string =>
  xml.split(`<${name}>`)[1]?.split(`</${name}>`)[0] ?? "";

export async function isReportable(runId: string): Promise<boolean> {
  // In MongoDB `$ne: null` also leaves out documents that lack the field, so a run without an FPS
  // counts as not reportable, where reportedIn would throw.
  return Boolean(await PayrollBatches.exists({ _id: runId, fpsJSON: { $ne: null } }));
}

/** By payroll id. */
export async function reportedIn(runId: string): Promise<Map<string, Payslip["reported"]>> {
  const run = await PayrollBatches.findById(runId).orFail().lean();
  const { fpsJSON, submissionStatus, fpsValidation } = run;
  if (!fpsJSON) throw new Refused(`${submissionStatus}: ${JSON.stringify(fpsValidation)}`);
  // The piece before the first tag is the header, not an employment, so it's dropped.
  const employments = buildFPSXML(fpsJSON, config).split("<Employment>").slice(1);
  return new Map(
    employments.map((xml) => {
      // TaxablePay stands in both parts. Searching the whole employment for it would add the
      // year's figure to that of the payment.
      const [toDate, payment] = [partOf(xml, "FiguresToDate"), partOf(xml, "Payment")];
      const figures = {
        pay: sumOf(payment, "TaxablePay"),
        tax: sumOf(payment, "TaxDeductedOrRefunded"),
        leavePayToDate: LEAVE_PAY.reduce((sum, name) => sum + sumOf(xml, name), 0),
        hasLeft: xml.includes("<LeavingDate>"),
        isAfterLeaving: xml.includes("<PmtAfterLeaving>"),
        toDate: {
          pay: sumOf(toDate, "TaxablePay"),
          tax: sumOf(toDate, "TotalTax"),
          ni: sumOf(xml, "EmpeeContribnsYTD"),
        },
      };
      return [partOf(xml, "PayId"), figures];
    }),
  );
}

export function yearOfP60({ thisEmployment, ni }: P60Figures): YearFigures {
  return {
    pay: penceOf(thisEmployment.pay),
    tax: penceOf(thisEmployment.tax),
    ni: ni.reduce((sum, { employeeNic }) => sum + penceOf(employeeNic), 0),
  };
}
