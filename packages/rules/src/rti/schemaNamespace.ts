/** HMRC's namespace of a submission ends in its root element, its tax year and a version: ".../26-27/1". */
import type { TaxYearLabel } from "@quorvex/contracts/payPeriod";

export type SubmissionElement = "FullPaymentSubmission" | "EmployerPaymentSummary";

/** The tax year that a submission declares. */
export function declaredTaxYear(element: SubmissionElement, xml: string): TaxYearLabel | undefined {
  return new RegExp(`${element}/(\\d\\d-\\d\\d)/`, "u").exec(xml)?.[1];
}

/** The tax year and the name of the release that a schema or a stylesheet belongs to. */
export function deriveSchemaMeta(
  element: SubmissionElement,
  text: string,
): { taxYear: TaxYearLabel; version: number; rim: string } | null {
  const namespace = new RegExp(`${element}/(\\d\\d-(\\d\\d))/(\\d+)`, "u");
  const [, taxYear, endYear, version] = namespace.exec(text) ?? [];
  if (!taxYear) return null;
  return { taxYear, version: Number(version), rim: `RTI RIM 20${endYear} v${version}-0` };
}
